import { useCallback, useEffect, useMemo, useState } from 'react';
import { activeWallets } from '@/src/ledger/activeWallets';
import { getMonthInTimeZone } from '@/src/ledger/months';
import type { Account } from '@/src/ledger/records';
import { summarizeBills } from '@/src/management/bills/summarizeBills';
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
  /** Null while data is loading, or if there can't be a forecast. */
  forecast: MonthForecastResult | null;
  /** The forecast with the planned purchase. Null without a purchase. */
  scenario: MonthForecast | null;
  /** The total of all unpaid bills that are due by the end of this month. */
  unpaidBillsTotal: number;
  currency: string;
  /** The currencies of the active wallets. */
  currencies: string[];
  initialLoading: boolean;
  settingsError: boolean;
  /** Reloads the settings and all records. */
  retry(): Promise<void>;
  /** True if the user has chosen to hide amounts. */
  hidden: boolean;
}

interface ForecastOptions {
  currency?: string;
  /** The amount of a planned purchase. */
  purchase?: number;
}

/** Forecasts the balance at the end of the month from the records on the device. */
export function useMonthForecast({
  currency: requestedCurrency,
  purchase,
}: ForecastOptions = {}): MonthForecastState {
  const { settings, loading: settingsLoading, error: settingsError, refetch } = useForecastSettings();
  const { accounts, refresh: refreshAccounts, ...wallets } = useAccounts();
  const { transactions, refresh: refreshTransactions, ...history } = useTransactionHistory();
  const { bills } = useBills();
  const { profile } = useProfile();
  const timeZone = useTimeZone();

  // This time isn't updated every minute, because calculating a forecast is slow.
  const [now, setNow] = useState(() => new Date());
  useEffect(() => onForegroundChange((foreground) => foreground && setNow(new Date())), []);

  const preferredCurrency = profile?.currencyCode ?? 'VND';
  const currencies = useMemo(
    () => forecastCurrencies(accounts, preferredCurrency),
    [accounts, preferredCurrency],
  );
  const currency = currencies.find((code) => code === requestedCurrency) ?? currencies[0] ?? 'VND';

  const access = forecastAccess(settings);
  const loading = wallets.loading || history.loading;
  const isDataComplete = access === 'full' && !loading && !wallets.error && !history.error;
  const { lookbackMonths, minHistoryDays } = settings;
  const forecast = useMemo(() => {
    if (!isDataComplete) return null;
    const calculationOptions = { currency, timeZone, now, lookbackMonths, minHistoryDays };
    return tryOrNull(() => forecastMonthEnd({ accounts, transactions, ...calculationOptions }));
  }, [isDataComplete, accounts, transactions, currency, timeZone, now, lookbackMonths, minHistoryDays]);

  const allowedPurchase = settings.scenario ? purchase : undefined;
  const scenario = useMemo(() => {
    if (forecast?.status !== 'ready' || allowedPurchase === undefined) return null;
    return tryOrNull(() => applyPurchase(forecast, allowedPurchase));
  }, [forecast, allowedPurchase]);

  const month = forecast?.month;
  const unpaidBillsTotal = useMemo(() => {
    // All bills are in VND.
    if (!month || currency !== 'VND') return 0;
    return summarizeBills(bills.filter(({ dueAt }) => getMonthInTimeZone(dueAt, timeZone) <= month))
      .unpaidTotal;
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
    unpaidBillsTotal,
    currency,
    currencies,
    initialLoading: settingsLoading || (access === 'full' && loading),
    settingsError,
    retry,
    hidden: profile?.hideBalance ?? false,
  };
}

/** Returns the currencies of the active wallets. The preferred currency comes first. */
export function forecastCurrencies(accounts: Account[], preferred: string): string[] {
  const currencyCodes = [...new Set(activeWallets(accounts).map(({ currencyCode }) => currencyCode))];
  return currencyCodes.includes(preferred) ? [...new Set([preferred, ...currencyCodes])] : currencyCodes;
}

function tryOrNull<Value>(compute: () => Value): Value | null {
  try {
    return compute();
  } catch {
    return null;
  }
}
