import type { ComponentProps } from 'react';
import { ConnectionNotice } from '@/src/design/ConnectionNotice';
import { useGuestFinance } from './GuestFinanceProvider';
import { UnreadableRecordsNotice } from './UnreadableRecordsNotice';

interface LoadFailureNoticeProps extends ComponentProps<typeof ConnectionNotice> {
  /** The `error` of the provider that loads the list, or null. */
  error: string | null;
}

/** Tells the user that a list could not be loaded, so it may be outdated or missing. */
export function LoadFailureNotice({ error, ...props }: LoadFailureNoticeProps) {
  const { error: unreadable } = useGuestFinance();
  if (unreadable) return <UnreadableRecordsNotice />;
  return error ? <ConnectionNotice {...props} /> : null;
}
