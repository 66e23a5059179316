import { getFields } from '@/src/ledger/documentChecks';
import { useAccounts } from '../AccountsProvider';
import { useBills } from '../BillsProvider';
import { useBudgets } from '../BudgetsProvider';
import type { MutationConflict } from '../queue/queuedMutation';
import { useSubscriptions } from '../SubscriptionsProvider';
import { useTransactions } from '../TransactionsProvider';

type ChangedRecord = { id: string; version: number };

/** Returns the record that a rejected change belongs to, or undefined if it is not found. */
export function useChangedRecord({ kind, payload, entityKey }: MutationConflict): ChangedRecord | undefined {
  const { transactions, categories } = useTransactions();
  const recordsByType: Record<string, ChangedRecord[]> = {
    account: useAccounts().accounts,
    transaction: transactions,
    category: categories,
    budget: useBudgets().budgets,
    bill: useBills().bills,
    subscription: useSubscriptions().subscriptions,
  };
  // If the payload of a change is damaged, the entity key still contains the record's id.
  const changedRecordId = payload.id ?? entityKey?.split(':')[1];
  return recordsByType[kind.split('.')[0]!]?.find(({ id }) => id === changedRecordId);
}

/** Returns the record's name or title, or null if it is unknown. */
export const getRecordName = (
  { payload }: MutationConflict,
  changed: ChangedRecord | undefined,
): string | null => getNameOrTitle(changed) ?? getNameOrTitle(payload.request);

function getNameOrTitle(record: unknown): string | null {
  const { name, title = name } = getFields(record);
  return typeof title === 'string' && title ? title : null;
}
