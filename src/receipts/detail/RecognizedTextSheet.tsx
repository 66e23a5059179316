import { Platform, StyleSheet, Text, View } from 'react-native';
import { ActionSheet } from '@/src/design/ActionSheet';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

interface RecognizedTextProps {
  text: string | null;
  /** Who read it, and how sure they were. */
  source?: string;
  visible: boolean;
  onClose: () => void;
}

/** What was read from the photo, letter for letter. */
export function RecognizedText({ text, source, visible, onClose }: RecognizedTextProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  return (
    <ActionSheet title={t('Văn bản OCR đã đọc')} visible={visible} onClose={onClose}>
      <View style={styles.content}>
        {source ? <TandryText style={styles.hint}>{source}</TandryText> : null}
        <Text selectable style={styles.text}>
          {text}
        </Text>
        <TandryText style={styles.hint}>{t('Nhấn giữ để chọn và sao chép văn bản.')}</TandryText>
      </View>
    </ActionSheet>
  );
}

/** The share that a reader was sure of: "87%". */
export const certaintyText = (confidence: number | null): string =>
  confidence === null ? '—' : `${Math.round(confidence * 100)}%`;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    content: { gap: 12 },
    hint: { ...figmaType.bodySmall, color: colors.muted },
    // Columns stay below one another.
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
