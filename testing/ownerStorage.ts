import type { OwnerStorage } from '@/src/vault/ownerDocument';

/** Stores the owners' documents as JSON in memory. As in the encrypted cache, each read returns a new copy. */
export function anOwnerStorage(stored: Record<string, unknown> = {}) {
  const files = new Map(Object.entries(stored).map(([owner, value]) => [owner, JSON.stringify(value)]));
  const storage: OwnerStorage = {
    read: async (owner) => (files.has(owner) ? JSON.parse(files.get(owner)!) : undefined),
    write: async (owner, value) => void files.set(owner, JSON.stringify(value)),
  };
  return { storage, stored: (owner: string) => storage.read(owner) };
}
