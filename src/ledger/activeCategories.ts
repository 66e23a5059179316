import type { Category, TransactionKind } from './records';

/**
 * The categories that somebody can choose, for entries of one kind if it is given. Deleted ones only give their name to
 * what was recorded under them.
 */
export const activeCategories = (categories: Category[], kind?: TransactionKind): Category[] =>
  categories.filter(
    (category) =>
      !category.deletedAt && (kind === undefined || category.kind === kind || category.kind === 'both'),
  );
