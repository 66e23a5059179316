import * as Notifications from 'expo-notifications';

export type LocalNotification = {
  id: string;
  title: string;
  body: string;
  data?: Record<string, unknown>;
  channelId: string;
};

export type NotificationChannel = {
  id: string;
  name: string;
  importance?: 'default' | 'high';
  isPrivateOnLockScreen?: boolean;
};

export type ListedNotification = { id: string; data: Record<string, unknown> };

export type ForegroundPresentation = {
  showBanner: boolean;
  showInList: boolean;
  playSound: boolean;
  updateBadge: boolean;
};

/** Creates an Android notification channel, or updates its name. */
export async function ensureChannel(channel: NotificationChannel): Promise<void> {
  const { AndroidImportance, AndroidNotificationVisibility } = Notifications;
  await Notifications.setNotificationChannelAsync(channel.id, {
    name: channel.name,
    importance: channel.importance === 'high' ? AndroidImportance.HIGH : AndroidImportance.DEFAULT,
    ...(channel.isPrivateOnLockScreen && { lockscreenVisibility: AndroidNotificationVisibility.PRIVATE }),
  });
}

export async function hasNotificationPermission(): Promise<boolean> {
  return (await Notifications.getPermissionsAsync()).granted;
}

export async function requestNotificationPermission(): Promise<boolean> {
  return (await Notifications.requestPermissionsAsync()).granted;
}

/** Plans a notification for a later time. It replaces an earlier notification with the same id. */
export async function scheduleNotification(notification: LocalNotification, date: Date): Promise<void> {
  await Notifications.scheduleNotificationAsync({
    identifier: notification.id,
    content: toNotificationContent(notification),
    trigger: {
      type: Notifications.SchedulableTriggerInputTypes.DATE,
      date,
      channelId: notification.channelId,
    },
  });
}

export async function showNotification(notification: LocalNotification): Promise<void> {
  await Notifications.scheduleNotificationAsync({
    identifier: notification.id,
    content: toNotificationContent(notification),
    trigger: { channelId: notification.channelId },
  });
}

const toNotificationContent = ({ title, body, data }: LocalNotification) => ({ title, body, data });

export async function listScheduledNotifications(): Promise<ListedNotification[]> {
  return (await Notifications.getAllScheduledNotificationsAsync()).map(toListedNotification);
}

export async function listShownNotifications(): Promise<ListedNotification[]> {
  return (await Notifications.getPresentedNotificationsAsync()).map(({ request }) =>
    toListedNotification(request),
  );
}

const toListedNotification = ({
  identifier,
  content,
}: Notifications.NotificationRequest): ListedNotification => ({
  id: identifier,
  data: content.data ?? {},
});

export async function cancelNotification(id: string): Promise<void> {
  await Notifications.cancelScheduledNotificationAsync(id);
}

export async function dismissNotification(id: string): Promise<void> {
  await Notifications.dismissNotificationAsync(id);
}

/** Sets how notifications are shown while the app is in the foreground. */
export function setForegroundPresentation({
  showBanner,
  showInList,
  playSound,
  updateBadge,
}: ForegroundPresentation): void {
  Notifications.setNotificationHandler({
    handleNotification: async () => ({
      shouldShowBanner: showBanner,
      shouldShowList: showInList,
      shouldPlaySound: playSound,
      shouldSetBadge: updateBadge,
    }),
  });
}
