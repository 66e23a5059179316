import { fieldsOf } from '@/src/ledger/documentChecks';
import { useAccounts } from '../AccountsProvider';
import { useBills } from '../BillsProvider';
import { useBudgets } from '../BudgetsProvider';
import type { MutationConflict } from '../queue/queuedMutation';
import { useSubscriptions } from '../SubscriptionsProvider';
import { useTransactions } from '../TransactionsProvider';

/** Gives the name by which a person knows what a change is about; null when nothing tells it any more. */
export function useConflictName(): (conflict: MutationConflict) => string | null {
  const { transactions, categories } = useTransactions();
  const lists: Record<string, { id: string }[]> = {
    account: useAccounts().accounts,
    transaction: transactions,
    category: categories,
    budget: useBudgets().budgets,
    bill: useBills().bills,
    subscription: useSubscriptions().subscriptions,
  };
  return ({ kind, payload, entityKey }) => {
    // The key still tells the record when the payload can't be read any more.
    const changedId = payload.id ?? entityKey?.split(':')[1];
    const changed = lists[kind.split('.')[0]!]?.find(({ id }) => id === changedId);
    return nameIn(changed) ?? nameIn(payload.request);
  };
}

/** Some records have a name, the others a title. */
function nameIn(record: unknown): string | null {
  const { name, title = name } = fieldsOf(record);
  return typeof title === 'string' && title ? title : null;
}
