import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { getBackgroundStyle } from '@/src/design/memoizeStyle';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { CategoryBar } from './monthInsights';

interface NamedBar extends CategoryBar {
  name: string;
  /** The amount as text. */
  amountText: string;
}

const maxBarHeight = 118;

export function CategoryChart({ bars }: { bars: NamedBar[] }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const largestAmount = Math.max(1, ...bars.map(({ amount }) => amount));
  return (
    <ReceiptSheet style={styles.sheet}>
      <Overline>{t('Theo danh mục')}</Overline>
      {/* Screen readers ignore the chart, because the list below it contains the same information. */}
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.chart}>
        {bars.map(({ id, name, amount, percent, color }) => (
          <View key={id} style={styles.column}>
            <TandryText maxFontSizeMultiplier={1.3} style={styles.share}>{`${percent}%`}</TandryText>
            <View
              style={[
                styles.bar,
                getBackgroundStyle(colors[color]),
                { height: Math.max(24, Math.round((amount / largestAmount) * maxBarHeight)) },
              ]}
            />
            <TandryText numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.name}>
              {name}
            </TandryText>
          </View>
        ))}
      </View>
      <ReceiptDivider />
      <View style={styles.legend}>
        {bars.map(({ id, name, percent, amountText, color }) => (
          <View key={id} accessible style={styles.row}>
            <View style={[styles.swatch, getBackgroundStyle(colors[color])]} />
            <TandryText numberOfLines={1} style={styles.rowName}>
              {name}
            </TandryText>
            <TandryText style={styles.rowShare}>{`${percent}%`}</TandryText>
            <TandryText style={styles.rowAmount}>{amountText}</TandryText>
          </View>
        ))}
      </View>
    </ReceiptSheet>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    sheet: { gap: 16, padding: 16, paddingBottom: 24 },
    chart: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'center', gap: 12 },
    column: { flex: 1, maxWidth: 72, alignItems: 'center', gap: 6 },
    share: { ...figmaType.micro, color: colors.text },
    // Without a border, the last bar would be hard to see.
    bar: { alignSelf: 'stretch', borderRadius: 12, borderWidth: 1, borderColor: colors.border },
    name: { ...figmaType.tab, color: colors.muted, textAlign: 'center' },
    legend: { gap: 10 },
    row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
    swatch: { width: 14, height: 14, borderRadius: 5, borderWidth: 1, borderColor: colors.border },
    rowName: { ...figmaType.bodyStrong, flexGrow: 1, flexShrink: 1, flexBasis: '30%', color: colors.text },
    rowShare: { ...figmaType.bodySmall, color: colors.muted },
    rowAmount: {
      ...figmaType.amountRow,
      marginLeft: 'auto',
      color: colors.text,
      fontVariant: ['tabular-nums'],
    },
  });
