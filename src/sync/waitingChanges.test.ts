import { atTheStart } from '@/src/ledger/recordLists';
import type { Transaction } from '@/src/ledger/records';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { aTransaction } from '@/testing/records';
import type { CollectionRules } from './collectionRules';
import { createOptimisticTransaction, restorePendingTransactions } from './optimisticRecords';
import type { MutationPayload, QueuedMutation } from './queue/queuedMutation';
import { withWaiting } from './waitingChanges';

const rules: CollectionRules<Transaction, TransactionCreateRequest> = {
  record: 'transaction',
  list: 'transactions',
  make: createOptimisticTransaction,
  place: atTheStart,
  withCreated: restorePendingTransactions,
  changed: '',
};

const change = (kind: string, payload: MutationPayload) =>
  ({ kind: `transaction.${kind}`, payload, createdAt: '2026-03-02T05:00:00.000Z' }) as QueuedMutation;

const { title, amount, kind, accountId, occurredAt } = aTransaction();
const coffee = { title, amount, kind, accountId, occurredAt };
const create = (id: string, marks: object = {}) =>
  change('create', { request: coffee, clientEntityId: id, ...marks });
const onServer = (id: string, fields: Partial<Transaction> = {}) => aTransaction({ id, ...fields });

test.each<[string, Transaction[], QueuedMutation[], Record<string, string>, string[]]>([
  ['whose answer was lost shows once', [onServer('s')], [create('c')], {}, ['c']],
  [
    'shows beside another one of the same day',
    [onServer('s')],
    [create('c', { lookalikes: ['s'] })],
    {},
    ['c', 's'],
  ],
  ['shows beside one that answered another create', [onServer('s')], [create('c')], { b: 's' }, ['c', 's']],
  ['has one double at most', [onServer('s'), onServer('t')], [create('c')], {}, ['c', 't']],
  [
    'shows beside one that says something else',
    [onServer('s', { note: 'đá' })],
    [create('c')],
    {},
    ['c', 's'],
  ],
  [
    'whose correction has arrived too shows once',
    [onServer('s', { note: 'đá' })],
    [create('c'), change('update', { id: 'c', request: { expectedVersion: 1, note: 'đá' } })],
    {},
    ['c'],
  ],
  ['stands in the list once it was answered', [onServer('s')], [create('c')], { c: 's' }, ['s']],
  ['is gone when it was archived', [onServer('s')], [create('c'), change('archive', { id: 'c' })], {}, []],
])('an entry that waits %s', (_what, list, waiting, ids, shown) => {
  expect(withWaiting(rules, list, waiting, new Map(Object.entries(ids))).map(({ id }) => id)).toEqual(shown);
});

test('edits show over what the server says now, and leave all other records as they are', () => {
  const list = [onServer('a', { version: 3, note: 'từ máy khác' }), onServer('b')];
  const edit = change('update', { id: 'a', request: { expectedVersion: 2, amount: 7 } });
  const shown = withWaiting(rules, list, [edit], new Map());
  expect(shown[0]).toEqual({ ...list[0], amount: 7 });
  expect(shown[1]).toBe(list[1]);
});
