import { type Href, useRouter } from 'expo-router';
import { routes } from '@/src/design/routes';
import { useIsOpen } from '@/src/design/useIsOpen';
import { writtenEntry } from './list/writtenEntry';

/** The way out of a form that is done: back to the page beneath it, if it is there. Who has gone on is not called back. */
export function useLeaveFor() {
  const router = useRouter();
  const isOpen = useIsOpen();
  return (page: Href) => {
    if (!isOpen()) return;
    if (router.canDismiss()) router.dismissTo(page);
    else router.replace(page);
  };
}

/** The same for a new entry, to the list that shows it. */
export function useLeaveForEntry() {
  const leaveFor = useLeaveFor();
  return (entry: { occurredAt: string }) => {
    writtenEntry.publish(entry);
    leaveFor(routes.transactions);
  };
}
