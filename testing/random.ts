/** Returns a generator of random numbers from 0 to 1. The same seed always gives the same numbers. */
export function createSeededRandom(seed: number): () => number {
  let generatorState = seed >>> 0;
  return () => {
    generatorState = (generatorState + 0x6d2b79f5) >>> 0;
    let mixedState = Math.imul(generatorState ^ (generatorState >>> 15), generatorState | 1);
    mixedState ^= mixedState + Math.imul(mixedState ^ (mixedState >>> 7), mixedState | 61);
    return ((mixedState ^ (mixedState >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Returns a random integer from `low` to `high`, including both. */
export function pickRandomInteger(random: () => number, low: number, high: number): number {
  return low + Math.floor(random() * (high - low + 1));
}

export function pickRandomItem<T>(random: () => number, list: readonly T[]): T {
  const chosenItem = list[Math.floor(random() * list.length)];
  if (chosenItem === undefined) throw new Error('The list is empty');
  return chosenItem;
}

export function createSeededUuid(random: () => number): string {
  const hexDigits = Array.from({ length: 32 }, () => pickRandomInteger(random, 0, 15).toString(16));
  hexDigits[12] = '4';
  hexDigits[16] = pickRandomItem(random, ['8', '9', 'a', 'b']);
  return hexDigits.join('').replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
}
