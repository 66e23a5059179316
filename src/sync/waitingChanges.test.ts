import { atTheStart } from '@/src/ledger/recordLists';
import type { Transaction } from '@/src/ledger/records';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { aTransaction } from '@/testing/records';
import type { CollectionRules } from './collectionRules';
import { findMade } from './findMade';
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

test.each<[string, Transaction[], QueuedMutation[], Record<string, string>, Record<string, string>]>([
  ['whose answer was lost', [onServer('s')], [create('c')], {}, { c: 's' }],
  [
    'unless that is another one of the same day',
    [onServer('s')],
    [create('c', { lookalikes: ['s'] })],
    {},
    {},
  ],
  ['unless that answered another create', [onServer('s')], [create('c')], { b: 's' }, {}],
  ['once', [onServer('s'), onServer('t')], [create('c')], {}, { c: 's' }],
  ['unless that says something else', [onServer('s', { note: 'đá' })], [create('c')], {}, {}],
  [
    'whose correction has arrived, too',
    [onServer('s', { note: 'đá' })],
    [create('c'), change('update', { id: 'c', request: { expectedVersion: 1, note: 'đá' } })],
    {},
    { c: 's' },
  ],
])("an entry that waits is found among the server's, %s", (_which, list, waiting, ids, made) => {
  const found = findMade(rules, list, waiting, new Map(Object.entries(ids)));
  expect(Object.fromEntries(found)).toEqual(made);
});

test.each<[string, QueuedMutation[], Record<string, string>, string[]]>([
  ['shows among the others', [create('c')], {}, ['c', 's']],
  ['stands in the list once it is known there', [create('c')], { c: 's' }, ['s']],
  ['is gone when it was archived', [create('c'), change('archive', { id: 'c' })], { c: 's' }, []],
])('an entry that waits %s', (_what, waiting, ids, shown) => {
  const list = withWaiting(rules, [onServer('s')], waiting, new Map(Object.entries(ids)));
  expect(list.map(({ id }) => id)).toEqual(shown);
});

test('edits show over what the server says now, and leave all other records as they are', () => {
  const list = [onServer('a', { version: 3, note: 'từ máy khác' }), onServer('b')];
  const edit = change('update', { id: 'a', request: { expectedVersion: 2, amount: 7 } });
  const shown = withWaiting(rules, list, [edit], new Map());
  expect(shown[0]).toEqual({ ...list[0], amount: 7 });
  expect(shown[1]).toBe(list[1]);
});
