import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { inkOf } from '@/src/design/keptStyle';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { AmountField } from '../AmountField';
import { AmountPaper } from '../flowKit';
import { PencilField } from '../PencilField';
import type { Statement } from './useStatement';

interface StatementPaperProps {
  statement: Statement;
  currency: string;
  disabled: boolean;
}

/** What the bank says, what is ticked off, and why the two differ. */
export function StatementPaper({ statement, currency, disabled }: StatementPaperProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('reconciliation');
  const { difference, cleared, balanceText } = statement;
  const sign = difference ? (difference > 0 ? '+' : '−') : '';
  return (
    <AmountPaper
      overline={t(currency === 'VND' ? 'statementBalanceVnd' : 'statementBalance')}
      footer={
        <View style={styles.comparison}>
          <Figure label={t('cleared', { amount: '' })} amount={formatMoney(cleared, language, currency)} />
          {difference === null ? null : (
            <Figure
              label={t('difference', { amount: '' })}
              amount={sign + formatMoney(Math.abs(difference), language, currency)}
              ink={difference === 0 ? colors.success : colors.warning}
            />
          )}
          {difference ? (
            <PencilField
              value={statement.reason}
              onChangeText={statement.setReason}
              editable={!disabled}
              maxLength={1000}
              accessibilityLabel={t('reason')}
              placeholder={t('reasonLabel')}
            />
          ) : null}
        </View>
      }
    >
      <AmountField
        value={balanceText}
        onChangeText={statement.setBalanceText}
        editable={!disabled}
        currency={currency}
        ink={colors.text}
        // An overdrawn account is below zero, and Android's plain number pad has no minus sign.
        keyboardType="numeric"
        accessibilityLabel={t('statementBalance')}
      />
    </AmountPaper>
  );
}

/** `label` is a sentence that ends where its amount would stand. */
function Figure({ label, amount, ink }: { label: string; amount: string; ink?: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.figure}>
      <TandryText style={styles.label}>{label.replace(/[:\s]+$/, '')}</TandryText>
      <TandryText style={[styles.amount, inkOf(ink)]}>{amount}</TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    comparison: { alignSelf: 'stretch', gap: 8 },
    figure: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
    label: { ...figmaType.bodySmall, flex: 1, color: colors.muted },
    amount: { ...figmaType.amountRow, color: colors.text, fontVariant: ['tabular-nums'] },
  });
