import { type Href, useRouter } from 'expo-router';
import { useIsOpen } from '@/src/design/useIsOpen';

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
