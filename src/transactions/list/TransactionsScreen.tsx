import { useTextParams } from '@/src/design/useTextParams';
import { requireOwner } from '@/src/session/requireOwner';
import { SpendingTab } from './SpendingTab';

const paramNames = ['kind', 'day', 'currency', 'accountId', 'categoryId', 'month'] as const;

/** Lists the user's transactions. */
export const TransactionsScreen = requireOwner(function TransactionsScreen() {
  const params = useTextParams(paramNames);
  return <SpendingTab key={JSON.stringify(params)} params={params} />;
});
