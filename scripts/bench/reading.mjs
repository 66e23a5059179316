import { runWithApp } from '../receipts.mjs';

export const benchmarks = [
  {
    name: 'from photo to result, median of all sample photos',
    run: async () => (await runWithApp('measureSpeed.ts', [], { quiet: true })).output.trim(),
  },
];
