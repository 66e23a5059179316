import { loadAgain } from './sendReconciliation';

test('nothing is told of a list that failed before the others have ended', async () => {
  let hasEnded = false;
  const slow = async () => {
    await new Promise(setImmediate);
    hasEnded = true;
  };
  const fails = () => Promise.reject(new Error('offline'));
  await expect(loadAgain([{ refresh: fails }, { refresh: slow }])).rejects.toThrow('offline');
  expect(hasEnded).toBe(true);
});
