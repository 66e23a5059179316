import type { ComponentProps } from 'react';
import { ConnectionNotice } from '@/src/design/ConnectionNotice';
import { useGuestFinance } from './GuestFinanceProvider';
import { UnreadableRecords } from './UnreadableRecords';

interface LoadFailureProps extends ComponentProps<typeof ConnectionNotice> {
  /** Of the list's own container. */
  error: string | null;
}

/** Says why a list is not up to date, or not there at all. */
export function LoadFailure({ error, ...props }: LoadFailureProps) {
  const { error: unreadable } = useGuestFinance();
  if (unreadable) return <UnreadableRecords />;
  return error ? <ConnectionNotice {...props} /> : null;
}
