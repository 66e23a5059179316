import type { AccountKind, BillStatus, CategoryKind, SubscriptionCadence, TransactionKind } from './records';

/** The version of the record that the user edited. If the server has a newer version, it rejects the edit. */
interface WithExpectedVersion {
  expectedVersion: number;
}

export interface AccountCreateRequest {
  name: string;
  kind: AccountKind;
  currencyCode: string;
  openingBalance: number;
}

export interface AccountUpdateRequest extends WithExpectedVersion {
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

export interface CategoryUpdateRequest extends WithExpectedVersion {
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

export interface BudgetUpdateRequest extends WithExpectedVersion {
  defaultLimit?: number;
  alertPercent?: number;
}

export interface BillCreateRequest {
  title: string;
  amount: number;
  dueAt: string;
}

export interface BillUpdateRequest extends WithExpectedVersion {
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

export interface SubscriptionUpdateRequest extends WithExpectedVersion, Partial<SubscriptionCreateRequest> {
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

export interface TransactionUpdateRequest extends WithExpectedVersion {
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

/** A refund of an expense. The id of the expense is part of the URL. */
export interface RefundRequest {
  amount: number;
  note: string;
  occurredAt: string;
}

/** Replaces all splits of a transaction. An empty list removes them. */
export interface TransactionSplitsRequest extends WithExpectedVersion {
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
