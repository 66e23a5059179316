import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FieldOverline } from '@/src/design/managementComponents';
import { getBackgroundStyle } from '@/src/design/memoizeStyle';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatMoney, localeFor } from '@/src/i18n/format';
import { useMgmtCopy } from '../managementCopy';
import { subscriptionColors } from './SubscriptionRow';
import type { SubscriptionSummary } from './summarizeSubscriptions';

type SubscriptionTotalsProps = Pick<SubscriptionSummary, 'monthlyTotal' | 'monthlyCosts'>;

/** Shows what all active subscriptions cost per month and per year. */
export function SubscriptionTotals({ monthlyTotal, monthlyCosts }: SubscriptionTotalsProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const managementTexts = useMgmtCopy();
  const yearlyTotalInMillions = (monthlyTotal * 12) / 1_000_000;
  return (
    <ReceiptSheet style={styles.sheet}>
      <View style={styles.totals}>
        <View style={styles.month}>
          <FieldOverline>{managementTexts.perMonth}</FieldOverline>
          <TandryText style={styles.total}>{formatMoney(monthlyTotal, language, 'VND')}</TandryText>
        </View>
        <TandryText style={styles.year}>
          {managementTexts.perYear(
            yearlyTotalInMillions.toLocaleString(localeFor(language), { maximumFractionDigits: 1 }),
          )}
        </TandryText>
      </View>
      {monthlyCosts.length > 0 ? (
        <View aria-hidden style={styles.bar}>
          {monthlyCosts.map((monthlyCost, index) => {
            const color = subscriptionColors[index]!;
            return (
              <View
                key={color}
                style={[styles.barSegment, { flexGrow: monthlyCost }, getBackgroundStyle(colors[color])]}
              />
            );
          })}
        </View>
      ) : null}
    </ReceiptSheet>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    sheet: { gap: 14, paddingTop: 16, paddingBottom: 22, paddingHorizontal: 16 },
    totals: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'flex-end',
      justifyContent: 'space-between',
      columnGap: 12,
    },
    month: { flexShrink: 1, gap: 2 },
    total: { ...figmaType.titleSection, color: colors.text, fontVariant: ['tabular-nums'] },
    year: { ...figmaType.bodySmall, flexShrink: 1, color: colors.muted, lineHeight: 26, textAlign: 'right' },
    bar: { flexDirection: 'row', gap: 3 },
    barSegment: { flexBasis: 0, height: 8, borderRadius: 4 },
  });
