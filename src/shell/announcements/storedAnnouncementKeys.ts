import { getSecret, setSecret } from '@/src/platform/secrets';

const LONGEST_MEMORY = 60;

/** Announcements that were dealt with on this device. What cannot be read is forgotten. */
export async function readKeys(item: string): Promise<Set<string>> {
  try {
    const stored: unknown = JSON.parse((await getSecret(item)) ?? '[]');
    return new Set(Array.isArray(stored) ? stored.filter((key) => typeof key === 'string') : []);
  } catch {
    return new Set();
  }
}

export const writeKeys = (item: string, keys: ReadonlySet<string>): Promise<void> =>
  setSecret(item, JSON.stringify([...keys].slice(-LONGEST_MEMORY))).catch(() => {});
