import type {
  ForegroundPresentation,
  ListedNotification,
  LocalNotification,
  NotificationChannel,
} from '@/src/platform/notifications';

/** The phone's notifications, to set and to look into. */
export const notificationCentre = {
  permission: true,
  /** What the person says when asked for the permission. */
  grants: true,
  channels: new Map<string, NotificationChannel>(),
  scheduled: new Map<string, LocalNotification & { at: Date }>(),
  shown: new Map<string, LocalNotification>(),
  presentation: null as ForegroundPresentation | null,
};

export async function ensureChannel(channel: NotificationChannel): Promise<void> {
  notificationCentre.channels.set(channel.id, channel);
}

export const hasNotificationPermission = async (): Promise<boolean> => notificationCentre.permission;

export async function requestNotificationPermission(): Promise<boolean> {
  notificationCentre.permission ||= notificationCentre.grants;
  return notificationCentre.permission;
}

export async function scheduleNotification(notification: LocalNotification, at: Date): Promise<void> {
  notificationCentre.scheduled.set(notification.id, { ...notification, at });
}

export async function showNotification(notification: LocalNotification): Promise<void> {
  notificationCentre.shown.set(notification.id, notification);
}

const list = (notifications: Map<string, LocalNotification>): ListedNotification[] =>
  [...notifications.values()].map(({ id, data = {} }) => ({ id, data }));

export const listScheduledNotifications = async () => list(notificationCentre.scheduled);
export const listShownNotifications = async () => list(notificationCentre.shown);

export async function cancelNotification(id: string): Promise<void> {
  notificationCentre.scheduled.delete(id);
}

export async function dismissNotification(id: string): Promise<void> {
  notificationCentre.shown.delete(id);
}

export function setForegroundPresentation(presentation: ForegroundPresentation): void {
  notificationCentre.presentation = presentation;
}
