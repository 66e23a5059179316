/** What the server lets the forecast do. */
export interface ForecastSettings {
  enabled: boolean;
  minHistoryDays: number;
  lookbackMonths: number;
  signedIn: boolean;
  /** A purchase may be tried out; never without an account. */
  scenario: boolean;
}

export const defaultForecastSettings: Readonly<ForecastSettings> = {
  enabled: true,
  minHistoryDays: 14,
  lookbackMonths: 3,
  signedIn: false,
  scenario: false,
};

/** Reads the server's reply. One that is wrong in any field gives the defaults, which are those of nobody signed in. */
export function parseForecastSettings(reply: unknown, signedInDefault = false): ForecastSettings {
  const { enabled, scenario, minHistoryDays, lookbackMonths, signedIn = signedInDefault } = Object(reply);
  const flags = [enabled, scenario, signedIn].every((flag) => typeof flag === 'boolean');
  if (!flags || !isCount(minHistoryDays, 90) || !isCount(lookbackMonths, 6)) return defaultForecastSettings;
  return { enabled, minHistoryDays, lookbackMonths, signedIn, scenario: signedIn && scenario };
}

/** Whether a value is a whole number from 1 to `most`. */
export const isCount = (value: unknown, most: number): value is number =>
  Number.isInteger(value) && (value as number) >= 1 && (value as number) <= most;

export type ForecastAccess = 'hidden' | 'signIn' | 'full';

export function forecastAccess({
  enabled,
  signedIn,
}: Pick<ForecastSettings, 'enabled' | 'signedIn'>): ForecastAccess {
  if (!enabled) return 'hidden';
  return signedIn ? 'full' : 'signIn';
}
