/*
 * Shows a single pressable row with an icon, a message and the word for retrying. `hasData`
 * chooses between two versions of the icon, the message and the spoken label. The row has no
 * loading state of its own, so the caller decides when it appears and disappears.
 */
import { StyleSheet } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';

interface ConnectionNoticeProps {
  /** True if the screen shows saved data, false if it has no data. */
  hasData: boolean;
  onRetry: () => void;
}

/** Tells the user that a list could not be refreshed. Pressing the notice tries again. */
export function ConnectionNotice({ hasData, onRetry }: ConnectionNoticeProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  // The whole row is the button, and the retry text is not a separate one. The spoken label
  // replaces the texts inside and adds what a press does, so change it together with the visible
  // message.
  return (
    <AccessiblePressable
      onPress={onRetry}
      accessibilityLabel={t(
        hasData ? 'Đang dùng dữ liệu đã lưu. Chạm để tải lại' : 'Chưa tải được dữ liệu. Chạm để thử lại',
      )}
      style={styles.row}
    >
      <AppIcon name={hasData ? 'cloud-off-outline' : 'refresh'} size={18} color={colors.muted} />
      <TandryText style={styles.message}>
        {t(hasData ? 'Đang dùng dữ liệu đã lưu' : 'Chưa tải được dữ liệu')}
      </TandryText>
      <TandryText style={styles.action}>{t('Thử lại')}</TandryText>
    </AccessiblePressable>
  );
}

/**
 * `message` takes the free width, which keeps the retry text at the right edge.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 10, marginBottom: 8 },
    message: { flex: 1, color: colors.muted, fontSize: 12, lineHeight: 18 },
    action: { color: colors.link, fontSize: 12, fontWeight: '700' },
  });
