/** The forecast settings from the server. */
export interface ForecastSettings {
  enabled: boolean;
  minHistoryDays: number;
  lookbackMonths: number;
  signedIn: boolean;
  /** True if the user can try out a purchase in the forecast. */
  scenario: boolean;
}

export const defaultForecastSettings: Readonly<ForecastSettings> = {
  enabled: true,
  minHistoryDays: 14,
  lookbackMonths: 3,
  signedIn: false,
  scenario: false,
};

/** Validates the server's reply. Returns the default settings if any field is invalid. */
export function parseForecastSettings(reply: unknown, signedInDefault = false): ForecastSettings {
  const { enabled, scenario, minHistoryDays, lookbackMonths, signedIn = signedInDefault } = Object(reply);
  const areFlagsValid = [enabled, scenario, signedIn].every((flag) => typeof flag === 'boolean');
  if (
    !areFlagsValid ||
    !isPositiveIntegerUpTo(minHistoryDays, 90) ||
    !isPositiveIntegerUpTo(lookbackMonths, 6)
  )
    return defaultForecastSettings;
  return { enabled, minHistoryDays, lookbackMonths, signedIn, scenario: signedIn && scenario };
}

/** Whether the value is an integer from 1 to `max`. */
export const isPositiveIntegerUpTo = (value: unknown, max: number): value is number =>
  Number.isInteger(value) && (value as number) >= 1 && (value as number) <= max;

export type ForecastAccess = 'hidden' | 'signIn' | 'full';

export function forecastAccess({
  enabled,
  signedIn,
}: Pick<ForecastSettings, 'enabled' | 'signedIn'>): ForecastAccess {
  if (!enabled) return 'hidden';
  return signedIn ? 'full' : 'signIn';
}
