import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { type ListRenderItem, StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { IconButton } from '@/src/design/IconButton';
import { ManagementEmpty } from '@/src/design/managementComponents';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryList } from '@/src/design/TandryList';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType } from '@/src/design/tokens';
import { useNow } from '@/src/design/useNow';
import { formatMoney } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import type { Bill } from '@/src/ledger/records';
import { requireOwner } from '@/src/session/requireOwner';
import { useBills } from '@/src/sync/BillsProvider';
import { LoadFailureNotice } from '@/src/sync/LoadFailureNotice';
import { usePullRefresh } from '@/src/sync/SyncProvider';
import { useSwipeToArchive } from '../confirmArchive';
import { useMgmtCopy } from '../managementCopy';
import { PaidBillCard, UnpaidBillCard } from './BillCard';
import { type BillSummary, summarizeBills } from './summarizeBills';

/** Lists all bills. */
export const BillsScreen = requireOwner(function BillsScreen() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('bills');
  const managementTexts = useMgmtCopy();
  const router = useRouter();
  const pullRefresh = usePullRefresh();
  const billsProvider = useBills();
  const { bills, loading, loaded, error, refresh } = billsProvider;
  const now = useNow(bills);
  const archive = useSwipeToArchive(billsProvider, t);
  const billSummary = useMemo(() => summarizeBills(bills), [bills]);
  const { unpaid, paid } = billSummary;
  const listedBills = useMemo(() => [...unpaid, ...paid], [unpaid, paid]);

  const openNewBillForm = () => router.push(routes.newBill);
  const renderBill: ListRenderItem<Bill> = ({ item: bill, index }) => {
    const paidBillIndex = index - unpaid.length;
    return (
      <View style={styles.listItem}>
        {index === 0 && paidBillIndex < 0 ? <Overline>{managementTexts.upcoming}</Overline> : null}
        {paidBillIndex === 0 ? <Overline>{managementTexts.paidSection}</Overline> : null}
        {paidBillIndex < 0 ? (
          <UnpaidBillCard bill={bill} index={index} now={now.getTime()} onArchive={archive} />
        ) : (
          <PaidBillCard bill={bill} index={paidBillIndex} />
        )}
      </View>
    );
  };

  return (
    <TandryList
      data={listedBills}
      keyExtractor={({ id }) => id}
      renderItem={renderBill}
      onRefresh={pullRefresh}
      ListHeaderComponent={
        <>
          <TopAppBar
            title={managementTexts.billsTitle}
            action={
              <IconButton
                icon="plus"
                label={managementTexts.addBill}
                variant="surface"
                onPress={openNewBillForm}
              />
            }
          />
          <LoadFailureNotice error={error} hasData={listedBills.length > 0} onRetry={() => void refresh()} />
          {listedBills.length > 0 ? <BillTotals {...billSummary} monthNumber={now.getMonth() + 1} /> : null}
        </>
      }
      ListEmptyComponent={
        loading ? (
          <LoadingSkeleton />
        ) : loaded ? (
          <ManagementEmpty
            art="monthCloseScene"
            title={t('emptyTitle')}
            body={t('emptyDescription')}
            action={
              <FigmaButton
                variant="outline"
                size="medium"
                label={t('emptyAction')}
                onPress={openNewBillForm}
              />
            }
          />
        ) : null
      }
    />
  );
});

function BillTotals({ unpaidTotal, paidTotal, monthNumber }: BillSummary & { monthNumber: number }) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const managementTexts = useMgmtCopy();
  return (
    <View style={styles.totals}>
      <View style={styles.left}>
        <TandryText style={styles.label}>{managementTexts.remaining(monthNumber)}</TandryText>
        <TandryText style={styles.total}>{formatMoney(unpaidTotal, language, 'VND')}</TandryText>
      </View>
      <View style={styles.right}>
        <TandryText style={styles.label}>{managementTexts.paid}</TandryText>
        <TandryText style={styles.paidTotal}>{formatMoney(paidTotal, language, 'VND')}</TandryText>
      </View>
    </View>
  );
}

function LoadingSkeleton() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('bills');
  return (
    <View accessible accessibilityLabel={t('loading')} style={styles.skeletons}>
      <Skeleton width="100%" height={44} radius={12} />
      <Skeleton width="100%" height={120} radius={18} />
      <Skeleton width="100%" height={120} radius={18} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    listItem: { gap: 10, paddingBottom: 14 },
    totals: { flexDirection: 'row', justifyContent: 'space-between', gap: 16, marginBottom: 20 },
    left: { flexShrink: 1 },
    right: { flexShrink: 1, alignItems: 'flex-end' },
    label: { ...figmaType.bodySmall, color: colors.muted },
    total: { ...figmaType.titleSection, color: colors.text, fontVariant: ['tabular-nums'] },
    paidTotal: { ...figmaType.titleSection, color: colors.income, fontVariant: ['tabular-nums'] },
    skeletons: { gap: 14 },
  });
