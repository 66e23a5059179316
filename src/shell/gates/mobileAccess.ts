import { dayMs } from '@/src/ledger/timeZoneDays';
import { createPrefetch } from '@/src/platform/createPrefetch';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

/** The age at which a pass is checked again when the app comes back to the foreground. */
export const ACCESS_RECHECK_MS = 600_000;

interface MobileAccessPass {
  owner: string;
  allowed: true;
  /** When the server said so. */
  checkedAt: number;
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** What the server says about an account; anything that is not a clear yes is a no. */
export const mobileAccessAllowed = (reply: unknown): boolean =>
  isObject(reply) && typeof reply.staff === 'boolean' && reply.mobileAllowed === true;

export const cachedMobileAccessAllowed = (
  stored: unknown,
  owner: string,
  now: number,
): stored is MobileAccessPass =>
  isObject(stored) &&
  stored.owner === owner &&
  stored.allowed === true &&
  typeof stored.checkedAt === 'number' &&
  stored.checkedAt <= now &&
  now - stored.checkedAt < dayMs;

const passKey = (owner: string) => `tandry_mobile_access_v1_${owner}`;
const storedPass = createPrefetch((owner: string) => getSecret(passKey(owner)));

export const askPassAhead = storedPass.prefetch;

/** When the server last let this owner in, if that still counts. */
export async function storedPassTime(owner: string, now: number): Promise<number | null> {
  try {
    const stored: unknown = JSON.parse((await storedPass.take(owner)) ?? 'null');
    return cachedMobileAccessAllowed(stored, owner, now) ? stored.checkedAt : null;
  } catch {
    return null;
  }
}

export const storePass = (owner: string, checkedAt: number): Promise<void> =>
  setSecret(passKey(owner), JSON.stringify({ owner, allowed: true, checkedAt } satisfies MobileAccessPass));

export const deletePass = (owner: string): Promise<void> => deleteSecret(passKey(owner));
