import { createContext, type ReactNode } from 'react';
import { atTheEnd, inOrder } from '@/src/ledger/recordLists';
import type { Subscription } from '@/src/ledger/records';
import type { SubscriptionCreateRequest, SubscriptionUpdateRequest } from '@/src/ledger/writeRequests';
import { newRecord } from './collectionRules';
import { type Collection, type CollectionLoad, useCollection } from './useCollection';
import { useContainer } from './useContainer';

const subscriptions: CollectionLoad<'subscriptions', Subscription, SubscriptionCreateRequest> = {
  record: 'subscription',
  list: 'subscriptions',
  fetch: (api, token) => api.listSubscriptions(token),
  make: (
    { walletId = null, categoryId = null, title, amount, cadence, nextDueAt, cycleMonths, note, alertDays },
    id,
    createdAt,
  ) => ({
    id,
    walletId,
    categoryId,
    title,
    amount,
    cadence,
    nextDueAt,
    cycleMonths,
    active: true,
    note,
    alertDays,
    ...newRecord(createdAt),
  }),
  place: (list, ...made) =>
    atTheEnd(list, ...made).sort((one, other) => inOrder(one.nextDueAt, other.nextDueAt)),
  changed: 'Khoản định kỳ đã thay đổi.',
  loadFailed: 'Không tải được chi phí định kỳ.',
  // The message of a failure stays until an answer comes.
  retrying: { loading: true },
  tellsDeviceError: true,
};

export type Subscriptions = Collection<
  'subscriptions',
  Subscription,
  SubscriptionCreateRequest,
  SubscriptionUpdateRequest
>;

export const SubscriptionsContext = createContext<Subscriptions | null>(null);

/** The person's own recurring costs. */
export function SubscriptionsProvider({ children }: { children: ReactNode }) {
  return <SubscriptionsContext value={useCollection(subscriptions)}>{children}</SubscriptionsContext>;
}

export const useSubscriptions = (): Subscriptions => useContainer(SubscriptionsContext, 'Subscriptions');
