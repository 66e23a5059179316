import { msPerDay } from '@/src/ledger/timeZoneDays';
import { createPrefetch } from '@/src/platform/createPrefetch';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

/** After this time, the app asks the server again whether the account may use the app. */
export const ACCESS_RECHECK_MS = 600_000;

interface StoredMobileAccess {
  owner: string;
  allowed: true;
  /** The time when the server allowed the account to use the app, in milliseconds. */
  checkedAt: number;
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** Returns whether the server allows the account to use the app. */
export const mobileAccessAllowed = (reply: unknown): boolean =>
  isObject(reply) && typeof reply.staff === 'boolean' && reply.mobileAllowed === true;

export const cachedMobileAccessAllowed = (
  storedAccess: unknown,
  owner: string,
  now: number,
): storedAccess is StoredMobileAccess =>
  isObject(storedAccess) &&
  storedAccess.owner === owner &&
  storedAccess.allowed === true &&
  typeof storedAccess.checkedAt === 'number' &&
  storedAccess.checkedAt <= now &&
  now - storedAccess.checkedAt < msPerDay;

const getStorageKey = (owner: string) => `tandry_mobile_access_v1_${owner}`;
const accessPrefetch = createPrefetch((owner: string) => getSecret(getStorageKey(owner)));

export const prefetchMobileAccess = accessPrefetch.prefetch;

/** Returns the time when the server last allowed this user to use the app, or null. */
export async function readMobileAccessTime(owner: string, now: number): Promise<number | null> {
  try {
    const storedAccess: unknown = JSON.parse((await accessPrefetch.take(owner)) ?? 'null');
    return cachedMobileAccessAllowed(storedAccess, owner, now) ? storedAccess.checkedAt : null;
  } catch {
    return null;
  }
}

export const saveMobileAccess = (owner: string, checkedAt: number): Promise<void> =>
  setSecret(
    getStorageKey(owner),
    JSON.stringify({ owner, allowed: true, checkedAt } satisfies StoredMobileAccess),
  );

export const deleteMobileAccess = (owner: string): Promise<void> => deleteSecret(getStorageKey(owner));
