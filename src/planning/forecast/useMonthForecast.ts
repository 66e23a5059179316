import { useCallback, useEffect, useMemo, useState } from 'react';
import { activeWallets } from '@/src/ledger/activeWallets';
import { zoneMonth } from '@/src/ledger/months';
import type { Account } from '@/src/ledger/records';
import { billFigures } from '@/src/management/bills/summarizeBills';
import { onForegroundChange } from '@/src/platform/device';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useBills } from '@/src/sync/BillsProvider';
import { useProfile } from '@/src/sync/ProfileProvider';
import { useTimeZone } from '@/src/sync/useTimeZone';
import { useTransactionHistory } from '@/src/sync/useTransactionHistory';
import { type ForecastAccess, type ForecastSettings, forecastAccess } from './forecastSettings';
import {
  applyPurchase,
  forecastMonthEnd,
  type MonthForecast,
  type MonthForecastResult,
} from './monthForecast';
import { useForecastSettings } from './useForecastSettings';

export interface MonthForecastState {
  settings: ForecastSettings;
  access: ForecastAccess;
  /** Null when none can be made. */
  forecast: MonthForecastResult | null;
  /** The forecast after the purchase; null without one. */
  scenario: MonthForecast | null;
  /** What is to be paid by the end of the month, and what is late. */
  unpaidBills: number;
  currency: string;
  /** Those that a forecast can be made in. */
  currencies: string[];
  initialLoading: boolean;
  settingsError: boolean;
  /** Loads anew all that a forecast stands on. */
  retry(): Promise<void>;
  /** The person wants no amounts on the screen. */
  hidden: boolean;
}

interface Wish {
  currency?: string;
  /** An amount to be spent today, for trial. */
  purchase?: number;
}

/** How the month will end, from the records on this device. */
export function useMonthForecast({ currency: wanted, purchase }: Wish = {}): MonthForecastState {
  const { settings, loading: settingsLoading, error: settingsError, refetch } = useForecastSettings();
  const { accounts, refresh: refreshAccounts, ...wallets } = useAccounts();
  const { transactions, refresh: refreshTransactions, ...history } = useTransactionHistory();
  const { bills } = useBills();
  const { profile } = useProfile();
  const timeZone = useTimeZone();

  // Told anew each minute, the time would cost a look through all records each minute.
  const [now, setNow] = useState(() => new Date());
  useEffect(() => onForegroundChange((foreground) => foreground && setNow(new Date())), []);

  const ownCurrency = profile?.currencyCode ?? 'VND';
  const currencies = useMemo(() => forecastCurrencies(accounts, ownCurrency), [accounts, ownCurrency]);
  const currency = currencies.find((code) => code === wanted) ?? currencies[0] ?? 'VND';

  const access = forecastAccess(settings);
  const loading = wallets.loading || history.loading;
  const isComplete = access === 'full' && !loading && !wallets.error && !history.error;
  const { lookbackMonths, minHistoryDays } = settings;
  const forecast = useMemo(() => {
    if (!isComplete) return null;
    const scope = { currency, timeZone, now, lookbackMonths, minHistoryDays };
    return orNull(() => forecastMonthEnd({ accounts, transactions, ...scope }));
  }, [isComplete, accounts, transactions, currency, timeZone, now, lookbackMonths, minHistoryDays]);

  const tried = settings.scenario ? purchase : undefined;
  const scenario = useMemo(() => {
    if (forecast?.status !== 'ready' || tried === undefined) return null;
    return orNull(() => applyPurchase(forecast, tried));
  }, [forecast, tried]);

  const month = forecast?.month;
  const unpaidBills = useMemo(() => {
    // Bills are in dong.
    if (!month || currency !== 'VND') return 0;
    return billFigures(bills.filter(({ dueAt }) => zoneMonth(dueAt, timeZone) <= month)).unpaidTotal;
  }, [month, currency, bills, timeZone]);

  const retry = useCallback(async () => {
    refetch();
    await Promise.all([refreshAccounts(), refreshTransactions()]);
    setNow(new Date());
  }, [refetch, refreshAccounts, refreshTransactions]);

  return {
    settings,
    access,
    forecast,
    scenario,
    unpaidBills,
    currency,
    currencies,
    initialLoading: settingsLoading || (access === 'full' && loading),
    settingsError,
    retry,
    hidden: profile?.hideBalance ?? false,
  };
}

/** The currencies of the wallets in use, the preferred one first if it is among them. */
export function forecastCurrencies(accounts: Account[], preferred: string): string[] {
  const codes = [...new Set(activeWallets(accounts).map(({ currencyCode }) => currencyCode))];
  return codes.includes(preferred) ? [...new Set([preferred, ...codes])] : codes;
}

function orNull<Value>(compute: () => Value): Value | null {
  try {
    return compute();
  } catch {
    return null;
  }
}
