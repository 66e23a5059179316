import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { figmaShadow } from '@/src/design/figmaShadow';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import type { PaperArtId } from '@/src/design/paperAssets';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { formatVnd } from '@/src/ledger/money';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { KeepsakePhoto } from './KeepsakePhoto';
import type { Keepsake } from './keepsake';
import { getWarrantyDaysLeft } from './keepsakeCollectionState';

interface KeepsakePolaroidProps {
  item: Keepsake;
  /** Position in the list. */
  index: number;
  now: Date;
  /** True if the server has rejected the latest change to this keepsake. */
  isRejected: boolean;
  onPress: () => void;
}

export const polaroidSize = { width: 150, height: 187 };

const imageByCategory: Partial<Record<string, PaperArtId>> = {
  'Công nghệ': 'leisure',
  'Trang phục': 'beauty',
  'Đồ dùng': 'home',
  'Kỷ niệm': 'gift',
};

export function KeepsakePolaroid({ item, index, now, isRejected, onPress }: KeepsakePolaroidProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('conflicts');
  const daysLeft = getWarrantyDaysLeft(item.warrantyUntil, now);
  const amount = formatVnd(item.amount);
  const [year, month] = getDayAt(item.date).split('-');
  return (
    <AccessiblePressable
      accessibilityLabel={`${item.title}, ${amount}`}
      clipFeedback={false}
      onPress={onPress}
      style={styles.slot}
    >
      <View style={[styles.paper, index % 2 === 0 ? styles.tiltedRight : styles.tiltedLeft]}>
        <View style={styles.picture}>
          {item.photoUri ? (
            <KeepsakePhoto
              owner={item.userId}
              uri={item.photoUri}
              accessibilityLabel={`Ảnh ${item.title}`}
              style={styles.photo}
            />
          ) : (
            <PaperArt id={imageByCategory[item.category] ?? 'shopping'} />
          )}
        </View>
        {isRejected ? (
          <Chip tone="warning" size="small" label={t('change')} style={styles.rejectedChip} />
        ) : null}
        {daysLeft === null ? null : (
          <Chip
            tone="warning"
            size="small"
            label={`Bảo hành còn ${daysLeft} ngày`}
            style={styles.warrantyChip}
          />
        )}
        <TandryText numberOfLines={1} style={styles.title}>
          {item.title}
        </TandryText>
        <TandryText numberOfLines={1} style={styles.meta}>
          {month ? `${amount} · ${month}/${year}` : amount}
        </TandryText>
      </View>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    slot: { ...polaroidSize, alignItems: 'center', justifyContent: 'center' },
    paper: {
      width: 144,
      padding: 8,
      gap: 2,
      borderRadius: 6,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    tiltedRight: { transform: [{ rotate: '2deg' }] },
    tiltedLeft: { transform: [{ rotate: '-2deg' }] },
    picture: {
      height: 112,
      marginBottom: 4,
      overflow: 'hidden',
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 3,
      backgroundColor: colors.elevated,
    },
    photo: StyleSheet.absoluteFill,
    rejectedChip: { position: 'absolute', left: 4, top: 12 },
    warrantyChip: { position: 'absolute', left: 4, top: 96 },
    title: { ...figmaType.captionStrong, color: colors.text },
    meta: { ...figmaType.tab, color: colors.muted },
  });
