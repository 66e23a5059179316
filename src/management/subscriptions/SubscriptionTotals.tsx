import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FieldOverline } from '@/src/design/managementComponents';
import { backgroundStyle } from '@/src/design/memoizeStyle';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatMoney, localeFor } from '@/src/i18n/format';
import { useMgmtCopy } from '../managementCopy';
import { subscriptionTones } from './SubscriptionRow';
import type { SubscriptionFigures } from './summarizeSubscriptions';

type MonthlyCostsProps = Pick<SubscriptionFigures, 'monthlyTotal' | 'shares'>;

/** What all running costs together take of a month, and who takes most of it. */
export function MonthlyCosts({ monthlyTotal, shares }: MonthlyCostsProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const copy = useMgmtCopy();
  const millions = (monthlyTotal * 12) / 1_000_000;
  return (
    <ReceiptSheet style={styles.sheet}>
      <View style={styles.figures}>
        <View style={styles.month}>
          <FieldOverline>{copy.perMonth}</FieldOverline>
          <TandryText style={styles.total}>{formatMoney(monthlyTotal, language, 'VND')}</TandryText>
        </View>
        <TandryText style={styles.year}>
          {copy.perYear(millions.toLocaleString(localeFor(language), { maximumFractionDigits: 1 }))}
        </TandryText>
      </View>
      {shares.length > 0 ? (
        <View aria-hidden style={styles.shares}>
          {shares.map((share, index) => {
            const tone = subscriptionTones[index]!;
            return (
              <View key={tone} style={[styles.share, { flexGrow: share }, backgroundStyle(colors[tone])]} />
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
    figures: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'flex-end',
      justifyContent: 'space-between',
      columnGap: 12,
    },
    month: { flexShrink: 1, gap: 2 },
    total: { ...figmaType.titleSection, color: colors.text, fontVariant: ['tabular-nums'] },
    year: { ...figmaType.bodySmall, flexShrink: 1, color: colors.muted, lineHeight: 26, textAlign: 'right' },
    shares: { flexDirection: 'row', gap: 3 },
    share: { flexBasis: 0, height: 8, borderRadius: 4 },
  });
