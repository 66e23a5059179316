import { createOwnerLock } from '@/src/platform/locks';
import { getCachedKeepsake, updateCachedKeepsakes } from './cachedKeepsakes';
import { deleteCloudPhotos, uploadPhoto } from './cloudPhotos';
import type { Keepsake } from './keepsake';
import {
  isKeepsakeReplayConfirmed,
  mergeKeepsakeOutbox,
  planKeepsakePhotoReplay,
  sameKeepsakeOutbox,
  withKeepsakeOwnerLock,
} from './keepsakeOutbox';
import { saveToServer } from './keepsakeServer';
import { acknowledgeKeepsake, readStoredKeepsake } from './keepsakeStore';
import { getExpectedVersion, recordSentChange } from './sentKeepsakes';

/** Sends only one change at a time. */
const runWithSendLock = createOwnerLock();

/** Changes that are being sent, by keepsake id. */
const changesBeingSent = new Map<string, { change: Keepsake; reply: Promise<Keepsake> }>();

/** Sends a change to the server, then deletes it from the device. */
export function sendKeepsakeChange(token: string, change: Keepsake): Promise<Keepsake> {
  const previousRequest = changesBeingSent.get(change.id);
  if (previousRequest && sameKeepsakeOutbox(change, previousRequest.change)) return previousRequest.reply;
  const sendAfterPreviousRequest = async () => {
    await previousRequest?.reply.catch(() => {});
    return uploadAndSend(token, change);
  };
  const currentRequest = { change, reply: sendAfterPreviousRequest() };
  changesBeingSent.set(change.id, currentRequest);
  const removeFinishedRequest = () => {
    if (changesBeingSent.get(change.id) === currentRequest) changesBeingSent.delete(change.id);
  };
  currentRequest.reply.then(removeFinishedRequest, removeFinishedRequest);
  return currentRequest.reply;
}

async function uploadAndSend(token: string, change: Keepsake): Promise<Keepsake> {
  await throwIfNotPending(change);
  const { uploadUri, mediaPath } = planKeepsakePhotoReplay(change);
  const cachedItem = await getCachedKeepsake(change);
  const uploadedPhoto = uploadUri
    ? await uploadPhoto(change, uploadUri, cachedItem?.mediaPath ?? null)
    : null;
  // The user may have deleted the keepsake during the upload.
  if (uploadedPhoto && (await isDeleted(change))) await deleteCloudPhotos([uploadedPhoto.serverPath]);

  const saveChangeAndConfirm = async () => {
    await throwIfNotPending(change);
    const reply = await saveUnlessConfirmed(token, {
      ...change,
      mediaPath: uploadedPhoto?.serverPath ?? mediaPath,
    });
    const confirmedItem = { ...reply, photoUri: uploadedPhoto?.localPhotoUri ?? change.photoUri };
    await updateCachedKeepsakes(change.userId, (items) => mergeKeepsakeOutbox(items, [confirmedItem]));
    await acknowledgeKeepsake(change);
    return confirmedItem;
  };
  return runWithSendLock(change.userId, () => withKeepsakeOwnerLock(change.userId, saveChangeAndConfirm));
}

async function throwIfNotPending(change: Keepsake): Promise<void> {
  const storedItem = await readStoredKeepsake(change);
  if (!sameKeepsakeOutbox(change, storedItem)) throw new Error('The keepsake was changed again or deleted');
}

const isDeleted = async (item: Keepsake) =>
  !(await readStoredKeepsake(item)) && !(await getCachedKeepsake(item));

async function saveUnlessConfirmed(token: string, change: Keepsake): Promise<Keepsake> {
  const isChangeConfirmedBy = (item: Keepsake) => isKeepsakeReplayConfirmed(change, item, change.mediaPath);
  const cachedItem = await getCachedKeepsake(change);
  if (cachedItem && isChangeConfirmedBy(cachedItem)) return cachedItem;
  const version = await getExpectedVersion(change, cachedItem);
  await recordSentChange(change);
  const reply = await saveToServer(token, { ...change, version });
  if (version || isChangeConfirmedBy(reply)) return reply;
  // The keepsake already exists on the server, so it is updated.
  return saveToServer(token, { ...change, version: await getExpectedVersion(change, reply) });
}
