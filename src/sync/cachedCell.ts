import { createSnapshotStore } from '@/src/session/snapshotStore';
import { keepUnchanged } from './keepUnchanged';
import { readOfflineCache, writeOfflineCache } from './offlineCache';

export type CachedCell<Value> = ReturnType<typeof createCachedCell<Value>>;

/**
 * One value of the signed-in owner: what the screens see, mirrored into the sealed cache. What arrives from the cache or
 * the server never hides a newer answer, nor what happened on this device since it was asked for.
 */
export function createCachedCell<Value>(owner: string | null, resource: string, initial: Value) {
  const { snapshot, subscribe, publish } = createSnapshotStore(initial);
  /** All that was changed on this device since the app started: a few dozen on a busy day. */
  const changes: ((value: Value) => Value)[] = [];
  let questions = 0;
  let answered = 0;
  /** What the cache holds. */
  let stored = initial;
  let restored = false;
  let writing = false;

  /** Writes what is new, one write at a time, and never before the old value was read. */
  async function mirror() {
    if (!owner || !restored || writing) return;
    writing = true;
    while (snapshot() !== stored) {
      const next = snapshot();
      await writeOfflineCache(owner, resource, next).catch(() => {});
      stored = next;
    }
    writing = false;
  }

  function show(value: Value) {
    publish(value);
    void mirror();
  }

  /** To be called when the value is asked for elsewhere; gives the way to hand in the answer. */
  function ask(): (answer: Value) => void {
    questions += 1;
    const question = questions;
    const seen = changes.length;
    return (answer) => {
      if (question < answered) return;
      answered = question;
      const current = changes.slice(seen).reduce((value, change) => change(value), answer);
      show(keepUnchanged(snapshot(), current));
    };
  }

  return {
    read: snapshot,
    subscribe,
    ask,
    /** Changes the value on this device. */
    change(change: (value: Value) => Value): void {
      changes.push(change);
      show(change(snapshot()));
    },
    /** Shows what the device has kept, and then what `complete` makes of it: null when there is nothing to show. */
    async restore(complete?: (cached: Value | null, owner: string) => Promise<Value | null>): Promise<void> {
      if (!owner) return;
      const answer = ask();
      try {
        const cached = await readOfflineCache<Value>(owner, resource);
        if (cached) {
          stored = cached.value;
          answer(cached.value);
        }
        const completed = await complete?.(cached?.value ?? null, owner);
        if (completed) answer(completed);
      } catch {
        // The server's answer will do.
      }
      restored = true;
      void mirror();
    },
  };
}
