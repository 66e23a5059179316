import { useMemo, useState } from 'react';
import { StyleSheet } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { figmaType, paperShape } from '@/src/design/tokens';
import { formatAmountInSmallestUnits, formatInstant } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { CardLine, SettlementButton, TransactionButtons, VerticalGroup } from './components';
import { type LedgerFacts, ledgerOpening } from './ledgerFacts';
import type { LedgerSnapshot, LedgerWallet } from './ledgerSnapshot';
import { SettlementReview } from './SettlementReview';
import type { CashflowSchedule } from './schedules';
import { tryOrNull } from './tryOrNull';
import { useLedgerSnapshot } from './useLedgerSnapshot';
import { useOwnerSession } from './useOwnerSession';
import { WeeklyStoryCard } from './WeeklyStoryCard';

interface ScenarioProps {
  storyOnly?: false;
  schedules: readonly CashflowSchedule[];
  days: 7 | 30;
  /** Called when the user wants to calculate with the verified balance. */
  onUse: (balance: number, day: string, settledOccurrenceIds: string[], walletIds: string[]) => void;
}

type LedgerFactsCardProps = {
  owner: string;
  /** Only wallets in this currency can be selected. */
  currency: string;
  /** Called when the verified balance is no longer valid. Wrap this function in `useCallback`. */
  onInvalidate: () => void;
} & (ScenarioProps | { storyOnly: true });

/** Shows the verified balance or the weekly summary of the selected wallets. */
export function LedgerFactsCard(props: LedgerFactsCardProps) {
  const { t } = useTranslation('cashflow');
  const session = useOwnerSession(props.owner);
  const { snapshot, errorKey, loading, recordsLoading, load } = useLedgerSnapshot(
    session,
    props.onInvalidate,
  );
  if (!session) return null;
  return (
    <Surface>
      <VerticalGroup>
        <CardLine kind="title">{t('ledgerTitle')}</CardLine>
        <CardLine kind="note">{t('ledgerNotice')}</CardLine>
        <SettlementButton
          label={t(loading ? 'ledgerLoading' : 'ledgerLoad')}
          onPress={load}
          disabled={loading || recordsLoading}
        />
        {errorKey ? <CardLine kind="error">{t(errorKey)}</CardLine> : null}
        {snapshot ? (
          <WalletSelection key={`${snapshot.asOf} ${props.currency}`} snapshot={snapshot} {...props} />
        ) : null}
      </VerticalGroup>
    </Surface>
  );
}

/** Lets the user select wallets, and shows their balance or weekly summary. */
function WalletSelection({ snapshot, ...props }: LedgerFactsCardProps & { snapshot: LedgerSnapshot }) {
  const { currency, onInvalidate } = props;
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const [selectedWalletIds, setSelectedWalletIds] = useState<string[]>([]);
  const ledgerFacts = useMemo(
    () =>
      selectedWalletIds.length > 0
        ? tryOrNull(() => ledgerOpening(snapshot, selectedWalletIds, currency, 0))
        : null,
    [snapshot, selectedWalletIds, currency],
  );
  const wallets = snapshot.wallets.filter(
    ({ archived, deletedAt, currencyCode }) => !archived && !deletedAt && currencyCode === currency,
  );
  const toggleWallet = (id: string) => {
    onInvalidate();
    setSelectedWalletIds(
      selectedWalletIds.includes(id)
        ? selectedWalletIds.filter((selectedId) => selectedId !== id)
        : [...selectedWalletIds, id],
    );
  };

  return (
    <>
      <CardLine kind="note">{t('ledgerOrigin', { time: formatInstant(snapshot.asOf, language) })}</CardLine>
      {wallets.map((wallet) => (
        <WalletCheckbox
          key={wallet.id}
          wallet={wallet}
          checked={selectedWalletIds.includes(wallet.id)}
          onPress={() => toggleWallet(wallet.id)}
        />
      ))}
      {selectedWalletIds.length > 0 && !ledgerFacts ? (
        <CardLine kind="error">{t('ledgerError')}</CardLine>
      ) : null}
      {ledgerFacts && props.storyOnly ? (
        <WeeklyStoryCard
          key={selectedWalletIds.join()}
          snapshot={snapshot}
          accounts={selectedWalletIds}
          currency={currency}
        />
      ) : null}
      {ledgerFacts && !props.storyOnly ? (
        <SelectedBalance
          snapshot={snapshot}
          selectedWalletIds={selectedWalletIds}
          ledgerFacts={ledgerFacts}
          {...props}
        />
      ) : null}
    </>
  );
}

type SelectedBalanceProps = Extract<LedgerFactsCardProps, ScenarioProps> & {
  snapshot: LedgerSnapshot;
  selectedWalletIds: string[];
  ledgerFacts: LedgerFacts;
};

function SelectedBalance({ snapshot, selectedWalletIds, ledgerFacts, ...props }: SelectedBalanceProps) {
  const { owner, currency, schedules, days, onInvalidate, onUse } = props;
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const [showRecords, setShowRecords] = useState(false);
  const { balance, includedTransactionIds } = ledgerFacts;
  const settlementReviewKey = useMemo(
    () => JSON.stringify([selectedWalletIds, schedules, days]),
    [selectedWalletIds, schedules, days],
  );
  return (
    <>
      <CardLine kind="status">{`${t('ledgerBalance')}: ${formatAmountInSmallestUnits(balance, language, currency)}`}</CardLine>
      <SettlementButton
        label={t('ledgerRecords', { count: includedTransactionIds.length })}
        onPress={() => setShowRecords(!showRecords)}
      />
      {showRecords ? <TransactionButtons transactionIds={includedTransactionIds} /> : null}
      <CardLine kind="note">{t('ledgerUseHint')}</CardLine>
      <SettlementReview
        key={settlementReviewKey}
        owner={owner}
        snapshot={snapshot}
        accounts={selectedWalletIds}
        currency={currency}
        schedules={schedules}
        days={days}
        onChange={onInvalidate}
        onUse={(settledOccurrenceIds) =>
          onUse(balance, getDayAt(snapshot.asOf, 'UTC'), settledOccurrenceIds, [...selectedWalletIds])
        }
      />
    </>
  );
}

interface WalletCheckboxProps {
  wallet: LedgerWallet;
  checked: boolean;
  onPress: () => void;
}

function WalletCheckbox({ wallet: { name }, checked, onPress }: WalletCheckboxProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      accessibilityRole="checkbox"
      accessibilityState={{ checked }}
      accessibilityLabel={name}
      onPress={onPress}
      style={[styles.wallet, checked && styles.checked]}
    >
      <TandryText style={styles.name}>{`${checked ? '☑' : '☐'} ${name}`}</TandryText>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    wallet: {
      justifyContent: 'center',
      paddingVertical: 8,
      paddingHorizontal: 16,
      borderWidth: 1,
      borderColor: colors.border,
      borderRadius: paperShape.button,
    },
    checked: { borderColor: colors.primary },
    name: { ...figmaType.bodyStrong, color: colors.text },
  });
