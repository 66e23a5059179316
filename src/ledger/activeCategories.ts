import type { Category, TransactionKind } from './records';

/** Returns the categories that the user can choose for a kind of transaction, without deleted ones. */
export const getActiveCategories = (categories: Category[], kind?: TransactionKind): Category[] =>
  categories.filter(
    (category) =>
      !category.deletedAt && (kind === undefined || category.kind === kind || category.kind === 'both'),
  );
