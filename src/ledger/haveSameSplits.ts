import type { TransactionSplit } from './records';

type SplitContent = Pick<TransactionSplit, 'categoryId' | 'amount'>;

/** Whether two lists contain the same categories and amounts, in any order. */
export const haveSameSplits = (first: SplitContent[], second: SplitContent[]): boolean =>
  encodeSplits(first) === encodeSplits(second);

const encodeSplits = (splits: SplitContent[]) =>
  JSON.stringify(splits.map(({ categoryId, amount }) => `${categoryId} ${amount}`).sort());
