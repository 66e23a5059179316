import { runWithApp } from '../receipts.mjs';

export const rows = [
  {
    name: 'a receipt of 25 lines: from its photo to the result',
    run: async () => (await runWithApp('timeReading.ts', [], { quiet: true })).output.trim(),
  },
];
