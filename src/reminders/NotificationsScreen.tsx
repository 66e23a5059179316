import { Fragment, useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { FieldOverline, ManagementEmpty, PaperCard } from '@/src/design/managementComponents';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider } from '@/src/design/ReceiptSheet';
import { Switch } from '@/src/design/SwitchRow';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType } from '@/src/design/tokens';
import { notificationScreenCopy } from '@/src/i18n/reminderTexts';
import { useTranslation } from '@/src/i18n/translator';
import { useKeepsakeRepository } from '@/src/keepsakes/keepsakeRepository';
import { useKeepsakes } from '@/src/keepsakes/useKeepsakes';
import { requireOwner } from '@/src/session/requireOwner';
import { AnnouncementInbox } from '@/src/shell/announcements/AnnouncementInbox';
import { useBills } from '@/src/sync/BillsProvider';
import { usePullRefresh } from '@/src/sync/SyncProvider';
import type { ReminderItem } from './collectReminders';
import { ReminderRow } from './ReminderRow';
import { getReminderSections } from './reminderSections';
import { useReminderSettings } from './useReminderSettings';
import { useReminders } from './useReminders';

/** Shows announcements from TanDry and the user's reminders. */
export const NotificationsScreen = requireOwner(function NotificationsScreen({ owner }) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('notifications');
  const screenTexts = notificationScreenCopy(language);
  const syncAndReload = usePullRefresh();
  const keepsakes = useKeepsakes(useKeepsakeRepository());
  const { reminders, now } = useReminders(keepsakes.items);
  const { loading } = useBills();
  const { visibleReminders, today, earlier } = useMemo(
    () => getReminderSections(reminders, now),
    [reminders, now],
  );
  const { enabled, readIds, message, busy, changeEnabled, markRead } = useReminderSettings(owner);
  // Keepsakes are purchased items with a warranty.
  const areKeepsakesLoaded = !keepsakes.loading || keepsakes.items.length > 0;

  const markAllRead = async () => {
    for (const { id } of visibleReminders) if (!readIds.has(id)) await markRead(id);
  };
  const renderSection = (title: string, items: ReminderItem[]) =>
    items.length > 0 ? (
      <View style={styles.section}>
        <FieldOverline>{title}</FieldOverline>
        <PaperCard style={styles.card}>
          {items.map((reminder, index) => (
            <Fragment key={reminder.id}>
              {index > 0 ? <ReceiptDivider /> : null}
              <ReminderRow
                reminder={reminder}
                now={now}
                isRead={readIds.has(reminder.id)}
                onRead={markRead}
              />
            </Fragment>
          ))}
        </PaperCard>
      </View>
    ) : null;

  return (
    <TandryScreen onRefresh={syncAndReload}>
      <TopAppBar title={t('Thông báo')} />
      <View style={styles.column}>
        <AnnouncementInbox />
        {message ? (
          <TandryText accessibilityLiveRegion="polite" style={styles.message}>
            {t(message)}
          </TandryText>
        ) : null}
        <PaperCard>
          <AccessiblePressable
            accessibilityRole="switch"
            accessibilityLabel={t('Lịch nhắc thông minh')}
            accessibilityState={{ checked: enabled }}
            disabled={busy || !areKeepsakesLoaded}
            onPress={() => changeEnabled(!enabled, reminders)}
            style={styles.switch}
          >
            <View style={styles.textColumn}>
              <TandryText style={styles.title}>{t('Lịch nhắc thông minh')}</TandryText>
              <TandryText style={styles.subtitle}>
                {t('Tự động nhắc ghi chép cuối ngày & cảnh báo hóa đơn')}
              </TandryText>
            </View>
            <Switch isOn={enabled} />
          </AccessiblePressable>
        </PaperCard>
        {visibleReminders.length > 0 ? (
          <View>
            <FigmaButton
              variant="text"
              label={screenTexts.readAll}
              onPress={markAllRead}
              style={styles.readAll}
            />
            <View style={styles.column}>
              {renderSection(t('Hôm nay'), today)}
              {renderSection(t('Trước đó'), earlier)}
            </View>
          </View>
        ) : loading ? null : (
          <ManagementEmpty art="savings" title={screenTexts.emptyTitle} body={screenTexts.emptyBody} />
        )}
      </View>
    </TandryScreen>
  );
});

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 20 },
    section: { gap: 10 },
    card: { paddingHorizontal: 14 },
    message: { ...figmaType.bodyStrong, color: colors.danger },
    switch: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 8 },
    textColumn: { flex: 1 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    subtitle: { ...figmaType.bodySmall, color: colors.muted },
    // Aligns the button's text with the right edge of the list below.
    readAll: { alignSelf: 'flex-end', marginTop: -12, marginRight: -20 },
  });
