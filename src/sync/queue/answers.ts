import { showServerIds } from './currentId';
import type { QueuedMutation } from './queuedMutation';

/** What came back for a change of this phone, which is told as it was sent. */
export interface Answer extends Pick<QueuedMutation, 'id' | 'kind' | 'payload'> {
  reply: object;
}

type Follower = (answers: Answer[]) => Promise<void>;
const followersOf = new Map<string, Set<Follower>>();

/** Hears of every answer that an owner gets, from the queue or at once. Resolves once the device has kept it. */
export function followAnswers(owner: string, follower: Follower): () => void {
  const followers = followersOf.get(owner) ?? new Set();
  followersOf.set(owner, followers.add(follower));
  return () => {
    followers.delete(follower);
  };
}

/**
 * Puts answers into all lists, which go by the new ids from the same moment on. A list that the device can't keep comes from
 * the server again.
 */
export async function tellAnswers(owner: string, answers: Answer[]): Promise<void> {
  showServerIds(answers.map(({ payload }) => String(payload.clientEntityId)));
  await Promise.allSettled([...(followersOf.get(owner) ?? [])].map((follower) => follower(answers)));
}
