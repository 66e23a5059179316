import type { DeviceConditions } from '@/src/platform/appInstaller';
import type { AppUpdateState } from './updateState';

export interface StoreUpdateInfo {
  available: boolean;
  downloaded: boolean;
  /** True if an update was already started. */
  inProgress: boolean;
  immediateAllowed: boolean;
  flexibleAllowed: boolean;
  priority: number;
}

export const MIN_CHECK_INTERVAL_MS = 21_600_000;
export const MIN_BATTERY_PERCENT = 20;
/** Updates with this priority or a higher one cover the app until they are installed. */
export const IMMEDIATE_PRIORITY = 4;
/** For this time after the start of the app, updates can be installed without asking the user. */
export const APPLY_WINDOW_MS = 20_000;
export const APPLY_AFTER_BACKGROUND_MS = 120_000;

export function shouldCheck(
  lastCheckAt: number | null,
  now: number,
  { force = false }: { force?: boolean } = {},
): boolean {
  if (force || lastCheckAt === null || !Number.isFinite(lastCheckAt)) return true;
  const elapsedMs = now - lastCheckAt;
  // The time is negative if the user has set the clock back.
  return elapsedMs < 0 || elapsedMs >= MIN_CHECK_INTERVAL_MS;
}

export function canAutoDownload({
  required,
  conditions,
}: {
  required: boolean;
  conditions: DeviceConditions | null;
}): boolean {
  if (required || !conditions) return required;
  const { unmetered, batteryPercent, charging } = conditions;
  return unmetered && (batteryPercent >= MIN_BATTERY_PERCENT || charging);
}

export const isRequired = ({
  releaseRequired = false,
  minSupported,
  installedCode,
}: {
  releaseRequired?: boolean;
  minSupported: number | null;
  installedCode: number;
}): boolean => releaseRequired || (minSupported !== null && installedCode < minSupported);

export function canApplyNow({
  required,
  windowOpenedAt,
  now,
}: {
  required: boolean;
  windowOpenedAt: number | null;
  now: number;
}): boolean {
  if (required || windowOpenedAt === null) return required;
  const timeSinceOpenedMs = now - windowOpenedAt;
  return timeSinceOpenedMs >= 0 && timeSinceOpenedMs <= APPLY_WINDOW_MS;
}

export const opensApplyWindow = (leftAt: number | null, now: number): boolean =>
  leftAt !== null && now - leftAt >= APPLY_AFTER_BACKGROUND_MS;

export const showBanner = ({ kind }: AppUpdateState, required: boolean): boolean =>
  !required && kind !== 'none' && kind !== 'required';

export const showGate = ({ kind }: AppUpdateState, required: boolean): boolean => required && kind !== 'none';

export function choosePlayMode({
  info,
  installedCode,
  minSupported,
}: {
  info: StoreUpdateInfo;
  installedCode: number;
  minSupported: number | null;
}): 'immediate' | 'flexible' | 'none' {
  if (!info.available) return 'none';
  const isUrgent = isRequired({ minSupported, installedCode }) || info.priority >= IMMEDIATE_PRIORITY;
  if (info.immediateAllowed && isUrgent) return 'immediate';
  return info.flexibleAllowed ? 'flexible' : 'none';
}
