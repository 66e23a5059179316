import type { GuestFinance } from '@/src/ledger/guestFinance';
import type { Account, Bill, Budget, Category, Subscription, Transaction } from '@/src/ledger/records';
import type { QueuedMutation } from './queue/queuedMutation';

export type CollectionRecord = Account | Category | Transaction | Budget | Bill | Subscription;

/** What differs from one kind of record to the next. */
export interface CollectionRules<Item extends CollectionRecord, Create> {
  /** The record's name in replies and changes. */
  record: 'account' | 'category' | 'transaction' | 'budget' | 'bill' | 'subscription';
  /** The list's name in replies, in the sealed cache and in the device-only document. */
  list: 'accounts' | 'categories' | 'transactions' | 'budgets' | 'bills' | 'subscriptions';
  /** The record as the device makes it. */
  make(request: Create, id: string, createdAt: string): Item;
  /** The list with new records in their place. */
  place(list: Item[], ...made: Item[]): Item[];
  /**
   * Only for records that other entries can name at once: the list with those that wait to be made. Whoever makes one
   * without a connection gets it back, where others are told that it waits.
   */
  withCreated?(list: Item[], waiting: QueuedMutation[]): Item[];
  /** Only for records that others go on naming: what stays of one that was archived. */
  archived?(record: Item): Item;
  /** What the person reads in device-only mode when the record is no longer the one that was edited. */
  changed: string;
  /** Refuses a device-only record, new or edited, that doesn't fit the rest of the document. */
  check?(document: GuestFinance, saved: Item): void;
}

export interface CollectionWrites<Item, Create, Update> {
  create(request: Create): Promise<Item>;
  update(id: string, request: Update): Promise<Item>;
  archive(id: string, expectedVersion: number): Promise<void>;
}

/** What every record has that is made on this device. */
export const newRecord = (createdAt: string) => ({
  version: 1,
  createdAt,
  updatedAt: createdAt,
  deletedAt: null,
});
