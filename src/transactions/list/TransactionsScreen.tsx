import { useTextParams } from '@/src/design/useTextParams';
import { requireOwner } from '@/src/session/requireOwner';
import { SpendingTab } from './SpendingTab';

const paramNames = ['kind', 'day', 'currency', 'accountId', 'categoryId', 'month'] as const;

/** Lists the user's transactions. When the route parameters change, the filters are reset. */
export const TransactionsScreen = requireOwner(function TransactionsScreen() {
  const params = useTextParams(paramNames);
  return <SpendingTab key={JSON.stringify(params)} params={params} />;
});
