import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { SwipeableRow } from '@/src/design/SwipeableRow';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { ReminderItem } from './collectReminders';
import { formatReminderDate } from './reminderSections';

interface ReminderRowProps {
  reminder: ReminderItem;
  now: number;
  isRead: boolean;
  onRead: (id: string) => void;
}

export function ReminderRow({ reminder, now, isRead, onRead }: ReminderRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('notifications');
  const { id, label, dueAt, notifyAt } = reminder;
  const [icon, color] = findIconAndColor(label);
  const markRead = () => onRead(id);
  return (
    <SwipeableRow tone="primary" actionLabel={t('Đã đọc')} onAction={markRead} disabled={isRead}>
      <AccessiblePressable
        onPress={markRead}
        accessibilityLabel={t('readLabel', { label, state: t(isRead ? 'đã đọc' : 'chưa đọc') })}
        style={styles.row}
      >
        <View style={[styles.tile, { backgroundColor: colors[color] }]}>
          <AppIcon name={icon} size={18} color={colors.text} />
        </View>
        <View style={styles.textColumn}>
          <TandryText numberOfLines={3} style={styles.label}>
            {label}
          </TandryText>
          <TandryText style={styles.meta}>
            {t(notifyAt ? 'Nhắc hẹn định kỳ TanDry' : 'Kiểm tra chi tiêu trong ngày của bạn')}
          </TandryText>
        </View>
        <View style={styles.rightColumn}>
          <TandryText style={styles.dueDate}>{formatReminderDate(dueAt, now, language)}</TandryText>
          {isRead ? null : <View style={styles.unread} />}
        </View>
      </AccessiblePressable>
    </SwipeableRow>
  );
}

type IconAndColor = [IconName, 'pocketCoral' | 'pocketLilac' | 'pocketMint' | 'pocketBlue'];

/** The words in a reminder's text decide which icon it gets. The first matching rule is used. */
const iconRules: [RegExp, IconAndColor][] = [
  [/h[óo]a đơn|bill/, ['lightning-bolt-outline', 'pocketCoral']],
  [/ngân sách|vượt|túi|budget/, ['target', 'pocketLilac']],
  [/bảo hành|kỷ vật|warranty|return|đổi trả/, ['heart-outline', 'pocketMint']],
  [/định kỳ|thuê bao|subscription|due/, ['calendar-blank-outline', 'pocketBlue']],
];

const findIconAndColor = (label: string): IconAndColor =>
  iconRules.find(([pattern]) => pattern.test(label.toLowerCase()))?.[1] ?? ['bell-outline', 'pocketBlue'];

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: 12,
      minHeight: 56,
      paddingVertical: 8,
    },
    tile: { width: 36, height: 36, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
    textColumn: { flexGrow: 1, flexShrink: 1, flexBasis: '50%' },
    label: { ...figmaType.bodyStrong, color: colors.text },
    meta: { ...figmaType.bodySmall, color: colors.muted },
    rightColumn: { alignItems: 'flex-end', gap: 6, marginLeft: 'auto' },
    dueDate: { ...figmaType.micro, color: colors.muted, fontVariant: ['tabular-nums'] },
    unread: { width: 8, height: 8, borderRadius: 4, backgroundColor: colors.primary },
  });
