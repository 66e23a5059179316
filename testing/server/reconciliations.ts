import { effectOn } from '@/src/ledger/guestReconciliation';
import { isMoney } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import { addDays } from '@/src/ledger/timeZoneDays';
import { filled, id, list, money, read, text } from './fields';
import { refuseClosedMonth } from './planning';
import { add, change, find, live } from './records';
import { type Call, Refusal, type Routes } from './routing';

/** Ticks off what the statement shows, and books what is missing as one entry. */
function reconcile(call: Call, given: ReturnType<typeof readRequest>) {
  const { accountId, statementDate, statementBalance, selectedTransactionIds, reason } = given;
  const wallet = find(call, 'wallets', accountId, 422);
  const occurredAt = `${statementDate}T12:00:00.000Z`;
  refuseClosedMonth(call, { occurredAt });

  const selected = new Set(selectedTransactionIds);
  const entries = live(call, 'transactions').filter((entry) =>
    [entry.accountId, entry.destinationAccountId].includes(wallet.id),
  );
  const cleared = entries.filter((entry) => selected.has(entry.id));
  // Nobody says on whose clock the day ends: in the west it is the next day here by then.
  const lastMoment = `${addDays(statementDate, 1)}T12:00:00.000Z`;
  if (cleared.length < selected.size || cleared.some((entry) => entry.occurredAt >= lastMoment)) {
    throw new Refusal(422, 'Only entries of the wallet up to that day can be ticked off');
  }
  const balance = cleared.reduce((sum, entry) => sum + effectOn(wallet, entry), wallet.openingBalance);
  const difference = statementBalance - balance;
  if (!isMoney(difference) || (difference !== 0 && !reason.trim())) {
    throw new Refusal(422, 'An adjustment needs a reason');
  }

  for (const entry of entries) {
    const marks = entry.reconciledAccountIds ?? [];
    const isDue = selected.has(entry.id) || entry.occurredAt < addDays(statementDate, 1);
    if (!isDue || marks.includes(wallet.id) === selected.has(entry.id)) continue;
    const others = marks.filter((mark) => mark !== wallet.id);
    const reconciledAccountIds = selected.has(entry.id) ? [...others, wallet.id] : others;
    change(call, 'transactions', entry, entry.version, { reconciledAccountIds });
  }
  if (difference !== 0) {
    add(call, 'transactions', {
      title: 'Điều chỉnh đối soát',
      amount: Math.abs(difference),
      kind: difference > 0 ? 'income' : 'expense',
      accountId: wallet.id,
      destinationAccountId: null,
      categoryId: null,
      refundOfTransactionId: null,
      occurredAt,
      note: reason,
      reconciledAccountIds: [wallet.id],
    });
  }
  return { difference };
}

const readRequest = (body: unknown) =>
  read(body, {
    requestId: filled(200),
    accountId: id,
    statementDate: isDay,
    statementBalance: money,
    selectedTransactionIds: list(id, 10_000),
    reason: text(1000),
  });

export const reconciliationRoutes: Routes = {
  /** The request names itself: the same one again gets the first answer. */
  'POST /v1/reconciliations': (call) => {
    const { tables, person } = call;
    const given = readRequest(call.body);
    const attempt = `/v1/reconciliations ${given.requestId}`;
    const details = JSON.stringify(given);
    const first = tables.get('first_answers', attempt);
    if (first) {
      const answer = first.answer as { details: string; reply: object };
      if (first.userId !== person.id || answer.details !== details) {
        throw new Refusal(409, 'Another reconciliation goes by this id');
      }
      return answer.reply;
    }
    const reply = reconcile(call, given);
    tables.put('first_answers', { id: attempt, userId: person.id, answer: { details, reply } });
    return reply;
  },
};
