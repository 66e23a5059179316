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
import { dayAt } from '@/src/ledger/timeZoneDays';
import { useMgmtCopy } from '../managementCopy';
import { titleIcon, toneAt } from '../paymentTile';
import { billDue } from './summarizeBills';

const tones = ['pocketCoral', 'pocketBlue', 'pocketMint', 'pocketLilac'] as const;

interface UnpaidBillCardProps {
  bill: Bill;
  /** Its place among the unpaid ones. */
  index: number;
  now: number;
  onArchive: (bill: Bill) => void;
}

export function UnpaidBillCard({ bill, index, now, onArchive }: UnpaidBillCardProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('bills');
  const copy = useMgmtCopy();
  const router = useRouter();
  const date = formatDayAndMonth(dayAt(bill.dueAt));
  const { days, late, soon } = billDue(bill, now);
  const open = () => router.navigate(routes.bill(bill.id));
  return (
    <ReceiptSheet style={styles.card}>
      <SwipeableRow actionLabel={t('confirmArchive')} onAction={() => onArchive(bill)}>
        <TransactionRow
          large
          tile={<AppIcon name={titleIcon(bill.title)} size={20} color={colors.text} />}
          tileColor={colors[toneAt(tones, index)]}
          title={bill.title}
          meta={late ? copy.late(date) : copy.due(date, days)}
          metaColor={soon ? colors.warning : undefined}
          amount={formatMoney(bill.amount, language, 'VND')}
          onPress={open}
        />
      </SwipeableRow>
      <ReceiptDivider />
      <View style={styles.foot}>
        <TandryText style={styles.hint}>{copy.billHint}</TandryText>
        <FigmaButton variant="outline" size="medium" label={copy.paid} onPress={open} />
      </View>
    </ReceiptSheet>
  );
}

/** `index`: its place among the paid ones. */
export function PaidBillCard({ bill, index }: { bill: Bill; index: number }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const copy = useMgmtCopy();
  const router = useRouter();
  return (
    <View style={styles.settled}>
      <ReceiptSheet style={styles.card}>
        <TransactionRow
          large
          tile={<AppIcon name={titleIcon(bill.title)} size={20} color={colors.text} />}
          tileColor={colors[toneAt(tones, index + 2)]}
          title={bill.title}
          meta={copy.wasDue(formatDayAndMonth(dayAt(bill.dueAt)))}
          amount={formatMoney(bill.amount, language, 'VND')}
          // Whoever marked it by mistake takes that back there.
          onPress={() => router.navigate(routes.bill(bill.id))}
        >
          <Chip tone="success" size="small" label={copy.paid} style={styles.chip} />
        </TransactionRow>
      </ReceiptSheet>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { paddingTop: 10, paddingBottom: 18, paddingHorizontal: 14 },
    foot: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
    hint: { ...figmaType.micro, flexShrink: 1, color: colors.muted },
    settled: { opacity: 0.6 },
    chip: { alignSelf: 'flex-end' },
  });
