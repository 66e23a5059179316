import type { OwnerStorage } from '@/src/vault/ownerDocument';

/** Simulates a storage with one document for each user. */
export function anOwnerStorage(stored: Record<string, unknown> = {}) {
  const savedJson = new Map(Object.entries(stored).map(([owner, value]) => [owner, JSON.stringify(value)]));
  const storage: OwnerStorage = {
    read: async (owner) => (savedJson.has(owner) ? JSON.parse(savedJson.get(owner)!) : undefined),
    write: async (owner, value) => void savedJson.set(owner, JSON.stringify(value)),
  };
  return { storage, stored: (owner: string) => storage.read(owner) };
}
