import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider } from '@/src/design/ReceiptSheet';
import { routes } from '@/src/design/routes';
import { SwipeableRow } from '@/src/design/SwipeableRow';
import { TandryText } from '@/src/design/TandryText';
import { TransactionRow } from '@/src/design/TransactionRow';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import { formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import { useTranslation } from '@/src/i18n/translator';
import type { Subscription } from '@/src/ledger/records';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useMgmtCopy } from '../managementCopy';
import { titleIcon, toneAt } from '../paymentTile';
import { formatSubscriptionCycle } from './formatSubscriptionCycle';

export const subscriptionColors = ['pocketCoral', 'pocketMint', 'pocketLilac', 'pocketBlue'] as const;

interface SubscriptionRowProps {
  subscription: Subscription;
  /** Position in the list. */
  index: number;
  onArchive: (subscription: Subscription) => void;
}

export function SubscriptionRow({ subscription, index, onArchive }: SubscriptionRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('subscriptions');
  const managementTexts = useMgmtCopy();
  const router = useRouter();
  const { accounts } = useAccounts();
  const { id, title, amount, active, walletId, nextDueAt } = subscription;
  const walletName = accounts.find((account) => account.id === walletId)?.name;
  return (
    <View style={[styles.row, !active && styles.paused]}>
      {index > 0 ? <ReceiptDivider /> : null}
      <SwipeableRow actionLabel={t('confirmArchive')} onAction={() => onArchive(subscription)}>
        <TransactionRow
          tile={<AppIcon name={titleIcon(title)} size={18} color={colors.text} />}
          tileColor={colors[toneAt(subscriptionColors, active ? index : index + 3)]}
          title={title}
          meta={
            active
              ? [formatSubscriptionCycle(subscription, language), walletName].filter(Boolean).join(' · ')
              : managementTexts.stoppedSince(formatDayAndMonth(getDayAt(nextDueAt)) || '—')
          }
          amount={formatMoney(amount, language, 'VND')}
          onPress={() => router.navigate(routes.subscription(id))}
        >
          {active ? null : <TandryText style={styles.pausedLabel}>{managementTexts.pausedShort}</TandryText>}
        </TransactionRow>
      </SwipeableRow>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { gap: 6, paddingBottom: 6 },
    paused: { opacity: 0.6 },
    pausedLabel: { ...figmaType.micro, color: colors.warning },
  });
