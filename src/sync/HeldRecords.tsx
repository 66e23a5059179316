import { type Context, type ReactNode, useContext, useState } from 'react';
import { AccountsContext } from './AccountsProvider';
import { BillsContext } from './BillsProvider';
import { BudgetsContext } from './BudgetsProvider';
import { GuestFinanceContext } from './GuestFinanceProvider';
import { ProfileContext } from './ProfileProvider';
import { SubscriptionsContext } from './SubscriptionsProvider';
import { SyncContext } from './SyncProvider';
import { TransactionsContext } from './TransactionsProvider';

const containers = [
  GuestFinanceContext,
  ProfileContext,
  AccountsContext,
  TransactionsContext,
  BudgetsContext,
  BillsContext,
  SubscriptionsContext,
  SyncContext,
] as Context<unknown>[];

interface HeldRecordsProps {
  held: boolean;
  children: ReactNode;
}

/**
 * While `held`, what is inside keeps the records that it had before, and has no reason to draw itself anew. It gets all
 * that is new in the very drawing in which it is let go.
 */
export function HeldRecords({ held, children }: HeldRecordsProps) {
  let inside = children;
  for (const container of containers) {
    inside = (
      <Held container={container} held={held}>
        {inside}
      </Held>
    );
  }
  return inside;
}

function Held({ container: Container, held, children }: HeldRecordsProps & { container: Context<unknown> }) {
  const latest = useContext(Container);
  const [shown, setShown] = useState(latest);
  if (!held && shown !== latest) setShown(latest);
  return <Container value={held ? shown : latest}>{children}</Container>;
}
