import { Platform, StyleSheet, Text, View } from 'react-native';
import { ActionSheet } from '@/src/design/ActionSheet';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

interface RecognizedTextSheetProps {
  text: string | null;
  /** The name of the text recognizer and its confidence. */
  recognizerInfo?: string;
  visible: boolean;
  onClose: () => void;
}

/** Shows the complete text that was read from a receipt photo. */
export function RecognizedTextSheet({ text, recognizerInfo, visible, onClose }: RecognizedTextSheetProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  return (
    <ActionSheet title={t('Văn bản OCR đã đọc')} visible={visible} onClose={onClose}>
      <View style={styles.content}>
        {recognizerInfo ? <TandryText style={styles.hint}>{recognizerInfo}</TandryText> : null}
        <Text selectable style={styles.text}>
          {text}
        </Text>
        <TandryText style={styles.hint}>{t('Nhấn giữ để chọn và sao chép văn bản.')}</TandryText>
      </View>
    </ActionSheet>
  );
}

/** Returns for example "87%". */
export const formatConfidence = (confidence: number | null): string =>
  confidence === null ? '—' : `${Math.round(confidence * 100)}%`;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    content: { gap: 12 },
    hint: { ...figmaType.bodySmall, color: colors.muted },
    // A monospaced font keeps the columns of the receipt aligned.
    text: {
      padding: 12,
      borderRadius: 12,
      backgroundColor: colors.elevated,
      color: colors.text,
      fontFamily: Platform.select({ web: 'monospace, monospace', default: 'monospace' }),
      fontSize: 12,
      lineHeight: 18,
    },
  });
