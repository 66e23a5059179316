import {
  amount,
  currency,
  filled,
  flag,
  id,
  instant,
  integer,
  money,
  nullable,
  oneOf,
  read,
  text,
  version,
} from './fields';
import { add, archive, change, find, live, once, own, shown } from './records';
import { type Call, Refusal, type Routes } from './routing';
import type { FinanceTable, Rows } from './tables';

type Checks = Parameters<typeof read>[1];

/** The four routes of a list that people keep. */
function collection<Table extends FinanceTable>({
  path,
  table,
  one,
  many = `${one}s`,
  fields,
  optional = {},
  changeable = {},
  start,
  allow = () => {},
}: {
  path: string;
  table: Table;
  one: string;
  many?: string;
  /** What a new record must and may come with. */
  fields: Checks;
  optional?: Checks;
  /** What only a change may bring. */
  changeable?: Checks;
  /** What a new record has besides. */
  start: Partial<Rows[Table]>;
  /** Refuses what does not fit the person's other records. */
  allow?(call: Call, fields: Partial<Rows[Table]>): void;
}): Routes {
  const reply = (row: Rows[Table]) => ({ [one]: shown(row) });
  return {
    [`GET ${path}`]: (call) => ({ [many]: live(call, table).map(shown) }),
    [`POST ${path}`]: (call) =>
      once(call, () => {
        const given = read(call.body, fields, optional) as Partial<Rows[Table]>;
        allow(call, given);
        return reply(add(call, table, { ...start, ...given } as Rows[Table]));
      }),
    [`PATCH ${path}/:id`]: (call) => {
      const row = find(call, table, call.params.id);
      const allowed = { ...fields, ...optional, ...changeable };
      const { expectedVersion, ...given } = read(call.body, { expectedVersion: version }, allowed);
      allow(call, given as Partial<Rows[Table]>);
      return reply(change(call, table, row, expectedVersion, given as Partial<Rows[Table]>));
    },
    [`DELETE ${path}/:id`]: (call) => reply(archive(call, table)),
  };
}

const payment = { title: filled(), amount };

export const collectionRoutes: Routes = {
  ...collection({
    path: '/v1/accounts',
    table: 'wallets',
    one: 'account',
    fields: {
      name: filled(),
      kind: oneOf('cash', 'bank', 'ewallet', 'other'),
      currencyCode: currency,
      openingBalance: money,
    },
    start: { archived: false },
  }),
  // Entries go on naming the archived ones.
  'GET /v1/accounts': (call) => ({ accounts: own(call, 'wallets').map(shown) }),
  ...collection({
    path: '/v1/categories',
    table: 'categories',
    one: 'category',
    many: 'categories',
    fields: { name: filled(), kind: oneOf('expense', 'income', 'both') },
    optional: { color: nullable(filled(7)), icon: nullable(filled()) },
    start: { color: null, icon: null, custom: true },
  }),
  ...collection({
    path: '/v1/budgets',
    table: 'budgets',
    one: 'budget',
    fields: { categoryId: id, name: filled(), defaultLimit: amount, alertPercent: integer(1, 100) },
    changeable: { active: flag },
    start: { active: true },
    allow(call, { categoryId }) {
      if (!categoryId) return;
      find(call, 'categories', categoryId, 422);
      const taken = live(call, 'budgets').some(
        (budget) => budget.categoryId === categoryId && budget.active && budget.id !== call.params.id,
      );
      if (taken) throw new Refusal(409, 'This category has a budget');
    },
  }),
  ...collection({
    path: '/v1/bills',
    table: 'bills',
    one: 'bill',
    fields: { ...payment, dueAt: instant },
    changeable: { status: oneOf('pending', 'paid', 'overdue', 'cancelled') },
    start: { status: 'pending', paidTransactionId: null },
  }),
  ...collection({
    path: '/v1/subscriptions',
    table: 'subscriptions',
    one: 'subscription',
    fields: {
      ...payment,
      nextDueAt: instant,
      cadence: oneOf('weekly', 'monthly', 'quarterly', 'yearly', 'custom'),
      cycleMonths: integer(1, 120),
      alertDays: integer(0, 365),
      note: text(2000),
    },
    optional: { walletId: nullable(id), categoryId: nullable(id) },
    changeable: { active: flag },
    start: { walletId: null, categoryId: null, active: true },
    allow(call, { walletId, categoryId }) {
      if (walletId) find(call, 'wallets', walletId, 422);
      if (categoryId) find(call, 'categories', categoryId, 422);
    },
  }),
};
