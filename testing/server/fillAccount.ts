import type { GuestFinance } from '@/src/ledger/guestFinance';
import { getPlan } from './planning';
import type { FinanceTable, Rows, Tables } from './tables';

/** Adds all records of a finance document to an account. */
export function fillAccount(tables: Tables, userId: string, document: Partial<GuestFinance>): void {
  const { accounts = [], categories = [], transactions = [], budgets = [], bills = [] } = document;
  const { subscriptions = [], splits = {} } = document;

  // Built-in categories have different ids in each account.
  const ownCategories = tables.all('categories').filter((category) => category.userId === userId);
  const categoryIds = new Map(
    categories.map(({ id, name }) => [
      id,
      ownCategories.find((category) => category.name === name)?.id ?? id,
    ]),
  );
  const put = <Table extends FinanceTable>(table: Table, records: { id: string }[]) => {
    for (const record of records) {
      if (tables.get(table, record.id)) throw new Error('Another account already has these records.');
      const category = (record as { categoryId?: string | null }).categoryId;
      const newCategory = category && { categoryId: categoryIds.get(category) ?? category };
      tables.put(table, { ...record, ...newCategory, userId } as unknown as Rows[Table]);
    }
  };
  put(
    'categories',
    categories.filter(({ id }) => categoryIds.get(id) === id),
  );
  put('wallets', accounts);
  put('transactions', transactions);
  put('transaction_splits', Object.values(splits).flat());
  put('budgets', budgets);
  put('bills', bills);
  put('subscriptions', subscriptions);
  const plan = getPlan(tables, userId);
  const { planningMethod, planningPeriods, planningCloses } = { ...plan, ...document };
  tables.put('plans', { ...plan, planningMethod, planningPeriods, planningCloses });
}
