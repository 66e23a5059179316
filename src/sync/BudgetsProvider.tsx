import { createContext, type ReactNode } from 'react';
import { hasPocket } from '@/src/ledger/activeBudgets';
import type { GuestFinance } from '@/src/ledger/guestFinance';
import { atTheEnd } from '@/src/ledger/recordLists';
import type { Budget } from '@/src/ledger/records';
import type { BudgetCreateRequest, BudgetUpdateRequest } from '@/src/ledger/writeRequests';
import { newRecord } from './collectionRules';
import { type Collection, type CollectionLoad, useCollection } from './useCollection';
import { useContainer } from './useContainer';

const budgets: CollectionLoad<'budgets', Budget, BudgetCreateRequest> = {
  record: 'budget',
  list: 'budgets',
  fetch: (api, token) => api.listBudgets(token),
  make: ({ categoryId, name, defaultLimit, alertPercent }, id, createdAt) => ({
    id,
    categoryId,
    name,
    defaultLimit,
    alertPercent,
    active: true,
    ...newRecord(createdAt),
  }),
  place: atTheEnd,
  changed: 'Ngân sách đã thay đổi.',
  loadFailed: 'Không tải được ngân sách.',
  check: refuseSecondPocket,
};

/** Older documents may hold two pockets for a category: these can still be edited. */
function refuseSecondPocket({ budgets }: GuestFinance, saved: Budget): void {
  const isNew = !budgets.some(({ id }) => id === saved.id);
  if (isNew && hasPocket(budgets, saved.categoryId))
    throw new Error('Một danh mục chỉ có một ngân sách đang hoạt động.');
}

export type Budgets = Collection<'budgets', Budget, BudgetCreateRequest, BudgetUpdateRequest>;

export const BudgetsContext = createContext<Budgets | null>(null);

/** The pockets. */
export function BudgetsProvider({ children }: { children: ReactNode }) {
  return <BudgetsContext value={useCollection(budgets)}>{children}</BudgetsContext>;
}

export const useBudgets = (): Budgets => useContainer(BudgetsContext, 'Budgets');
