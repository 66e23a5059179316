import type { AccountKind, BillStatus, CategoryKind, SubscriptionCadence, TransactionKind } from './records';

/**
 * The bodies of every write, from the screen that builds them to the server or the queue, unchanged.
 * A field that is absent is not sent; one that is null is sent as null.
 */

/** The version of the record that the person edited: the server refuses the change if it has moved on. */
interface Expecting {
  expectedVersion: number;
}

export interface AccountCreateRequest {
  name: string;
  kind: AccountKind;
  currencyCode: string;
  openingBalance: number;
}

export interface AccountUpdateRequest extends Expecting {
  name?: string;
  kind?: AccountKind;
  currencyCode?: string;
}

export interface CategoryCreateRequest {
  name: string;
  kind: CategoryKind;
  color?: string | null;
  icon?: string | null;
}

export interface CategoryUpdateRequest extends Expecting {
  name: string;
  kind: CategoryKind;
  color: string | null;
  icon: string | null;
}

export interface BudgetCreateRequest {
  categoryId: string;
  name: string;
  defaultLimit: number;
  alertPercent: number;
}

export interface BudgetUpdateRequest extends Expecting {
  defaultLimit?: number;
  alertPercent?: number;
}

export interface BillCreateRequest {
  title: string;
  amount: number;
  dueAt: string;
}

export interface BillUpdateRequest extends Expecting {
  title: string;
  amount: number;
  dueAt: string;
  status: BillStatus;
}

export interface SubscriptionCreateRequest {
  title: string;
  amount: number;
  nextDueAt: string;
  cadence: Exclude<SubscriptionCadence, 'custom'>;
  cycleMonths: number;
  alertDays: number;
  note: string;
  walletId?: string | null;
  categoryId?: string | null;
}

export interface SubscriptionUpdateRequest extends Expecting, Partial<SubscriptionCreateRequest> {
  active?: boolean;
}

export interface TransactionCreateRequest {
  title: string;
  amount: number;
  kind: Extract<TransactionKind, 'expense' | 'income'>;
  accountId: string;
  categoryId?: string | null;
  occurredAt: string;
  note?: string;
}

export interface TransactionUpdateRequest extends Expecting {
  title?: string;
  amount?: number;
  accountId?: string;
  categoryId?: string | null;
  occurredAt?: string;
  note?: string;
}

export interface TransferRequest {
  title: string;
  amount: number;
  sourceAccountId: string;
  destinationAccountId: string;
  occurredAt: string;
  note?: string;
}

/** The refunded expense goes in the path. */
export interface RefundRequest {
  amount: number;
  note: string;
  occurredAt: string;
}

/** Replaces all splits of a transaction; an empty list removes them. */
export interface TransactionSplitsRequest extends Expecting {
  splits: { amount: number; categoryId: string }[];
}

export interface ProfileUpdateRequest {
  display_name?: string;
  avatar_url?: string | null;
  locale?: string;
  timezone?: string;
}

export interface PreferencesUpdateRequest {
  persona?: string;
  goal?: string;
  currency_code?: string;
  hide_balance?: boolean;
}

export interface OnboardingRequest {
  displayName: string;
  persona: string;
  goal: string;
  currencyCode: string;
  walletName: string;
  openingBalance: number;
}
