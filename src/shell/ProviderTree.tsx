import type { ReactNode } from 'react';
import { InterruptedRestoreHandler } from '@/src/backup/account/InterruptedRestoreHandler';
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

/** Gives all screens access to the user's data. */
export function ProviderTree({ children }: { children: ReactNode }) {
  return (
    <GuestFinanceProvider>
      <ProfileProvider>
        <ProfileBackgroundTasks />
        <AccountsProvider>
          <TransactionsProvider>
            <BudgetsProvider>
              <BillsProvider>
                <SubscriptionsProvider>
                  <SyncProvider>
                    <RecordBackgroundTasks />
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

/** Components without content that apply the user's settings and synchronize data. */
function ProfileBackgroundTasks() {
  return (
    <>
      <AccountAppearance />
      <ScheduleSync />
      <LearningSync />
    </>
  );
}

/** Components without content that work in the background, for example to schedule reminders. */
function RecordBackgroundTasks() {
  return (
    <>
      <PendingPhoneAttach />
      <KeepsakeSync />
      <InterruptedRestoreHandler />
      <ReminderCoordinator />
    </>
  );
}
