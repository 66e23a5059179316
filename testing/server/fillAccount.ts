/*
 * Copies the records of a guest document into the tables under a user's id. Categories come first,
 * because the mapping from document ids to account ids is also applied to the other records.
 */
import type { GuestFinance } from '@/src/ledger/guestFinance';
import { getPlan } from './planning';
import type { FinanceTable, Rows, Tables } from './tables';

/** Adds all records in `document` to an account. */
export function fillAccount(tables: Tables, userId: string, document: Partial<GuestFinance>): void {
  const { accounts = [], categories = [], transactions = [], budgets = [], bills = [] } = document;
  const { subscriptions = [], splits = {} } = document;

  // Finds built-in categories by name, because their ids are different in each account.
  const ownCategories = tables.all('categories').filter((category) => category.userId === userId);
  // If the document has "Food" as "c1" and the account has "Food" as "c9", this maps "c1" to "c9".
  // A category without a namesake keeps its id.
  const accountCategoryIds = new Map(
    categories.map(({ id, name }) => [
      id,
      ownCategories.find((category) => category.name === name)?.id ?? id,
    ]),
  );
  const addRecords = <Table extends FinanceTable>(table: Table, records: { id: string }[]) => {
    for (const record of records) {
      if (tables.get(table, record.id)) throw new Error('Another account already has these records.');
      const categoryId = (record as { categoryId?: string | null }).categoryId;
      // A record without a category gets no extra field here, because spreading an empty value
      // adds nothing.
      const categoryField = categoryId && { categoryId: accountCategoryIds.get(categoryId) ?? categoryId };
      tables.put(table, { ...record, ...categoryField, userId } as unknown as Rows[Table]);
    }
  };
  // Adds only categories that kept their id. The others already exist in the account under the
  // same name.
  addRecords(
    'categories',
    categories.filter(({ id }) => accountCategoryIds.get(id) === id),
  );
  addRecords('wallets', accounts);
  addRecords('transactions', transactions);
  addRecords('transaction_splits', Object.values(splits).flat());
  addRecords('budgets', budgets);
  addRecords('bills', bills);
  addRecords('subscriptions', subscriptions);
  const plan = getPlan(tables, userId);
  // Values in the document win, and the account's plan fills in those that the document lacks.
  const { planningMethod, planningPeriods, planningCloses } = { ...plan, ...document };
  tables.put('plans', { ...plan, planningMethod, planningPeriods, planningCloses });
}
