import { createOwnerLock } from '@/src/platform/locks';
import { cachedKeepsake, changeCachedKeepsakes } from './cachedKeepsakes';
import { removePhotos, uploadPhoto } from './cloudPhotos';
import type { Keepsake } from './keepsake';
import {
  isKeepsakeReplayConfirmed,
  mergeKeepsakeOutbox,
  planKeepsakePhotoReplay,
  sameKeepsakeOutbox,
  withKeepsakeOwnerLock,
} from './keepsakeOutbox';
import { sendToServer } from './keepsakeServer';
import { acknowledgeKeepsake, rereadKeepsake } from './keepsakeStore';
import { noteSent, versionBefore } from './sentKeepsakes';

/** Before the owner's lock: whoever deletes an item waits for one delivery there, not for fifty. */
const inTurn = createOwnerLock();

/** What is on its way, by the items' ids. */
const underWay = new Map<string, { change: Keepsake; arrival: Promise<Keepsake> }>();

/**
 * Brings a change that is written down to the server, and strikes it out once its outcome is cached. The changes of one
 * item go one after another, those of several side by side: a photo may take a minute.
 */
export function deliverKeepsake(token: string, change: Keepsake): Promise<Keepsake> {
  const earlier = underWay.get(change.id);
  if (earlier && sameKeepsakeOutbox(change, earlier.change)) return earlier.arrival;
  const bringInTurn = async () => {
    await earlier?.arrival.catch(() => {});
    return bring(token, change);
  };
  const delivery = { change, arrival: bringInTurn() };
  underWay.set(change.id, delivery);
  const end = () => {
    if (underWay.get(change.id) === delivery) underWay.delete(change.id);
  };
  delivery.arrival.then(end, end);
  return delivery.arrival;
}

async function bring(token: string, change: Keepsake): Promise<Keepsake> {
  await requireWaiting(change);
  const { uploadUri, mediaPath } = planKeepsakePhotoReplay(change);
  const listed = await cachedKeepsake(change);
  const photo = uploadUri ? await uploadPhoto(change, uploadUri, listed?.mediaPath ?? null) : null;
  // Meanwhile the person may have deleted the item.
  if (photo && (await isGone(change))) await removePhotos([photo.path]);

  const deliver = async () => {
    await requireWaiting(change);
    const answer = await send(token, { ...change, mediaPath: photo?.path ?? mediaPath });
    const confirmed = { ...answer, photoUri: photo?.copy ?? change.photoUri };
    await changeCachedKeepsakes(change.userId, (items) => mergeKeepsakeOutbox(items, [confirmed]));
    await acknowledgeKeepsake(change);
    return confirmed;
  };
  return inTurn(change.userId, () => withKeepsakeOwnerLock(change.userId, deliver));
}

async function requireWaiting(change: Keepsake): Promise<void> {
  const stored = await rereadKeepsake(change);
  if (!sameKeepsakeOutbox(change, stored)) throw new Error('The keepsake has changed again, or is gone');
}

const isGone = async (item: Keepsake) => !(await rereadKeepsake(item)) && !(await cachedKeepsake(item));

async function send(token: string, change: Keepsake): Promise<Keepsake> {
  const hasArrived = (item: Keepsake) => isKeepsakeReplayConfirmed(change, item, change.mediaPath);
  const listed = await cachedKeepsake(change);
  if (listed && hasArrived(listed)) return listed;
  const version = await versionBefore(change, listed);
  await noteSent(change);
  const answer = await sendToServer(token, { ...change, version });
  if (version || hasArrived(answer)) return answer;
  // It was made before, without an answer.
  return sendToServer(token, { ...change, version: await versionBefore(change, answer) });
}
