import {
  isBoolean,
  isCurrencyCode,
  isId,
  isIntegerBetween,
  isNonBlankText,
  isNullOr,
  isOneOf,
  isTextUpTo,
  isUtcTime,
  isValidAmount,
  isValidMoney,
  isVersion,
  readFields,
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

type FieldChecks = Parameters<typeof readFields>[1];

/** Creates the routes that list, create, update and archive records of one type. */
function createCollectionRoutes<Table extends FinanceTable>({
  path,
  table,
  singularName,
  pluralName = `${singularName}s`,
  requiredFields,
  optionalFields = {},
  updateOnlyFields = {},
  defaults,
  checkReferences = () => {},
}: {
  path: string;
  table: Table;
  singularName: string;
  pluralName?: string;
  /** The fields that a new record must have. */
  requiredFields: FieldChecks;
  optionalFields?: FieldChecks;
  /** The fields that can only be set after the record was created. */
  updateOnlyFields?: FieldChecks;
  /** Default values for missing fields. */
  defaults: Partial<Rows[Table]>;
  /** Throws if the record refers to something that doesn't exist, such as a missing category. */
  checkReferences?(call: ServerCall, fields: Partial<Rows[Table]>): void;
}): Routes {
  const createReply = (row: Rows[Table]) => ({ [singularName]: withoutUserId(row) });
  return {
    [`GET ${path}`]: (call) => ({ [pluralName]: getUndeletedRecords(call, table).map(withoutUserId) }),
    [`POST ${path}`]: (call) =>
      runOnce(call, () => {
        const input = readFields(call.body, requiredFields, optionalFields) as Partial<Rows[Table]>;
        checkReferences(call, input);
        return createReply(addRecord(call, table, { ...defaults, ...input } as Rows[Table]));
      }),
    [`PATCH ${path}/:id`]: (call) => {
      const row = findRecord(call, table, call.params.id);
      const allFields = { ...requiredFields, ...optionalFields, ...updateOnlyFields };
      const { expectedVersion, ...input } = readFields(call.body, { expectedVersion: isVersion }, allFields);
      checkReferences(call, input as Partial<Rows[Table]>);
      return createReply(updateRecord(call, table, row, expectedVersion, input as Partial<Rows[Table]>));
    },
    [`DELETE ${path}/:id`]: (call) => createReply(archiveRecord(call, table)),
  };
}

const paymentFields = { title: isNonBlankText(), amount: isValidAmount };

export const collectionRoutes: Routes = {
  ...createCollectionRoutes({
    path: '/v1/accounts',
    table: 'wallets',
    singularName: 'account',
    requiredFields: {
      name: isNonBlankText(),
      kind: isOneOf('cash', 'bank', 'ewallet', 'other'),
      currencyCode: isCurrencyCode,
      openingBalance: isValidMoney,
    },
    defaults: { archived: false },
  }),
  // Includes archived wallets, because transactions can still refer to them.
  'GET /v1/accounts': (call) => ({ accounts: getOwnRecords(call, 'wallets').map(withoutUserId) }),
  ...createCollectionRoutes({
    path: '/v1/categories',
    table: 'categories',
    singularName: 'category',
    pluralName: 'categories',
    requiredFields: { name: isNonBlankText(), kind: isOneOf('expense', 'income', 'both') },
    optionalFields: { color: isNullOr(isNonBlankText(7)), icon: isNullOr(isNonBlankText()) },
    defaults: { color: null, icon: null, custom: true },
  }),
  ...createCollectionRoutes({
    path: '/v1/budgets',
    table: 'budgets',
    singularName: 'budget',
    requiredFields: {
      categoryId: isId,
      name: isNonBlankText(),
      defaultLimit: isValidAmount,
      alertPercent: isIntegerBetween(1, 100),
    },
    updateOnlyFields: { active: isBoolean },
    defaults: { active: true },
    checkReferences(call, { categoryId }) {
      if (!categoryId) return;
      findRecord(call, 'categories', categoryId, 422);
      const hasBudget = getUndeletedRecords(call, 'budgets').some(
        (budget) => budget.categoryId === categoryId && budget.active && budget.id !== call.params.id,
      );
      if (hasBudget) throw new RequestError(409, 'This category already has a budget');
    },
  }),
  ...createCollectionRoutes({
    path: '/v1/bills',
    table: 'bills',
    singularName: 'bill',
    requiredFields: { ...paymentFields, dueAt: isUtcTime },
    updateOnlyFields: { status: isOneOf('pending', 'paid', 'overdue', 'cancelled') },
    defaults: { status: 'pending', paidTransactionId: null },
  }),
  ...createCollectionRoutes({
    path: '/v1/subscriptions',
    table: 'subscriptions',
    singularName: 'subscription',
    requiredFields: {
      ...paymentFields,
      nextDueAt: isUtcTime,
      cadence: isOneOf('weekly', 'monthly', 'quarterly', 'yearly', 'custom'),
      cycleMonths: isIntegerBetween(1, 120),
      alertDays: isIntegerBetween(0, 365),
      note: isTextUpTo(2000),
    },
    optionalFields: { walletId: isNullOr(isId), categoryId: isNullOr(isId) },
    updateOnlyFields: { active: isBoolean },
    defaults: { walletId: null, categoryId: null, active: true },
    checkReferences(call, { walletId, categoryId }) {
      if (walletId) findRecord(call, 'wallets', walletId, 422);
      if (categoryId) findRecord(call, 'categories', categoryId, 422);
    },
  }),
};
