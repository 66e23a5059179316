/*
 * Shows a short hint below amounts in a known currency other than VND, and nothing otherwise.
 */
import { StyleSheet } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { isCurrency } from '@/src/ledger/recordChecks';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

/** Tells the user to enter amounts without decimals. */
export function WholeAmountsHint({ currency }: { currency: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  // An unknown currency code, such as an empty or incomplete one, shows no hint. This check must
  // stay below the hooks, which have to run in every render.
  if (currency === 'VND' || !isCurrency(currency)) return null;
  return <TandryText style={styles.hint}>{t('Chỉ nhập số nguyên, không có phần lẻ')}</TandryText>;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({ hint: { ...figmaType.bodySmall, color: colors.muted } });
