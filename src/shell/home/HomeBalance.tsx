import { useIsFocused, useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useProfile } from '@/src/sync/ProfileProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { HomeHero, HomeHeroSkeleton, type HomeHeroStub } from './HomeHero';
import { moneyText, spentOn } from './homeCalculations';
import { type HomeSummary, summarizeHome } from './homeSummary';
import { useHomeSummary } from './homeSummaryStore';

const masked = '••••••';

interface HomeBalanceProps {
  month: string;
  today: string;
  timeZone: string;
}

/** All the money, and what today took of it. */
export function HomeBalance({ month, today, timeZone }: HomeBalanceProps) {
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const { profile } = useProfile();
  const { accounts } = useAccounts();
  const { transactions } = useTransactions();

  const summary = useMemo(
    () => summarizeHome({ profile, accounts, transactions }, month, timeZone),
    [profile, accounts, transactions, month, timeZone],
  );
  const { hidden, toggle } = useHidden(summary.hidden);

  // In the person's own currency, or else in the first one in which they have spent anything today.
  const ownCurrency = profile?.currencyCode ?? 'VND';
  const spent = useMemo(() => {
    const told = summary.balances
      .map(({ currency }) => ({
        currency,
        ...spentOn(today, { accounts, transactions, currency, timeZone }),
      }))
      .filter(({ count }) => count > 0);
    return told.find(({ currency }) => currency === ownCurrency) ?? told[0];
  }, [summary, ownCurrency, today, accounts, transactions, timeZone]);

  const stub = (): HomeHeroStub => {
    if (hidden) return { kind: 'hidden', title: t('homeStubTodayHidden') };
    if (!spent) {
      return { kind: 'empty', title: t('homeStubTodayHidden'), hint: t('homeStubEmpty') };
    }
    const amount = moneyText(spent.amount, language, spent.currency, '−');
    return { kind: 'default', title: t('homeStubToday', { count: spent.count }), amount };
  };
  return <Balance summary={{ ...summary, hidden }} stub={stub()} onToggle={toggle} />;
}

/** Whether balances are hidden: what the person chose here last, until the profile says something new. */
function useHidden(stored: boolean) {
  const { updatePreferences } = useProfile();
  const [choice, setChoice] = useState({ hidden: stored, stored });
  const [saving, setSaving] = useState(0);
  // Behind another page, this one keeps the profile of before.
  const inFront = useIsFocused();
  // While a choice is on its way, the profile may still be repeating the one before it.
  if (inFront && choice.stored !== stored) setChoice({ hidden: saving > 0 ? choice.hidden : stored, stored });

  const { hidden } = choice;
  const toggle = () => {
    setChoice({ hidden: !hidden, stored });
    setSaving((count) => count + 1);
    updatePreferences({ hide_balance: !hidden })
      // The profile has the latest choice by now, also if this page is behind another one and yet to hear of it.
      .then(() => setChoice((latest) => (latest.hidden === hidden ? latest : { ...latest, stored: !hidden })))
      // The choice holds here, even if it cannot be stored for next time.
      .catch(() => {})
      .then(() => setSaving((count) => count - 1));
  };
  return { hidden, toggle };
}

/** Until the records are there: what the device remembers of the balance, or its place. */
export function HomeBalanceWaiting() {
  const { t } = useTranslation('overview');
  const summary = useHomeSummary();
  return summary ? <Balance summary={summary} stub={null} /> : <HomeHeroSkeleton label={t('balance')} />;
}

interface BalanceProps {
  summary: HomeSummary;
  stub: HomeHeroStub | null;
  onToggle?: () => void;
}

function Balance({ summary, stub, onToggle }: BalanceProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const router = useRouter();
  const { balances, hidden, wallets } = summary;
  return (
    <>
      <HomeHero
        label={t('balance')}
        balance={
          balances
            .map((total) => (hidden ? masked : moneyText(total.balance, language, total.currency)))
            .join('\n') || '—'
        }
        lines={Math.max(1, balances.length)}
        hidden={hidden}
        onToggle={onToggle}
        toggleLabel={t(hidden ? 'showBalance' : 'hideBalance')}
        wallets={wallets === 1 ? undefined : t('homeWallets', { count: wallets })}
        onWallets={() => router.navigate(routes.accounts)}
        stub={stub}
      />
      {balances.length === 0 ? (
        <TandryText accessibilityRole="alert" style={styles.warning}>
          {t('summaryError')}
        </TandryText>
      ) : null}
    </>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    warning: { ...figmaType.bodySmall, marginVertical: 8, color: colors.expense },
  });
