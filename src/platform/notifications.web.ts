import { isForeground } from './device';
import type {
  ForegroundPresentation,
  ListedNotification,
  LocalNotification,
  NotificationChannel,
} from './notifications';

/** A notification that is shown at the time `at`, or at the next visit if the page is closed. */
type ScheduledNotification = LocalNotification & { at: number };

const scheduledNotificationsKey = 'tandry-scheduled-notifications';
const readScheduledNotifications = (): ScheduledNotification[] =>
  JSON.parse(localStorage.getItem(scheduledNotificationsKey) ?? '[]');

function saveScheduledNotifications(scheduled: ScheduledNotification[]): void {
  localStorage.setItem(scheduledNotificationsKey, JSON.stringify(scheduled));
  startNotificationTimer();
}

let nextNotificationTimer: ReturnType<typeof setTimeout> | undefined;
const maxTimeoutMs = 2 ** 31 - 1;

function startNotificationTimer(): void {
  clearTimeout(nextNotificationTimer);
  const nextNotificationTimeMs = Math.min(...readScheduledNotifications().map(({ at }) => at));
  if (nextNotificationTimeMs !== Infinity)
    nextNotificationTimer = setTimeout(
      showDueNotifications,
      Math.min(Math.max(0, nextNotificationTimeMs - Date.now()), maxTimeoutMs),
    );
}

function showDueNotifications(): void {
  const now = Date.now();
  const scheduled = readScheduledNotifications();
  saveScheduledNotifications(scheduled.filter(({ at }) => at > now));
  for (const notification of scheduled.filter(({ at }) => at <= now)) {
    // Errors are ignored, because the user may have turned notifications off.
    showNotification(notification).catch(() => {});
  }
}

startNotificationTimer();

let foregroundPresentation: ForegroundPresentation = {
  showBanner: true,
  showInList: true,
  playSound: true,
  updateBadge: true,
};

export function setForegroundPresentation(next: ForegroundPresentation): void {
  foregroundPresentation = next;
}

/** Does nothing, because browsers have no notification channels. */
export const ensureChannel = async (_channel: NotificationChannel): Promise<void> => {};

const isPermissionGranted = (permission: NotificationPermission) => permission === 'granted';

export const hasNotificationPermission = async (): Promise<boolean> =>
  'Notification' in globalThis && isPermissionGranted(Notification.permission);

export const requestNotificationPermission = async (): Promise<boolean> =>
  'Notification' in globalThis && isPermissionGranted(await Notification.requestPermission());

export async function scheduleNotification(notification: LocalNotification, date: Date): Promise<void> {
  const otherNotifications = readScheduledNotifications().filter(({ id }) => id !== notification.id);
  saveScheduledNotifications([...otherNotifications, { ...notification, at: date.getTime() }]);
}

export async function showNotification({ id, title, body, data }: LocalNotification): Promise<void> {
  const { showBanner, showInList, playSound } = foregroundPresentation;
  if (isForeground() && !showBanner && !showInList) return;
  await navigator.serviceWorker.register('/notificationWorker.js');
  const serviceWorker = await navigator.serviceWorker.ready;
  await serviceWorker.showNotification(title, { body, data, tag: id, silent: isForeground() && !playSound });
}

export const listScheduledNotifications = async (): Promise<ListedNotification[]> =>
  readScheduledNotifications().map(({ id, data = {} }) => ({ id, data }));

export const listShownNotifications = async (): Promise<ListedNotification[]> =>
  (await getShownNotifications()).map(({ tag, data }) => ({ id: tag, data: data ?? {} }));

/** Returns the notifications that are currently visible. */
async function getShownNotifications(filter?: GetNotificationOptions): Promise<Notification[]> {
  const serviceWorker = await navigator.serviceWorker?.getRegistration();
  return serviceWorker ? serviceWorker.getNotifications(filter) : [];
}

export async function cancelNotification(id: string): Promise<void> {
  saveScheduledNotifications(readScheduledNotifications().filter((notification) => notification.id !== id));
}

export async function dismissNotification(id: string): Promise<void> {
  for (const notification of await getShownNotifications({ tag: id })) notification.close();
}
