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
import { formatAmountOrDash, getExpensesOfDay } from './homeCalculations';
import { type HomeSummary, summarizeHome } from './homeSummary';
import { useHomeSummary } from './homeSummaryStore';

const hiddenAmount = '••••••';

interface HomeBalanceProps {
  month: string;
  today: string;
  timeZone: string;
}

/** Shows the total balance and today's expenses. */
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
  const { hidden, toggleBalance } = useBalanceVisibility(summary.hidden);

  // Shows today's expenses in the main currency, or in another currency if there are none.
  const mainCurrency = profile?.currencyCode ?? 'VND';
  const spentToday = useMemo(() => {
    const expensesByCurrency = summary.balances
      .map(({ currency }) => ({
        currency,
        ...getExpensesOfDay(today, { accounts, transactions, currency, timeZone }),
      }))
      .filter(({ count }) => count > 0);
    return expensesByCurrency.find(({ currency }) => currency === mainCurrency) ?? expensesByCurrency[0];
  }, [summary, mainCurrency, today, accounts, transactions, timeZone]);

  const createTodayReceipt = (): HomeHeroStub => {
    if (hidden) return { kind: 'hidden', title: t('homeStubTodayHidden') };
    if (!spentToday) {
      return { kind: 'empty', title: t('homeStubTodayHidden'), hint: t('homeStubEmpty') };
    }
    const amount = formatAmountOrDash(spentToday.amount, language, spentToday.currency, '−');
    return { kind: 'default', title: t('homeStubToday', { count: spentToday.count }), amount };
  };
  return (
    <BalanceCard summary={{ ...summary, hidden }} stub={createTodayReceipt()} onToggle={toggleBalance} />
  );
}

/** Returns whether the balance is hidden, and a function that shows or hides it. */
function useBalanceVisibility(stored: boolean) {
  const { updatePreferences } = useProfile();
  const [choice, setChoice] = useState({ hidden: stored, stored });
  const [saving, setSaving] = useState(0);
  // While another page is open, `stored` may be outdated, so it is ignored.
  const isFocused = useIsFocused();
  // While the user's choice is being saved, `stored` may still contain the previous choice.
  if (isFocused && choice.stored !== stored)
    setChoice({ hidden: saving > 0 ? choice.hidden : stored, stored });

  const { hidden } = choice;
  const toggleBalance = () => {
    setChoice({ hidden: !hidden, stored });
    setSaving((count) => count + 1);
    updatePreferences({ hide_balance: !hidden })
      // The choice is now saved, even if this page hasn't received the new profile yet.
      .then(() => setChoice((latest) => (latest.hidden === hidden ? latest : { ...latest, stored: !hidden })))
      // If the choice can't be saved, it still applies until the page is closed.
      .catch(() => {})
      .then(() => setSaving((count) => count - 1));
  };
  return { hidden, toggleBalance };
}

/** Shows the last known balance while the data is loading. */
export function HomeBalanceLoading() {
  const { t } = useTranslation('overview');
  const summary = useHomeSummary();
  return summary ? <BalanceCard summary={summary} stub={null} /> : <HomeHeroSkeleton label={t('balance')} />;
}

interface BalanceCardProps {
  summary: HomeSummary;
  stub: HomeHeroStub | null;
  onToggle?: () => void;
}

function BalanceCard({ summary, stub, onToggle }: BalanceCardProps) {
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
            .map((total) =>
              hidden ? hiddenAmount : formatAmountOrDash(total.balance, language, total.currency),
            )
            .join('\n') || '—'
        }
        lines={Math.max(1, balances.length)}
        isBalanceHidden={hidden}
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
