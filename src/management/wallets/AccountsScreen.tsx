import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { ConnectionNotice } from '@/src/design/ConnectionNotice';
import { DashedAddCard } from '@/src/design/DashedAddCard';
import { FigmaButton } from '@/src/design/FigmaButton';
import { IconButton } from '@/src/design/IconButton';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType } from '@/src/design/tokens';
import { formatMoney, localCalendarDay } from '@/src/i18n/format';
import { activeWallets } from '@/src/ledger/activeWallets';
import { requireOwner } from '@/src/session/requireOwner';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { useProfile } from '@/src/sync/ProfileProvider';
import { usePullRefresh } from '@/src/sync/SyncProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { UnreadableRecordsNotice } from '@/src/sync/UnreadableRecordsNotice';
import { useBalances } from '@/src/sync/useBalances';
import { getCardWidthRatio, WalletCard } from './WalletCard';
import { WalletTotalPouch } from './WalletTotalPouch';
import { countMonthTransactions } from './walletHistory';
import { findWalletKind } from './walletKinds';

const walletCardColors = ['pocketCoral', 'pocketMint', 'pocketBlue', 'pocketLilac'] as const;
const hiddenAmountText = '••••••';
const screenTitle = 'Ví của bạn';

const timeFormat = new Intl.DateTimeFormat('vi-VN', { hour: '2-digit', minute: '2-digit', hour12: false });

/** Lists all wallets. */
export const AccountsScreen = requireOwner(function AccountsScreen() {
  const { error: loadError } = useGuestFinance();
  if (!loadError) return <WalletList />;
  return (
    <TandryScreen>
      <TopAppBar title={screenTitle} />
      <UnreadableRecordsNotice />
    </TandryScreen>
  );
});

function WalletList() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const router = useRouter();
  const pullRefresh = usePullRefresh();
  const accountsProvider = useAccounts();
  const transactionsProvider = useTransactions();
  const accounts = activeWallets(accountsProvider.accounts);
  const { transactions } = transactionsProvider;
  const { profile } = useProfile();
  const balances = useBalances();

  const now = new Date();
  const currentMonth = localCalendarDay(now).slice(0, 7);
  const transactionCounts = useMemo(
    () => countMonthTransactions(transactions, currentMonth),
    [transactions, currentMonth],
  );

  const formatAmount = (amount: number, currency: string) =>
    profile?.hideBalance ? hiddenAmountText : formatMoney(amount, language, currency);
  const formattedTotals = balances?.totals.map(({ balance, currency }) => formatAmount(balance, currency));
  if (formattedTotals?.length === 0) formattedTotals.push(formatAmount(0, profile?.currencyCode ?? 'VND'));
  const formatBalance = (id: string, currency: string) => {
    const balance = balances?.walletBalances[id];
    if (profile?.hideBalance) return hiddenAmountText;
    return balance === undefined ? '—' : formatAmount(balance, currency);
  };

  const openNewWalletForm = () => router.push(routes.newAccount);
  return (
    <TandryScreen onRefresh={pullRefresh}>
      <TopAppBar
        title={screenTitle}
        action={
          <IconButton icon="plus" label="Thêm tài khoản" variant="surface" onPress={openNewWalletForm} />
        }
      />
      {accountsProvider.error || transactionsProvider.error ? (
        <ConnectionNotice
          hasData={transactionsProvider.loaded && accounts.length > 0}
          onRetry={() => [accountsProvider, transactionsProvider].forEach(({ refresh }) => void refresh())}
        />
      ) : null}
      <WalletTotalPouch
        label={`Tổng trong ${accountsProvider.loaded ? `${accounts.length} ví` : 'ví'}`}
        total={formattedTotals?.join('\n') ?? '—'}
        lines={formattedTotals?.length}
        footer={`Cập nhật lúc ${timeFormat.format(now)} hôm nay`}
      />
      <View style={styles.grid}>
        {accounts.map(({ id, name, kind, currencyCode }, index) => {
          const { label, icon } = findWalletKind(kind) ?? { label: 'Khác', icon: 'wallet-outline' };
          return (
            <WalletCard
              key={id}
              name={name}
              kindLabel={label}
              amount={formatBalance(id, currencyCode)}
              meta={`${transactionsProvider.loaded ? (transactionCounts.get(id) ?? 0) : '—'} giao dịch tháng này`}
              tone={colors[walletCardColors[index % walletCardColors.length]!]}
              icon={icon}
              onPress={() => router.navigate(routes.account(id))}
            />
          );
        })}
        <DashedAddCard
          layout="card"
          cardWidth={`${getCardWidthRatio() * 100}%`}
          label="Thêm ví"
          onPress={openNewWalletForm}
        />
      </View>
      <View style={styles.hint}>
        <AppIcon name="star-four-points-outline" size={16} color={colors.muted} />
        <TandryText style={styles.hintText}>Giữ số dư khớp thực tế bằng Đối soát mỗi tháng.</TandryText>
      </View>
      <View style={styles.buttons}>
        <FigmaButton
          label="Đối soát số dư"
          variant="outline"
          onPress={() => router.push(routes.reconcile)}
          style={styles.button}
        />
        <FigmaButton
          label="Chuyển tiền ví"
          onPress={() => router.push(routes.newTransfer)}
          style={styles.button}
        />
      </View>
    </TandryScreen>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    grid: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'flex-end',
      justifyContent: 'space-between',
      rowGap: 28,
      marginTop: 20,
    },
    hint: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 24 },
    hintText: { ...figmaType.bodySmall, flex: 1, color: colors.muted },
    buttons: { flexDirection: 'row', gap: 12, marginTop: 16 },
    button: { flex: 1 },
  });
