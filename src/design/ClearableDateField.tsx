/*
 * Combines a DateField with a clear button in one row. Both report through the same `onChange`,
 * and clearing is reported as an empty text.
 */
import { StyleSheet, View } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { DateField } from './DateField';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

export interface ClearableDateFieldProps {
  label: string;
  /** The date as "YYYY-MM-DD", or an empty text. */
  value: string;
  /**
   * Gets an empty text when the user clears the date, so the caller must accept that as "no date".
   */
  onChange: (day: string) => void;
  disabled?: boolean;
}

/** A date field with a button that clears the date. */
export function ClearableDateField({ label, value, onChange, disabled }: ClearableDateFieldProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  // Any text that isn't empty shows the button, even an invalid date, so that it can be removed.
  // The spoken label includes the field's name, which tells several clear buttons on one form
  // apart.
  return (
    <View style={styles.row}>
      <DateField label={label} value={value} onChange={onChange} disabled={disabled} style={styles.day} />
      {value ? (
        <AccessiblePressable
          accessibilityLabel={`${t('Xóa')}: ${label}`}
          disabled={disabled}
          onPress={() => onChange('')}
          style={styles.clear}
        >
          <TandryText style={styles.clearLabel}>{t('Xóa')}</TandryText>
        </AccessiblePressable>
      ) : null}
    </View>
  );
}

/**
 * `day` takes the full width when the button is absent.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    day: { flex: 1 },
    clear: { alignItems: 'center', justifyContent: 'center', paddingHorizontal: 8 },
    clearLabel: { ...figmaType.button, color: colors.link },
  });
