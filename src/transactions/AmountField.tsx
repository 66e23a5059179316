import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { useFittingSize } from '@/src/design/fittingSize';
import { inkOf } from '@/src/design/keptStyle';
import { formatMoneyInput } from '@/src/design/moneyInput';
import type { MobileColors } from '@/src/design/palettes';
import { snugField } from '@/src/design/snugField';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput, type TandryTextInputProps } from '@/src/design/TandryTextInput';
import { WholeAmountsHint } from '@/src/design/WholeAmountsHint';
import { heroAmount } from './flowKit';

interface AmountFieldProps extends Omit<TandryTextInputProps, 'style'> {
  /** Bare digits. */
  value: string;
  currency: string;
  /** The colour of an amount; an empty field is pale. */
  ink: string;
  /** Stands before the amount. */
  sign?: '+';
}

/** The one large amount that a form is about, on its `AmountPaper`. */
export function AmountField({ currency, ink, sign, ...field }: AmountFieldProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const mark = currency === 'VND' ? '₫' : currency;
  const amount = formatMoneyInput(field.value);
  const size = { fontSize: useHeroSize(`${sign ?? ''} ${amount} ${mark}`) };
  return (
    <>
      <View style={styles.row}>
        {sign ? <TandryText style={[heroAmount, size, inkOf(ink)]}>{sign}</TandryText> : null}
        <TandryTextInput
          money
          borderless
          keyboardType="number-pad"
          placeholder="0"
          {...field}
          style={[heroAmount, styles.field, snugField(amount), size, inkOf(field.value ? ink : colors.muted)]}
        />
        <TandryText style={[heroAmount, size, inkOf(ink)]}>{mark}</TandryText>
      </View>
      <WholeAmountsHint currency={currency} />
    </>
  );
}

/** The largest size at which an amount fits on its paper. */
export const useHeroSize = (text: string): number => useFittingSize(text, heroAmount.fontSize, 56);

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 8,
      maxWidth: '100%',
      borderBottomWidth: 2,
      borderColor: colors.border,
    },
    field: { flexShrink: 1, minWidth: 28, textAlign: 'right' },
  });
