import { ApiError } from '@/src/session/apiClient';
import { tandryApi } from '@/src/session/tandryApi';
import type { AuthSession } from '@/src/session/useAuth';
import { tellAnswers } from './answers';
import { hasToWait, hear, upToDate } from './currentId';
import { heldQueue } from './heldQueue';
import { enqueueMutation } from './mutationQueue';
import { type MutationPayload, makesRecord } from './queuedMutation';
import { refusals } from './refusals';
import { type MutationKind, sendMutation, UnsendableChange } from './sendMutation';

export interface Change {
  kind: MutationKind;
  payload: MutationPayload;
}

export const unavailable = () => new Error('Chưa thể hoàn tất. Hãy kiểm tra kết nối và thử lại.');

const patienceMs = 2000;
/**
 * The last change got no answer in good time. Whoever changes many things one after another doesn't wait for each: until
 * this moment, further changes go straight into the queue behind it.
 */
let silentUntil = 0;
export const isSilent = () => Date.now() < silentUntil;

/** What is being sent at this moment, and its end. */
const underWay = new Map<Change, Promise<unknown>>();

/**
 * Brings one change of the person to the server and gives the reply; the lists hear of it too. Without a connection the
 * change waits in the queue, and null comes back. It also does when it must not overtake what waits there. A refusal is
 * thrown and leaves nothing behind.
 */
export async function sendOrQueue(session: AuthSession | null, change: Change): Promise<object | null> {
  if (!session || !tandryApi) throw unavailable();
  for (;;) {
    const earlier = [...underWay.keys()].find((other) => hasToWait(change, [other]));
    if (!earlier) break;
    await underWay.get(earlier);
  }
  const work = bring(session, change);
  underWay.set(
    change,
    work.catch(() => {}),
  );
  return work.finally(() => underWay.delete(change));
}

async function bring(session: AuthSession, { kind, payload }: Change): Promise<object | null> {
  const userId = session.user.id;
  const queue = heldQueue(userId);
  await queue.open();
  const mutation = {
    userId,
    kind,
    payload: upToDate(payload),
    idempotencyKey: makesRecord(kind) ? makeIdempotencyKey(userId) : null,
  };
  const waiting = queue.snapshot() ?? [];
  const asked = Date.now();
  let silent = waiting.length > 0 && asked < silentUntil;
  if (!silent && !hasToWait(mutation, waiting)) {
    try {
      const reply = await sendMutation(tandryApi!, session.access_token, mutation);
      hear(mutation, reply);
      // The server has it: whether the device can keep it too changes nothing about that.
      tellAnswers(userId, [{ kind, payload: mutation.payload, reply }]).catch(() => {});
      return reply;
    } catch (error) {
      if (!mayHaveFailedOnTheWay(error)) {
        refusals.publish(refusals.snapshot() + 1);
        throw error;
      }
      silent = Date.now() - asked > patienceMs;
    }
  }
  const { id, clientEntityId = id } = mutation.payload;
  await enqueueMutation({ ...mutation, entityKey: `${kind.split('.')[0]}:${clientEntityId}` });
  if (silent) silentUntil = Date.now() + patienceMs;
  return null;
}

/** No answer, a gateway's in place of the server's, or a refusal because the session was just being renewed. */
const answeredOnTheWay = [0, 401, 502, 503, 504];

/** If the server has done it all the same, it will tell when the change comes again. */
function mayHaveFailedOnTheWay(error: unknown): boolean {
  if (error instanceof ApiError) return answeredOnTheWay.includes(error.status);
  return !(error instanceof UnsendableChange) && !(error instanceof Error && error.name === 'AbortError');
}

/** The server makes one record a key, however often a create is sent again. */
export function makeIdempotencyKey(userId: string): string {
  return `${userId}:${Date.now()}:${Math.random().toString(36).slice(2)}`;
}
