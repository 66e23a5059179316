import { useMemo, useState } from 'react';
import { StyleSheet } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { figmaType, paperShape } from '@/src/design/tokens';
import { formatInstant, formatSmallestUnits } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { dayAt } from '@/src/ledger/timeZoneDays';
import { Block, CardLine, SettlementButton, SourceTransactions } from './components';
import { type LedgerFacts, ledgerOpening } from './ledgerFacts';
import type { LedgerSnapshot, LedgerWallet } from './ledgerSnapshot';
import { SettlementReview } from './SettlementReview';
import type { CashflowSchedule } from './schedules';
import { attempt } from './tryOrNull';
import { useLedgerSnapshot } from './useLedgerSnapshot';
import { useSessionOf } from './useOwnerSession';
import { WeeklyStoryCard } from './WeeklyStoryCard';

interface ScenarioUse {
  storyOnly?: false;
  schedules: readonly CashflowSchedule[];
  days: 7 | 30;
  /** Takes a balance into use, with the day it is of, the occurrences that it has paid already, and its wallets. */
  onUse: (balance: number, day: string, settledIds: string[], walletIds: string[]) => void;
}

type LedgerFactsCardProps = {
  owner: string;
  /** Only wallets in this currency can be chosen. */
  currency: string;
  /** Everything that came from `onUse` holds no longer. Always the same function. */
  onInvalidate: () => void;
} & (ScenarioUse | { storyOnly: true });

/** Reads what the server vouches for, and gives the balance of the chosen wallets, or the story of their week. */
export function LedgerFactsCard(props: LedgerFactsCardProps) {
  const { t } = useTranslation('cashflow');
  const session = useSessionOf(props.owner);
  const { snapshot, trouble, loading, recordsLoading, load } = useLedgerSnapshot(session, props.onInvalidate);
  if (!session) return null;
  return (
    <Surface>
      <Block>
        <CardLine kind="title">{t('ledgerTitle')}</CardLine>
        <CardLine kind="note">{t('ledgerNotice')}</CardLine>
        <SettlementButton
          label={t(loading ? 'ledgerLoading' : 'ledgerLoad')}
          onPress={load}
          disabled={loading || recordsLoading}
        />
        {trouble ? <CardLine kind="error">{t(trouble)}</CardLine> : null}
        {snapshot ? (
          <Selection key={`${snapshot.asOf} ${props.currency}`} snapshot={snapshot} {...props} />
        ) : null}
      </Block>
    </Surface>
  );
}

/** The wallets of a snapshot, and what is known of those chosen. */
function Selection({ snapshot, ...props }: LedgerFactsCardProps & { snapshot: LedgerSnapshot }) {
  const { currency, onInvalidate } = props;
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const [selected, setSelected] = useState<string[]>([]);
  const facts = useMemo(
    () => (selected.length > 0 ? attempt(() => ledgerOpening(snapshot, selected, currency, 0)) : null),
    [snapshot, selected, currency],
  );
  const wallets = snapshot.wallets.filter(
    ({ archived, deletedAt, currencyCode }) => !archived && !deletedAt && currencyCode === currency,
  );
  const toggle = (id: string) => {
    onInvalidate();
    setSelected(selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id]);
  };

  return (
    <>
      <CardLine kind="note">{t('ledgerOrigin', { time: formatInstant(snapshot.asOf, language) })}</CardLine>
      {wallets.map((wallet) => (
        <WalletCheck
          key={wallet.id}
          wallet={wallet}
          checked={selected.includes(wallet.id)}
          onPress={() => toggle(wallet.id)}
        />
      ))}
      {selected.length > 0 && !facts ? <CardLine kind="error">{t('ledgerError')}</CardLine> : null}
      {facts && props.storyOnly ? (
        <WeeklyStoryCard key={selected.join()} snapshot={snapshot} accounts={selected} currency={currency} />
      ) : null}
      {facts && !props.storyOnly ? (
        <Balance snapshot={snapshot} selected={selected} facts={facts} {...props} />
      ) : null}
    </>
  );
}

type BalanceProps = Extract<LedgerFactsCardProps, ScenarioUse> & {
  snapshot: LedgerSnapshot;
  selected: string[];
  facts: LedgerFacts;
};

function Balance({ snapshot, selected, facts, ...props }: BalanceProps) {
  const { owner, currency, schedules, days, onInvalidate, onUse } = props;
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const [recordsOpen, setRecordsOpen] = useState(false);
  const { balance, includedTransactionIds } = facts;
  const scope = useMemo(() => JSON.stringify([selected, schedules, days]), [selected, schedules, days]);
  return (
    <>
      <CardLine kind="news">{`${t('ledgerBalance')}: ${formatSmallestUnits(balance, language, currency)}`}</CardLine>
      <SettlementButton
        label={t('ledgerRecords', { count: includedTransactionIds.length })}
        onPress={() => setRecordsOpen(!recordsOpen)}
      />
      {recordsOpen ? <SourceTransactions ids={includedTransactionIds} /> : null}
      <CardLine kind="note">{t('ledgerUseHint')}</CardLine>
      <SettlementReview
        key={scope}
        owner={owner}
        snapshot={snapshot}
        accounts={selected}
        currency={currency}
        schedules={schedules}
        days={days}
        onChange={onInvalidate}
        onUse={(settledIds) => onUse(balance, dayAt(snapshot.asOf, 'UTC'), settledIds, [...selected])}
      />
    </>
  );
}

interface WalletCheckProps {
  wallet: LedgerWallet;
  checked: boolean;
  onPress: () => void;
}

function WalletCheck({ wallet: { name }, checked, onPress }: WalletCheckProps) {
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
