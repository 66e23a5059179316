import { fieldsOf } from '@/src/ledger/documentChecks';
import { useAccounts } from '../AccountsProvider';
import { useBills } from '../BillsProvider';
import { useBudgets } from '../BudgetsProvider';
import type { MutationConflict } from '../queue/queuedMutation';
import { useSubscriptions } from '../SubscriptionsProvider';
import { useTransactions } from '../TransactionsProvider';

type ChangedRecord = { id: string; version: number };

/** The record that a change is about, as the lists have it now. */
export function useChangedRecord({ kind, payload, entityKey }: MutationConflict): ChangedRecord | undefined {
  const { transactions, categories } = useTransactions();
  const lists: Record<string, ChangedRecord[]> = {
    account: useAccounts().accounts,
    transaction: transactions,
    category: categories,
    budget: useBudgets().budgets,
    bill: useBills().bills,
    subscription: useSubscriptions().subscriptions,
  };
  // The key still tells the record when the payload can't be read any more.
  const changedId = payload.id ?? entityKey?.split(':')[1];
  return lists[kind.split('.')[0]!]?.find(({ id }) => id === changedId);
}

/** The name by which a person knows what a change is about; null when nothing tells it any more. */
export const conflictName = (
  { payload }: MutationConflict,
  changed: ChangedRecord | undefined,
): string | null => nameIn(changed) ?? nameIn(payload.request);

/** Some records have a name, the others a title. */
function nameIn(record: unknown): string | null {
  const { name, title = name } = fieldsOf(record);
  return typeof title === 'string' && title ? title : null;
}
