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

/** Provides the records of one user to all screens. Each provider uses the ones above it. */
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

/** Invisible components that apply the profile's settings and synchronize data. */
function ProfileBackgroundTasks() {
  return (
    <>
      <AccountAppearance />
      <ScheduleSync />
      <LearningSync />
    </>
  );
}

/** Invisible components that work in the background, for example to schedule reminders. */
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
