import { isForeground } from './device';
import type {
  ForegroundPresentation,
  ListedNotification,
  LocalNotification,
  NotificationChannel,
} from './notifications';

/**
 * Browsers can't schedule notifications. So the page stores them in localStorage, where they survive a reload. If one
 * is due while no page is open, it is shown when the next page opens.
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
    // The user may have revoked the permission since then.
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
  const others = readScheduled().filter(({ id }) => id !== notification.id);
  saveScheduled([...others, { ...notification, at: date.getTime() }]);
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

/** Without a service worker, no notification was ever shown. Pages without HTTPS can't have one. */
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
