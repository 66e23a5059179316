import { keepUnchanged } from '@/src/ledger/keepUnchanged';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';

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
  /** What the cache holds, where that is known. */
  let stored: Value | undefined;
  let restored = false;
  let writing = false;

  /** False while the value is but a beginning: neither device nor server have said anything. */
  const isKnown = () => answered > 0 || snapshot() !== initial;

  /** Writes what is new, one write at a time, and never before the old value was read. */
  async function mirror() {
    if (!owner || !restored || writing || !isKnown()) return;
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
    isKnown,
    ask,
    /** Changes the value on this device. */
    change(change: (value: Value) => Value): void {
      changes.push(change);
      show(change(snapshot()));
    },
    /** Shows what the device has kept. To be called once. */
    async restore(): Promise<void> {
      if (!owner) return;
      const answer = ask();
      const cached = await readOfflineCache<Value>(owner, resource).catch(() => null);
      if (cached) {
        stored = cached.value;
        answer(cached.value);
      }
      restored = true;
      void mirror();
    },
    /** Keeps changes in view that have yet to be sent. Once they are, the value is asked for anew. */
    async keepInView(finding: Promise<((value: Value) => Value) | null>): Promise<void> {
      const waiting = await finding.catch(() => null);
      if (!waiting) return;
      // Answers to earlier questions know nothing of them; but any answer is better than none.
      if (answered > 0) answered = questions + 1;
      questions += 1;
      show(keepUnchanged(snapshot(), waiting(snapshot())));
    },
  };
}
