import { createContext, type ReactNode, use, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { onForegroundChange } from '@/src/platform/device';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { getInstalledAppInfo } from '@/src/shell/updates/androidAppUpdates';
import { createAnnouncementNotifier } from './announcementNotifier';
import {
  type Announcement,
  type AnnouncementFeed,
  announcementKey,
  type MaintenanceNotice,
  maintenanceGate,
  parseFeed,
  removeExpiredAnnouncements,
  visibleAnnouncements,
} from './announcements';
import { readAnnouncementKeys, writeAnnouncementKeys } from './storedAnnouncementKeys';

const REFRESH_INTERVAL_MS = 300_000;
const DISMISSED_STORAGE_KEY = 'tandry.announcements.dismissed.v1';

interface AnnouncementsContextValue {
  items: Announcement[];
  /** The message that blocks the app during maintenance, or null. */
  gate: MaintenanceNotice | null;
  dismiss(item: Announcement): void;
  refresh(): void;
}

const AnnouncementsContext = createContext<AnnouncementsContextValue>({
  items: [],
  gate: null,
  dismiss() {},
  refresh() {},
});

export const useAnnouncements = (): AnnouncementsContextValue => use(AnnouncementsContext);

/** Loads the announcements for all users. While offline, the last announcements remain visible. */
export function AnnouncementsProvider({ children }: { children: ReactNode }) {
  const { session } = useAuth();
  const token = session?.access_token;
  const { language } = useAppTheme();
  const [latest, setLatest] = useState<{ feed: AnnouncementFeed | null; receivedAt: number }>({
    feed: null,
    receivedAt: 0,
  });
  const [dismissed, setDismissed] = useState<ReadonlySet<string>>(new Set());
  const [notify] = useState(createAnnouncementNotifier);
  const requestCount = useRef(0);
  const dismissedKeysPromise = useRef<Promise<void> | null>(null);

  const refresh = useCallback(async () => {
    if (!tandryApi) return;
    requestCount.current += 1;
    const requestNumber = requestCount.current;
    const installed = getInstalledAppInfo();
    const query = {
      channel: installed?.playStore ? 'play' : 'apk',
      locale: language,
      versionCode: installed?.versionCode,
    };
    const feed = parseFeed(await tandryApi.announcements(query, token).catch(() => null));
    // Loads the list of closed announcements as late as possible, so that the app starts faster.
    dismissedKeysPromise.current ??= readAnnouncementKeys(DISMISSED_STORAGE_KEY).then(setDismissed);
    await dismissedKeysPromise.current;
    if (requestNumber !== requestCount.current) return;
    const receivedAt = Date.now();
    if (!feed) {
      setLatest((last) => ({
        ...last,
        feed: last.feed && removeExpiredAnnouncements(last.feed, last.receivedAt, receivedAt),
      }));
      return;
    }
    setLatest({ feed, receivedAt });
    await notify(feed, receivedAt);
  }, [token, language, notify]);

  useEffect(() => {
    void refresh();
    const timer = setInterval(refresh, REFRESH_INTERVAL_MS);
    const stopListening = onForegroundChange((foreground) => {
      if (foreground) void refresh();
    });
    return () => {
      clearInterval(timer);
      stopListening();
    };
  }, [refresh]);

  const contextValue = useMemo(() => {
    // The time of the server's last reply decides which announcements are visible.
    const { feed, receivedAt } = latest;
    return {
      items: visibleAnnouncements(feed, dismissed, receivedAt),
      gate: maintenanceGate(feed, receivedAt),
      dismiss(item: Announcement) {
        if (!item.dismissible) return;
        const newDismissedKeys = new Set([...dismissed, announcementKey(item)]);
        setDismissed(newDismissedKeys);
        void writeAnnouncementKeys(DISMISSED_STORAGE_KEY, newDismissedKeys);
      },
      refresh,
    };
  }, [latest, dismissed, refresh]);
  return <AnnouncementsContext value={contextValue}>{children}</AnnouncementsContext>;
}
