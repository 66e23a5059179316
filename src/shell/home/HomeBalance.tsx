import { useRouter } from 'expo-router';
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
import { HomeHero, type HomeHeroStub } from './HomeHero';
import { balancesOf, moneyText, spentOn, trySummary } from './homeFigures';

const masked = '••••••';

interface HomeBalanceProps {
  month: string;
  today: string;
  timeZone: string;
}

/** All the money, and what today took of it. */
export function HomeBalance({ month, today, timeZone }: HomeBalanceProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const router = useRouter();
  const { profile, updatePreferences } = useProfile();
  const { accounts } = useAccounts();
  const { transactions } = useTransactions();

  const stored = profile?.hideBalance ?? false;
  const [choice, setChoice] = useState({ hidden: stored, stored });
  // What the profile says later counts.
  if (choice.stored !== stored) setChoice({ hidden: stored, stored });
  const { hidden } = choice;
  const toggle = () => {
    setChoice({ hidden: !hidden, stored });
    // The choice holds here, even if it cannot be stored for next time.
    updatePreferences({ hide_balance: !hidden }).catch(() => {});
  };

  const summary = useMemo(
    () => trySummary(accounts, transactions, month, timeZone),
    [accounts, transactions, month, timeZone],
  );
  const balances = balancesOf(summary, profile?.currencyCode ?? 'VND');
  const currency = balances[0]?.currency;
  const spent = useMemo(
    () => spentOn(today, { accounts, transactions, currency, timeZone }),
    [today, accounts, transactions, currency, timeZone],
  );

  const stub = (): HomeHeroStub => {
    if (hidden) return { kind: 'hidden', title: t('homeStubTodayHidden') };
    if (spent.count === 0) {
      return { kind: 'empty', title: t('homeStubTodayHidden'), hint: t('homeStubEmpty') };
    }
    const amount = moneyText(spent.amount, language, currency, '−');
    return { kind: 'default', title: t('homeStubToday', { count: spent.count }), amount };
  };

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
        onToggle={toggle}
        toggleLabel={t(hidden ? 'showBalance' : 'hideBalance')}
        wallets={accounts.length === 1 ? undefined : t('homeWallets', { count: accounts.length })}
        onWallets={() => router.navigate(routes.accounts)}
        stub={stub()}
      />
      {!summary || summary.unscopedTransactionIds.length > 0 ? (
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
