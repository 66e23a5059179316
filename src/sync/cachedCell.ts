import { keepUnchanged } from '@/src/ledger/keepUnchanged';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';

export type CachedCell<Value> = ReturnType<typeof createCachedCell<Value>>;

interface Held<Value> {
  value: Value;
  /** Whether the device's cache or the server has told the value. Until then it is but a beginning. */
  known: boolean;
}

interface Change<Value> {
  edit(value: Value): Value;
  /** The question that brought it, where it came from elsewhere. */
  question: number;
}

/**
 * One value of the signed-in owner: the server's last answer with what this device has changed since, mirrored into the
 * sealed cache. What arrives never hides a newer answer, nor a change that was made since it was asked for.
 */
export function createCachedCell<Value>(owner: string | null, resource: string, initial: Value) {
  const { snapshot, subscribe, publish } = createSnapshotStore<Held<Value>>({ value: initial, known: false });
  /** All that was changed on this device since the app started: a few dozen on a busy day. */
  const changes: Change<Value>[] = [];
  let questions = 0;
  let answered = 0;
  /** What the cache holds, where that is known. */
  let stored: Value | undefined;
  let restored = false;
  let writing: Promise<void> | null = null;

  const isNew = () => owner !== null && restored && snapshot().known && snapshot().value !== stored;

  async function write() {
    try {
      while (isNew()) {
        const { value } = snapshot();
        await writeOfflineCache(owner!, resource, value);
        stored = value;
      }
    } finally {
      writing = null;
    }
  }

  /** Resolves once the cache holds the value of now. A value that nobody has told yet is not kept. */
  async function keep(): Promise<void> {
    if (!writing && isNew()) writing = write();
    await writing;
  }

  function show(value: Value, known: boolean) {
    const before = snapshot();
    const next = keepUnchanged(before.value, value);
    if (next !== before.value || known !== before.known) publish({ value: next, known });
    // The next change tries again.
    keep().catch(() => {});
  }

  /** Puts all that was changed since a question over its answer. What an earlier question brought is older than that. */
  function newsSince(question: number, seen: number): (answer: Value) => Value {
    const news = changes.slice(seen).filter((change) => change.question > question);
    return (answer) => news.reduce((value, { edit }) => edit(value), answer);
  }

  /** To be called when the value is asked for elsewhere; gives the way to hand in the answer. */
  function ask(): (answer: Value) => void {
    questions += 1;
    const question = questions;
    const seen = changes.length;
    return (answer) => {
      // Somebody else's JSON, from a proxy in place of the server, has no such value in it.
      if (answer === undefined) throw new Error('Unreadable answer');
      if (question < answered) return;
      answered = question;
      show(newsSince(question, seen)(answer), true);
    };
  }

  /** Changes the value on this device. */
  function change(edit: (value: Value) => Value, question = Number.POSITIVE_INFINITY): void {
    changes.push({ edit, question });
    show(edit(snapshot().value), snapshot().known);
  }

  return {
    read: snapshot,
    subscribe,
    ask,
    keep,
    change,
    /** The same as `ask` for a part of the value: the answer puts that part in its place. */
    askForPart(): (put: (value: Value) => Value) => void {
      questions += 1;
      const question = questions;
      const seen = changes.length;
      return (put) => {
        if (question < answered) return;
        const addNews = newsSince(question, seen);
        change((value) => addNews(put(value)), question);
      };
    },
    /** Shows what the device has kept, put right if need be. To be called once. */
    async restore(putRight = (value: Value) => value): Promise<void> {
      if (!owner) return;
      const answer = ask();
      const cached = await readOfflineCache<Value>(owner, resource).catch(() => null);
      if (cached) {
        answer(putRight(cached.value));
        // What says the same is not written again.
        stored = keepUnchanged(snapshot().value, cached.value);
      }
      restored = true;
      keep().catch(() => {});
    },
  };
}
