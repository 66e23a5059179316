import { getSecret, setSecret } from '@/src/platform/secrets';

const MAX_STORED_KEYS = 60;

/** Loads a set of announcement keys from the device. Returns an empty set if the data is damaged. */
export async function readAnnouncementKeys(storageKey: string): Promise<Set<string>> {
  try {
    const storedKeys: unknown = JSON.parse((await getSecret(storageKey)) ?? '[]');
    return new Set(Array.isArray(storedKeys) ? storedKeys.filter((key) => typeof key === 'string') : []);
  } catch {
    return new Set();
  }
}

export const writeAnnouncementKeys = (storageKey: string, keys: ReadonlySet<string>): Promise<void> =>
  setSecret(storageKey, JSON.stringify([...keys].slice(-MAX_STORED_KEYS))).catch(() => {});
