import type { TransactionSplit } from './records';

type Part = Pick<TransactionSplit, 'categoryId' | 'amount'>;

/** Whether two ways to share out an entry are one, in whatever order they are told. */
export const haveSameSplits = (one: Part[], other: Part[]): boolean => textOf(one) === textOf(other);

const textOf = (parts: Part[]) =>
  JSON.stringify(parts.map(({ categoryId, amount }) => `${categoryId} ${amount}`).sort());
