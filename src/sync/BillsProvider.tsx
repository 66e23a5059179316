import { createContext, type ReactNode } from 'react';
import { atTheEnd, inOrder } from '@/src/ledger/recordLists';
import type { Bill } from '@/src/ledger/records';
import type { BillCreateRequest, BillUpdateRequest } from '@/src/ledger/writeRequests';
import { newRecord } from './collectionRules';
import { type Collection, type CollectionLoad, useCollection } from './useCollection';
import { useContainer } from './useContainer';

const bills: CollectionLoad<'bills', Bill, BillCreateRequest> = {
  record: 'bill',
  list: 'bills',
  fetch: (api, token) => api.listBills(token),
  make: ({ title, amount, dueAt }, id, createdAt) => ({
    id,
    title,
    amount,
    dueAt,
    status: 'pending',
    paidTransactionId: null,
    ...newRecord(createdAt),
  }),
  place: (list, ...made) => atTheEnd(list, ...made).sort((one, other) => inOrder(one.dueAt, other.dueAt)),
  changed: 'Hóa đơn đã thay đổi.',
  loadFailed: 'Không tải được hóa đơn.',
  tellsDeviceError: true,
};

export type Bills = Collection<'bills', Bill, BillCreateRequest, BillUpdateRequest>;

export const BillsContext = createContext<Bills | null>(null);

export function BillsProvider({ children }: { children: ReactNode }) {
  return <BillsContext value={useCollection(bills)}>{children}</BillsContext>;
}

export const useBills = (): Bills => useContainer(BillsContext, 'Bills');
