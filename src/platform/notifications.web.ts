import { isForeground } from './device';
import type {
  ForegroundPresentation,
  ListedNotification,
  LocalNotification,
  NotificationChannel,
} from './notifications';

/**
 * A notification that the page shows at the time `at`. If the page is closed then, the notification is shown at the
 * next visit.
 */
type ScheduledNotification = LocalNotification & { at: number };

const storageKey = 'tandry-scheduled-notifications';
const readScheduled = (): ScheduledNotification[] => JSON.parse(localStorage.getItem(storageKey) ?? '[]');

function saveScheduled(scheduled: ScheduledNotification[]): void {
  localStorage.setItem(storageKey, JSON.stringify(scheduled));
  startTimer();
}

let timer: ReturnType<typeof setTimeout> | undefined;
const maxTimeoutMs = 2 ** 31 - 1;

function startTimer(): void {
  clearTimeout(timer);
  const nextTime = Math.min(...readScheduled().map(({ at }) => at));
  if (nextTime !== Infinity)
    timer = setTimeout(showDueNotifications, Math.min(Math.max(0, nextTime - Date.now()), maxTimeoutMs));
}

function showDueNotifications(): void {
  const now = Date.now();
  const scheduled = readScheduled();
  saveScheduled(scheduled.filter(({ at }) => at > now));
  for (const notification of scheduled.filter(({ at }) => at <= now)) {
    // Ignores the error if the user has revoked the permission in the meantime.
    showNotification(notification).catch(() => {});
  }
}

startTimer();

let presentation: ForegroundPresentation = { banner: true, list: true, sound: true, badge: true };

export function setForegroundPresentation(next: ForegroundPresentation): void {
  presentation = next;
}

/** Browsers have no notification channels. */
export const ensureChannel = async (_channel: NotificationChannel): Promise<void> => {};

const isGranted = (permission: NotificationPermission) => permission === 'granted';

export const hasNotificationPermission = async (): Promise<boolean> =>
  'Notification' in globalThis && isGranted(Notification.permission);

export const requestNotificationPermission = async (): Promise<boolean> =>
  'Notification' in globalThis && isGranted(await Notification.requestPermission());

export async function scheduleNotification(notification: LocalNotification, date: Date): Promise<void> {
  const otherNotifications = readScheduled().filter(({ id }) => id !== notification.id);
  saveScheduled([...otherNotifications, { ...notification, at: date.getTime() }]);
}

export async function showNotification({ id, title, body, data }: LocalNotification): Promise<void> {
  const { banner, list, sound } = presentation;
  if (isForeground() && !banner && !list) return;
  await navigator.serviceWorker.register('/notificationWorker.js');
  const worker = await navigator.serviceWorker.ready;
  await worker.showNotification(title, { body, data, tag: id, silent: isForeground() && !sound });
}

export const listScheduledNotifications = async (): Promise<ListedNotification[]> =>
  readScheduled().map(({ id, data = {} }) => ({ id, data }));

export const listShownNotifications = async (): Promise<ListedNotification[]> =>
  (await getShownNotifications()).map(({ tag, data }) => ({ id: tag, data: data ?? {} }));

/** Returns an empty list if the page has no service worker, because only a service worker can show notifications. */
async function getShownNotifications(filter?: GetNotificationOptions): Promise<Notification[]> {
  const worker = await navigator.serviceWorker?.getRegistration();
  return worker ? worker.getNotifications(filter) : [];
}

export async function cancelNotification(id: string): Promise<void> {
  saveScheduled(readScheduled().filter((notification) => notification.id !== id));
}

export async function dismissNotification(id: string): Promise<void> {
  for (const notification of await getShownNotifications({ tag: id })) notification.close();
}
