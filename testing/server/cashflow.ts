import { parseScheduleDocument } from '@/src/planning/cashflow/schedules';
import { parseSettlementDocument } from '@/src/planning/cashflow/settlements';
import { isAnyValue, isIntegerBetween, readFields } from './fields';
import { runOnce } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';

/**
 * Creates functions that read and change a document of the user. They reject changes to an old version of the document.
 */
function createRevisedDocument<Document extends { revision: number }>(
  name: string,
  parse: (value: unknown) => Document,
) {
  const getDocumentId = ({ user }: ServerCall) => `${user.id} ${name}`;
  const getDocument = (call: ServerCall) =>
    parse(call.tables.get('cashflow_copies', getDocumentId(call))?.copy);
  return {
    getDocument,
    change: (
      call: ServerCall,
      expectedRevision: number,
      getChanges: (before: Document) => Partial<Document>,
    ) =>
      runOnce(call, () => {
        const currentDocument = getDocument(call);
        if (currentDocument.revision !== expectedRevision)
          throw new RequestError(409, 'Changed by another request');
        let changedDocument: Document;
        try {
          changedDocument = parse({
            ...currentDocument,
            ...getChanges(currentDocument),
            revision: expectedRevision + 1,
          });
        } catch (error) {
          throw new RequestError(422, (error as Error).message);
        }
        const { id: userId } = call.user;
        call.tables.put('cashflow_copies', { id: getDocumentId(call), userId, copy: changedDocument });
        return { ...changedDocument, appliedRevision: changedDocument.revision };
      }),
  };
}

const scheduleDocument = createRevisedDocument('schedules', parseScheduleDocument);
const settlementDocument = createRevisedDocument('settlements', parseSettlementDocument);

const isRevision = isIntegerBetween(0, Number.MAX_SAFE_INTEGER - 1);

/** Returns the number of cents in a dollar, or the same for another currency. */
function getSubunitsPerUnit(currency: string): number {
  const formatter = new Intl.NumberFormat('en', { style: 'currency', currency });
  return 10 ** (formatter.resolvedOptions().maximumFractionDigits ?? 2);
}

/** Returns all wallets and transactions of the user. The newest transaction comes first. */
function getLedger({ tables, user, now: asOf }: ServerCall) {
  const wallets = tables.all('wallets').filter(({ userId }) => userId === user.id);
  const subunitsByWallet = new Map(
    wallets.map(({ id, currencyCode }) => [id, getSubunitsPerUnit(currencyCode)]),
  );
  const transactions = tables
    .all('transactions')
    .filter(({ userId }) => userId === user.id)
    .sort((a, b) => (a.occurredAt < b.occurredAt ? 1 : -1));
  return {
    asOf,
    wallets: wallets.map(({ id, name, currencyCode, openingBalance, archived, deletedAt, updatedAt }) => ({
      id,
      name,
      currencyCode,
      openingBalance: openingBalance * subunitsByWallet.get(id)!,
      archived,
      deletedAt,
      updatedAt,
    })),
    entries: transactions.map((transaction) => ({
      id: transaction.id,
      accountId: transaction.accountId,
      destinationAccountId: transaction.destinationAccountId,
      kind: transaction.kind,
      amount: transaction.amount * subunitsByWallet.get(transaction.accountId)!,
      occurredAt: transaction.occurredAt,
      updatedAt: transaction.updatedAt,
      deletedAt: transaction.deletedAt,
    })),
    confirmations: transactions
      .filter(({ deletedAt }) => !deletedAt)
      .map(({ id }) => ({ transactionId: id, source: 'cloud-verified', confirmedAt: asOf })),
  };
}

export const cashflowRoutes: Routes = {
  'GET /v1/cashflow-ledger': getLedger,
  'GET /v1/cashflow-schedules': scheduleDocument.getDocument,
  'PUT /v1/cashflow-schedules/:id': (call) => {
    const input = readFields(call.body, { expectedRevision: isRevision, schedule: isAnyValue });
    const schedule = input.schedule as { id: string };
    if (schedule?.id !== call.params.id) throw new RequestError(400, 'Invalid schedule');
    return scheduleDocument.change(call, input.expectedRevision, (before) => ({
      schedules: [...before.schedules.filter(({ id }) => id !== schedule.id), schedule as never],
    }));
  },
  'DELETE /v1/cashflow-schedules/:id': (call) =>
    scheduleDocument.change(
      call,
      readFields(call.body, { expectedRevision: isRevision }).expectedRevision,
      (before) => ({
        schedules: before.schedules.filter(({ id }) => id !== call.params.id),
      }),
    ),
  'GET /v1/cashflow-settlements': settlementDocument.getDocument,
  'PUT /v1/cashflow-settlements': (call) => {
    const input = readFields(call.body, { expectedRevision: isRevision, links: isAnyValue });
    return settlementDocument.change(call, input.expectedRevision, () => ({ links: input.links as never }));
  },
};
