import type { ComponentProps } from 'react';
import { ConnectionNotice } from '@/src/design/ConnectionNotice';
import { useGuestFinance } from './GuestFinanceProvider';
import { UnreadableRecordsNotice } from './UnreadableRecordsNotice';

interface LoadFailureNoticeProps extends ComponentProps<typeof ConnectionNotice> {
  /** The `error` of the list's provider. */
  error: string | null;
}

/** Tells the user why a list is outdated or missing. */
export function LoadFailureNotice({ error, ...props }: LoadFailureNoticeProps) {
  const { error: unreadable } = useGuestFinance();
  if (unreadable) return <UnreadableRecordsNotice />;
  return error ? <ConnectionNotice {...props} /> : null;
}
