import { Platform, StyleSheet, Text, View } from 'react-native';
import { ActionSheet } from '@/src/design/ActionSheet';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTransactionCopy } from '../transactionCopy';
import type { TransactionReceipt } from './useTransactionReceipt';

interface RecognizedTextProps {
  receipt: TransactionReceipt;
  visible: boolean;
  onClose: () => void;
}

/** What was read from the photo, letter for letter. */
export function RecognizedText({ receipt: { stored, text }, visible, onClose }: RecognizedTextProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { tx } = useTransactionCopy();
  const certainty = stored?.confidence == null ? '—' : `${Math.round(stored.confidence * 100)}%`;
  return (
    <ActionSheet title={tx('Văn bản OCR đã đọc')} visible={visible} onClose={onClose}>
      <View style={styles.content}>
        {stored ? (
          <TandryText style={styles.hint}>{`OCR: ${stored.ocrProvider ?? ''} · ${certainty}`}</TandryText>
        ) : null}
        <Text selectable style={styles.text}>
          {text}
        </Text>
        <TandryText style={styles.hint}>{tx('Nhấn giữ để chọn và sao chép văn bản.')}</TandryText>
      </View>
    </ActionSheet>
  );
}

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
