import { useRef } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { FieldLabel } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { PaymentForm } from '../paymentForm';

interface BillFieldsProps {
  form: PaymentForm;
  onChange: (fields: Partial<PaymentForm>) => void;
  /** If true, the keyboard opens automatically. */
  autoFocus?: boolean;
}

/** The fields that every bill has: name, amount and due date. */
export function BillFields({ form, onChange, autoFocus }: BillFieldsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const amountInputRef = useRef<TextInput>(null);
  const { t } = useTranslation('bills');
  return (
    <>
      <FieldLabel>{t('name')}</FieldLabel>
      <TandryTextInput
        value={form.title}
        onChangeText={(title) => onChange({ title })}
        maxLength={160}
        autoFocus={autoFocus}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => amountInputRef.current?.focus()}
        placeholder={t('namePlaceholder')}
        accessibilityLabel={t('name')}
      />
      <FieldLabel>{t('amount')}</FieldLabel>
      <View style={styles.amount}>
        <TandryTextInput
          ref={amountInputRef}
          money
          borderless
          value={form.amount}
          onChangeText={(amount) => onChange({ amount })}
          keyboardType="number-pad"
          placeholder="0"
          accessibilityLabel={t('amountLabel')}
          style={styles.amountInput}
        />
        <TandryText style={styles.currency}>VND</TandryText>
      </View>
      <FieldLabel>{t('dueDate')}</FieldLabel>
      <TandryTextInput
        date
        value={form.dueDate}
        onChangeText={(dueDate) => onChange({ dueDate })}
        accessibilityLabel={t('dueDate')}
      />
    </>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    amount: {
      flexDirection: 'row',
      alignItems: 'center',
      paddingRight: 16,
      borderWidth: 1,
      borderRadius: 16,
      borderColor: colors.border,
      backgroundColor: colors.paper,
    },
    amountInput: { flex: 1 },
    currency: { ...figmaType.captionStrong, color: colors.muted },
  });
