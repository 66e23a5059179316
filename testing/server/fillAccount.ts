import type { GuestFinance } from '@/src/ledger/guestFinance';
import { planOf } from './planning';
import type { FinanceTable, Rows, Tables } from './tables';

/** Puts a whole finance document into an account, as if it had been recorded there. */
export function fillAccount(tables: Tables, userId: string, document: Partial<GuestFinance>): void {
  const { accounts = [], categories = [], transactions = [], budgets = [], bills = [] } = document;
  const { subscriptions = [], splits = {} } = document;

  // The built-in categories go by other ids in each account.
  const own = tables.all('categories').filter((category) => category.userId === userId);
  const ids = new Map(
    categories.map(({ id, name }) => [id, own.find((category) => category.name === name)?.id ?? id]),
  );
  const put = <Table extends FinanceTable>(table: Table, records: { id: string }[]) => {
    for (const record of records) {
      if (tables.get(table, record.id)) throw new Error('Another account holds these records already.');
      const category = (record as { categoryId?: string | null }).categoryId;
      const moved = category && { categoryId: ids.get(category) ?? category };
      tables.put(table, { ...record, ...moved, userId } as unknown as Rows[Table]);
    }
  };
  put(
    'categories',
    categories.filter(({ id }) => ids.get(id) === id),
  );
  put('wallets', accounts);
  put('transactions', transactions);
  put('transaction_splits', Object.values(splits).flat());
  put('budgets', budgets);
  put('bills', bills);
  put('subscriptions', subscriptions);
  const plan = planOf(tables, userId);
  const { planningMethod, planningPeriods, planningCloses } = { ...plan, ...document };
  tables.put('plans', { ...plan, planningMethod, planningPeriods, planningCloses });
}
