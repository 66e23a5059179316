import { isForeground } from './device';
import type {
  ForegroundPresentation,
  ListedNotification,
  LocalNotification,
  NotificationChannel,
} from './notifications';

/**
 * A browser keeps no timetable for a page, so the page keeps one itself, which outlasts a reload.
 * What falls due while no page is open appears when the next one opens.
 */
type Scheduled = LocalNotification & { at: number };

const timetable = 'tandry-scheduled-notifications';
const readTimetable = (): Scheduled[] => JSON.parse(localStorage.getItem(timetable) ?? '[]');

function writeTimetable(scheduled: Scheduled[]): void {
  localStorage.setItem(timetable, JSON.stringify(scheduled));
  setAlarm();
}

let alarm: ReturnType<typeof setTimeout> | undefined;
const longestTimer = 2 ** 31 - 1;

function setAlarm(): void {
  clearTimeout(alarm);
  const next = Math.min(...readTimetable().map(({ at }) => at));
  if (next !== Infinity) alarm = setTimeout(showDue, Math.min(Math.max(0, next - Date.now()), longestTimer));
}

function showDue(): void {
  const now = Date.now();
  const scheduled = readTimetable();
  writeTimetable(scheduled.filter(({ at }) => at > now));
  for (const notification of scheduled.filter(({ at }) => at <= now)) {
    // The permission may be gone by now, as it may on a phone.
    showNotification(notification).catch(() => {});
  }
}

setAlarm();

let presentation: ForegroundPresentation = { banner: true, list: true, sound: true, badge: true };

export function setForegroundPresentation(next: ForegroundPresentation): void {
  presentation = next;
}

/** Browsers know no channels. */
export const ensureChannel = async (_channel: NotificationChannel): Promise<void> => {};

const granted = (permission: NotificationPermission) => permission === 'granted';

export const hasNotificationPermission = async (): Promise<boolean> =>
  'Notification' in globalThis && granted(Notification.permission);

export const requestNotificationPermission = async (): Promise<boolean> =>
  'Notification' in globalThis && granted(await Notification.requestPermission());

export async function scheduleNotification(notification: LocalNotification, at: Date): Promise<void> {
  const others = readTimetable().filter(({ id }) => id !== notification.id);
  writeTimetable([...others, { ...notification, at: at.getTime() }]);
}

export async function showNotification({ id, title, body, data }: LocalNotification): Promise<void> {
  const { banner, list, sound } = presentation;
  if (isForeground() && !banner && !list) return;
  await navigator.serviceWorker.register('/notificationWorker.js');
  const worker = await navigator.serviceWorker.ready;
  await worker.showNotification(title, { body, data, tag: id, silent: isForeground() && !sound });
}

export const listScheduledNotifications = async (): Promise<ListedNotification[]> =>
  readTimetable().map(({ id, data = {} }) => ({ id, data }));

export const listShownNotifications = async (): Promise<ListedNotification[]> =>
  (await shown()).map(({ tag, data }) => ({ id: tag, data: data ?? {} }));

/** Without a worker nothing was ever shown; a page without encryption cannot have one. */
async function shown(filter?: GetNotificationOptions): Promise<Notification[]> {
  const worker = await navigator.serviceWorker?.getRegistration();
  return worker ? worker.getNotifications(filter) : [];
}

export async function cancelNotification(id: string): Promise<void> {
  writeTimetable(readTimetable().filter((notification) => notification.id !== id));
}

export async function dismissNotification(id: string): Promise<void> {
  for (const notification of await shown({ tag: id })) notification.close();
}
