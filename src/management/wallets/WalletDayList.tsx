import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { categoryTile } from '@/src/design/categoryTile';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { TransactionRow } from '@/src/design/TransactionRow';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import type { Account } from '@/src/ledger/records';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { formatDayTitle, type WalletDay } from './walletHistory';

const amountSigns = { expense: '−', income: '+', transfer: '', refund: '' } as const;

/** Shows the latest transactions of a wallet, grouped by day. */
export function WalletDayList({ days, wallet }: { days: WalletDay[]; wallet: Account }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const router = useRouter();
  const { categories } = useTransactions();
  const formatAmount = (amount: number) => formatMoney(amount, language, wallet.currencyCode);
  return days.map(({ day, netAmount, transactions }) => (
    <ReceiptSheet key={day} style={styles.sheet}>
      <View style={styles.header}>
        <Overline>{formatDayTitle(day)}</Overline>
        <TandryText numberOfLines={1} style={styles.net}>
          {`${netAmount < 0 ? '−' : netAmount > 0 ? '+' : ''}${formatAmount(Math.abs(netAmount))}`}
        </TandryText>
      </View>
      {transactions.map(({ id, title, kind, amount, categoryId }) => {
        const category = categories.find((candidate) => candidate.id === categoryId);
        const tile = categoryTile(category?.icon, category?.name ?? title, kind === 'income', colors);
        return (
          <TransactionRow
            key={id}
            tile={<AppIcon name={tile.name} size={18} color={colors.text} />}
            tileColor={tile.color}
            title={title}
            meta={[category?.name, wallet.name].filter(Boolean).join(' · ')}
            amount={amountSigns[kind] + formatAmount(amount)}
            amountColor={kind === 'expense' || kind === 'income' ? colors[kind] : colors.primary}
            onPress={() => router.navigate(routes.transaction(id))}
          />
        );
      })}
    </ReceiptSheet>
  ));
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    sheet: { padding: 16, paddingBottom: 20 },
    header: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      justifyContent: 'space-between',
      gap: 12,
    },
    net: { ...figmaType.captionStrong, color: colors.text, fontVariant: ['tabular-nums'] },
  });
