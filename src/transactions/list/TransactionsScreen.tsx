import { useTextParams } from '@/src/design/useTextParams';
import { forOwners } from '@/src/session/forOwners';
import { SpendingTab } from './SpendingTab';

const names = ['kind', 'day', 'currency', 'accountId', 'categoryId', 'month'] as const;

/** Whoever arrives with other wishes finds the tab as new. */
export const TransactionsScreen = forOwners(function TransactionsScreen() {
  const params = useTextParams(names);
  return <SpendingTab key={JSON.stringify(params)} params={params} />;
});
