import type { ReactNode } from 'react';
import { RestoredPayments } from '@/src/backup/account/InterruptedRestoreHandler';
import { KeepsakeSync } from '@/src/keepsakes/KeepsakeSync';
import { LearningSync } from '@/src/learning/cloud/LearningSync';
import { ReminderCoordinator } from '@/src/reminders/ReminderCoordinator';
import { PendingPhoneAttach } from '@/src/session/PendingPhoneAttach';
import { AccountsProvider } from '@/src/sync/AccountsProvider';
import { BillsProvider } from '@/src/sync/BillsProvider';
import { BudgetsProvider } from '@/src/sync/BudgetsProvider';
import { GuestFinanceProvider } from '@/src/sync/GuestFinanceProvider';
import { ProfileProvider } from '@/src/sync/ProfileProvider';
import { SubscriptionsProvider } from '@/src/sync/SubscriptionsProvider';
import { SyncProvider } from '@/src/sync/SyncProvider';
import { TransactionsProvider } from '@/src/sync/TransactionsProvider';
import { AccountAppearance } from './AccountAppearance';
import { ScheduleSync } from './ScheduleSync';

/** The records of one owner: mount it anew for each. The order counts: each provider reads those above it. */
export function ProviderTree({ children }: { children: ReactNode }) {
  return (
    <GuestFinanceProvider>
      <ProfileProvider>
        <ProfileFollowers />
        <AccountsProvider>
          <TransactionsProvider>
            <BudgetsProvider>
              <BillsProvider>
                <SubscriptionsProvider>
                  <SyncProvider>
                    <RecordFollowers />
                    {children}
                  </SyncProvider>
                </SubscriptionsProvider>
              </BillsProvider>
            </BudgetsProvider>
          </TransactionsProvider>
        </AccountsProvider>
      </ProfileProvider>
    </GuestFinanceProvider>
  );
}

/** Components that draw nothing, and keep something in step with who the person is. */
function ProfileFollowers() {
  return (
    <>
      <AccountAppearance />
      <ScheduleSync />
      <LearningSync />
    </>
  );
}

/** Components that draw nothing, and keep something in step with the person's records. */
function RecordFollowers() {
  return (
    <>
      <PendingPhoneAttach />
      <KeepsakeSync />
      <RestoredPayments />
      <ReminderCoordinator />
    </>
  );
}
