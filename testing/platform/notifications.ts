import type {
  ForegroundPresentation,
  ListedNotification,
  LocalNotification,
  NotificationChannel,
} from '@/src/platform/notifications';

/** The notifications of the simulated phone. Tests can set and check them. */
export const fakeNotifications = {
  permission: true,
  /** Whether the user allows the app to send notifications. */
  grants: true,
  channels: new Map<string, NotificationChannel>(),
  scheduled: new Map<string, LocalNotification & { at: Date }>(),
  shown: new Map<string, LocalNotification>(),
  presentation: null as ForegroundPresentation | null,
};

export async function ensureChannel(channel: NotificationChannel): Promise<void> {
  fakeNotifications.channels.set(channel.id, channel);
}

export const hasNotificationPermission = async (): Promise<boolean> => fakeNotifications.permission;

export async function requestNotificationPermission(): Promise<boolean> {
  fakeNotifications.permission ||= fakeNotifications.grants;
  return fakeNotifications.permission;
}

export async function scheduleNotification(notification: LocalNotification, at: Date): Promise<void> {
  fakeNotifications.scheduled.set(notification.id, { ...notification, at });
}

export async function showNotification(notification: LocalNotification): Promise<void> {
  fakeNotifications.shown.set(notification.id, notification);
}

const toListedNotifications = (notifications: Map<string, LocalNotification>): ListedNotification[] =>
  [...notifications.values()].map(({ id, data = {} }) => ({ id, data }));

export const listScheduledNotifications = async () => toListedNotifications(fakeNotifications.scheduled);
export const listShownNotifications = async () => toListedNotifications(fakeNotifications.shown);

export async function cancelNotification(id: string): Promise<void> {
  fakeNotifications.scheduled.delete(id);
}

export async function dismissNotification(id: string): Promise<void> {
  fakeNotifications.shown.delete(id);
}

export function setForegroundPresentation(presentation: ForegroundPresentation): void {
  fakeNotifications.presentation = presentation;
}
