import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { routes } from '@/src/design/routes';
import { SwipeableRow } from '@/src/design/SwipeableRow';
import { TandryText } from '@/src/design/TandryText';
import { TransactionRow } from '@/src/design/TransactionRow';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import { formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import { useTranslation } from '@/src/i18n/translator';
import type { Bill } from '@/src/ledger/records';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { useMgmtCopy } from '../managementCopy';
import { titleIcon, toneAt } from '../paymentTile';
import { getDueState } from './summarizeBills';

const billTileColors = ['pocketCoral', 'pocketBlue', 'pocketMint', 'pocketLilac'] as const;

interface UnpaidBillCardProps {
  bill: Bill;
  /** Position among the unpaid bills. It determines the color of the card. */
  index: number;
  now: number;
  onArchive: (bill: Bill) => void;
}

export function UnpaidBillCard({ bill, index, now, onArchive }: UnpaidBillCardProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('bills');
  const managementTexts = useMgmtCopy();
  const router = useRouter();
  const date = formatDayAndMonth(getDayAt(bill.dueAt));
  const { daysUntilDue, late, isDueSoon } = getDueState(bill, now);
  const openBill = () => router.navigate(routes.bill(bill.id));
  return (
    <ReceiptSheet style={styles.card}>
      <SwipeableRow actionLabel={t('confirmArchive')} onAction={() => onArchive(bill)}>
        <TransactionRow
          hasLargeTile
          tile={<AppIcon name={titleIcon(bill.title)} size={20} color={colors.text} />}
          tileColor={colors[toneAt(billTileColors, index)]}
          title={bill.title}
          meta={late ? managementTexts.late(date) : managementTexts.due(date, daysUntilDue)}
          detailsColor={isDueSoon ? colors.warning : undefined}
          amount={formatMoney(bill.amount, language, 'VND')}
          onPress={openBill}
        />
      </SwipeableRow>
      <ReceiptDivider />
      <View style={styles.footer}>
        <TandryText style={styles.hint}>{managementTexts.billHint}</TandryText>
        <FigmaButton variant="outline" size="medium" label={managementTexts.paid} onPress={openBill} />
      </View>
    </ReceiptSheet>
  );
}

/** Shows a paid bill. */
export function PaidBillCard({ bill, index }: { bill: Bill; index: number }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const managementTexts = useMgmtCopy();
  const router = useRouter();
  return (
    <View style={styles.paidCard}>
      <ReceiptSheet style={styles.card}>
        <TransactionRow
          hasLargeTile
          tile={<AppIcon name={titleIcon(bill.title)} size={20} color={colors.text} />}
          tileColor={colors[toneAt(billTileColors, index + 2)]}
          title={bill.title}
          meta={managementTexts.wasDue(formatDayAndMonth(getDayAt(bill.dueAt)))}
          amount={formatMoney(bill.amount, language, 'VND')}
          // Opens the bill.
          onPress={() => router.navigate(routes.bill(bill.id))}
        >
          <Chip tone="success" size="small" label={managementTexts.paid} style={styles.chip} />
        </TransactionRow>
      </ReceiptSheet>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { paddingTop: 10, paddingBottom: 18, paddingHorizontal: 14 },
    footer: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
    hint: { ...figmaType.micro, flexShrink: 1, color: colors.muted },
    paidCard: { opacity: 0.6 },
    chip: { alignSelf: 'flex-end' },
  });
