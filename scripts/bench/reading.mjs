import { runWithApp } from '../receipts.mjs';

export const rows = [
  {
    name: 'from photo to result, middle of the collection of receipts',
    run: async () => (await runWithApp('timeReading.ts', [], { quiet: true })).output.trim(),
  },
];
