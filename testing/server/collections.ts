import {
  amount,
  currency,
  id,
  instant,
  integer,
  isBoolean,
  money,
  nonBlankText,
  nullable,
  oneOf,
  readFields,
  text,
  version,
} from './fields';
import {
  addRecord,
  archiveRecord,
  findRecord,
  getOwnRecords,
  getUndeletedRecords,
  runOnce,
  updateRecord,
  withoutUserId,
} from './records';
import { RequestError, type Routes, type ServerCall } from './routing';
import type { FinanceTable, Rows } from './tables';

type Checks = Parameters<typeof readFields>[1];

/** Creates the four routes of a simple list of records: get, create, update and archive. */
function createCollectionRoutes<Table extends FinanceTable>({
  path,
  table,
  singular,
  plural = `${singular}s`,
  fields,
  optionalFields = {},
  updateOnlyFields = {},
  defaults,
  checkLinks = () => {},
}: {
  path: string;
  table: Table;
  singular: string;
  plural?: string;
  /** Fields that are required to create a record. */
  fields: Checks;
  optionalFields?: Checks;
  /** Fields that can be updated, but not set when the record is created. */
  updateOnlyFields?: Checks;
  /** Values of fields that the request doesn't have. */
  defaults: Partial<Rows[Table]>;
  /** Throws if the fields don't fit the user's other records. */
  checkLinks?(call: ServerCall, fields: Partial<Rows[Table]>): void;
}): Routes {
  const toReply = (row: Rows[Table]) => ({ [singular]: withoutUserId(row) });
  return {
    [`GET ${path}`]: (call) => ({ [plural]: getUndeletedRecords(call, table).map(withoutUserId) }),
    [`POST ${path}`]: (call) =>
      runOnce(call, () => {
        const input = readFields(call.body, fields, optionalFields) as Partial<Rows[Table]>;
        checkLinks(call, input);
        return toReply(addRecord(call, table, { ...defaults, ...input } as Rows[Table]));
      }),
    [`PATCH ${path}/:id`]: (call) => {
      const row = findRecord(call, table, call.params.id);
      const allFields = { ...fields, ...optionalFields, ...updateOnlyFields };
      const { expectedVersion, ...input } = readFields(call.body, { expectedVersion: version }, allFields);
      checkLinks(call, input as Partial<Rows[Table]>);
      return toReply(updateRecord(call, table, row, expectedVersion, input as Partial<Rows[Table]>));
    },
    [`DELETE ${path}/:id`]: (call) => toReply(archiveRecord(call, table)),
  };
}

const payment = { title: nonBlankText(), amount };

export const collectionRoutes: Routes = {
  ...createCollectionRoutes({
    path: '/v1/accounts',
    table: 'wallets',
    singular: 'account',
    fields: {
      name: nonBlankText(),
      kind: oneOf('cash', 'bank', 'ewallet', 'other'),
      currencyCode: currency,
      openingBalance: money,
    },
    defaults: { archived: false },
  }),
  // Archived wallets are included, because transactions still refer to them.
  'GET /v1/accounts': (call) => ({ accounts: getOwnRecords(call, 'wallets').map(withoutUserId) }),
  ...createCollectionRoutes({
    path: '/v1/categories',
    table: 'categories',
    singular: 'category',
    plural: 'categories',
    fields: { name: nonBlankText(), kind: oneOf('expense', 'income', 'both') },
    optionalFields: { color: nullable(nonBlankText(7)), icon: nullable(nonBlankText()) },
    defaults: { color: null, icon: null, custom: true },
  }),
  ...createCollectionRoutes({
    path: '/v1/budgets',
    table: 'budgets',
    singular: 'budget',
    fields: { categoryId: id, name: nonBlankText(), defaultLimit: amount, alertPercent: integer(1, 100) },
    updateOnlyFields: { active: isBoolean },
    defaults: { active: true },
    checkLinks(call, { categoryId }) {
      if (!categoryId) return;
      findRecord(call, 'categories', categoryId, 422);
      const isTaken = getUndeletedRecords(call, 'budgets').some(
        (budget) => budget.categoryId === categoryId && budget.active && budget.id !== call.params.id,
      );
      if (isTaken) throw new RequestError(409, 'This category already has a budget');
    },
  }),
  ...createCollectionRoutes({
    path: '/v1/bills',
    table: 'bills',
    singular: 'bill',
    fields: { ...payment, dueAt: instant },
    updateOnlyFields: { status: oneOf('pending', 'paid', 'overdue', 'cancelled') },
    defaults: { status: 'pending', paidTransactionId: null },
  }),
  ...createCollectionRoutes({
    path: '/v1/subscriptions',
    table: 'subscriptions',
    singular: 'subscription',
    fields: {
      ...payment,
      nextDueAt: instant,
      cadence: oneOf('weekly', 'monthly', 'quarterly', 'yearly', 'custom'),
      cycleMonths: integer(1, 120),
      alertDays: integer(0, 365),
      note: text(2000),
    },
    optionalFields: { walletId: nullable(id), categoryId: nullable(id) },
    updateOnlyFields: { active: isBoolean },
    defaults: { walletId: null, categoryId: null, active: true },
    checkLinks(call, { walletId, categoryId }) {
      if (walletId) findRecord(call, 'wallets', walletId, 422);
      if (categoryId) findRecord(call, 'categories', categoryId, 422);
    },
  }),
};
