import { lanes } from '@/src/platform/turns';
import { ApiError } from '@/src/session/apiClient';
import { tandryApi } from '@/src/session/tandryApi';
import { decideMutationFailure } from '@/src/sync/queue/flushQueue';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { copyOfPhoto, removePhoto, uploadPhoto } from './cloudPhotos';
import type { Keepsake, KeepsakeInput } from './keepsake';
import {
  canCleanupKeepsakePhoto,
  isKeepsakeReplayConfirmed,
  KeepsakePendingError,
  mergeKeepsakeOutbox,
  planKeepsakePhotoReplay,
  sameKeepsakeOutbox,
  withKeepsakeOwnerLock,
} from './keepsakeOutbox';
import { withKeepsakePhotoLease } from './keepsakePhotos';
import {
  acknowledgeKeepsake,
  acknowledgeKeepsakePhotoCleanup,
  deleteKeepsake,
  keepsakesResource,
  listKeepsakePhotoCleanup,
  listKeepsakes,
  saveKeepsake,
} from './keepsakeStore';
import { createOwnerNews } from './ownerNews';

/** A keepsake as the server keeps it. */
export interface CloudKeepsake
  extends Omit<Keepsake, 'userId' | 'date' | 'photoUri' | 'photoUploadRequired'> {
  purchasedAt: string;
  version: number;
}

export interface KeepsakeCollection {
  /** The latest first. A change that is still on its way stands in place of what the server holds. */
  items: Keepsake[];
  /** The ids of changes that the server refuses. */
  refused: string[];
}

type Show = (items: Keepsake[]) => void;

const news = createOwnerNews();
/** Tells of what was saved to the server or archived there. */
export const onCloudKeepsakesChanged = news.subscribe;

/** All photos of a collection together: whoever saves waits for them. */
const longestDownloadsMs = 20_000;
const threeAtATime = lanes(3);

const inAccount = <T>(owner: string, task: () => Promise<T>): Promise<T> =>
  withKeepsakePhotoLease(owner, () => withKeepsakeOwnerLock(owner, task));

/** Fails in a build that names no server. */
function server(otherwise = 'Chưa thể thực hiện lúc này. Hãy thử lại sau.') {
  if (!tandryApi) throw new Error(otherwise);
  return tandryApi;
}

/** The keepsakes of an account as this device saw them last; null when it never has. */
export const readCachedKeepsakes = async (owner: string): Promise<Keepsake[] | null> =>
  (await readOfflineCache<Keepsake[]>(owner, keepsakesResource))?.value ?? null;

const cachedItem = async ({ id, userId }: Keepsake): Promise<Keepsake | undefined> =>
  (await readCachedKeepsakes(userId))?.find((item) => item.id === id);

const changeCached = async (owner: string, change: (items: Keepsake[]) => Keepsake[]): Promise<void> =>
  writeOfflineCache(owner, keepsakesResource, change((await readCachedKeepsakes(owner)) ?? []));

const latestFirst = (items: Keepsake[]): Keepsake[] =>
  [...items].sort((one, other) => (one.date < other.date ? 1 : one.date > other.date ? -1 : 0));

const itemOf = (owner: string, { purchasedAt, ...item }: CloudKeepsake): Keepsake => ({
  id: item.id,
  userId: owner,
  title: item.title,
  amount: item.amount,
  date: purchasedAt,
  note: item.note,
  photoUri: null,
  category: item.category,
  warrantyUntil: item.warrantyUntil,
  returnUntil: item.returnUntil,
  version: item.version,
  mediaPath: item.mediaPath,
  photoUploadRequired: false,
});

async function withPhoto(item: Keepsake, deadline = Date.now() + longestDownloadsMs): Promise<Keepsake> {
  const { id, userId, mediaPath } = item;
  return mediaPath ? { ...item, photoUri: await copyOfPhoto(userId, id, mediaPath, deadline) } : item;
}

/** The owner's keepsakes, as the server has them and as they are about to be there. */
export const loadKeepsakeCollection = async (token: string, owner: string): Promise<Keepsake[]> =>
  (await synchronizeKeepsakes(token, owner)).items;

/** Sends what waits, too. `show` hears of everything that is known sooner. */
export const synchronizeKeepsakes = (
  token: string,
  owner: string,
  show: Show = () => {},
): Promise<KeepsakeCollection> =>
  inAccount(owner, async () => {
    server();
    const waiting = await listKeepsakes(owner);
    const known = await readCachedKeepsakes(owner).catch(() => null);
    const latest = (items: Keepsake[]) => latestFirst(mergeKeepsakeOutbox(items, waiting));
    if (known || waiting.length > 0) show(latest(known ?? []));

    let remote: Keepsake[];
    try {
      remote = await loadRemote(token, owner, (items) => !known && show(latest(items)));
    } catch (error) {
      if (!known && waiting.length === 0) throw error;
      return { items: latest(known ?? []), refused: [] };
    }

    const refused: string[] = [];
    for (const change of waiting) {
      try {
        const listed = remote.find(({ id }) => id === change.id);
        remote = mergeKeepsakeOutbox(remote, [await deliver(token, change, listed)]);
      } catch (error) {
        // It stays for the next time.
        if (decideMutationFailure(error, 0) === 'conflict') refused.push(change.id);
      }
    }
    const stillWaiting = await listKeepsakes(owner);
    await removeObsoletePhotos(owner, remote, stillWaiting);
    return { items: latestFirst(mergeKeepsakeOutbox(remote, stillWaiting)), refused };
  });

async function loadRemote(token: string, owner: string, show: Show): Promise<Keepsake[]> {
  const { keepsakes } = await server().listKeepsakes<{ keepsakes: CloudKeepsake[] }>(token);
  const items = keepsakes.map((keepsake) => itemOf(owner, keepsake));
  show(items);
  const deadline = Date.now() + longestDownloadsMs;
  const complete = await Promise.all(items.map((item) => threeAtATime(() => withPhoto(item, deadline))));
  await writeOfflineCache(owner, keepsakesResource, complete).catch(() => {});
  return complete;
}

/** What this device has sent since the app started, by the items' ids, with the versions that it was to follow. */
const sent = new Map<string, Keepsake[]>();

/**
 * The version that a change follows. Since the person saw the item, an earlier change of theirs may have reached the
 * server: its answer was lost, or came while the form was open.
 */
function versionBefore({ id, version }: Keepsake, listed: Keepsake | undefined): number | undefined {
  if (!listed) return version;
  const isOurs = (earlier: Keepsake) => isKeepsakeReplayConfirmed(earlier, listed, earlier.mediaPath);
  return !version || sent.get(id)?.some(isOurs) ? listed.version : version;
}

/**
 * Sends a change that is written down, and strikes it out once its outcome is cached. `listed`: the item as the server
 * had it last.
 */
async function deliver(token: string, change: Keepsake, listed?: Keepsake): Promise<Keepsake> {
  const { uploadUri, mediaPath } = planKeepsakePhotoReplay(change);
  const replaced = [mediaPath, listed?.mediaPath ?? null];
  const path = uploadUri ? await uploadPhoto(change, uploadUri, replaced) : mediaPath;
  const answer =
    listed && isKeepsakeReplayConfirmed(change, listed, path)
      ? listed
      : await send(token, { ...change, mediaPath: path, version: versionBefore(change, listed) });
  const confirmed = { ...answer, photoUri: answer.photoUri ?? change.photoUri };
  await changeCached(change.userId, (items) => mergeKeepsakeOutbox(items, [confirmed]));
  await acknowledgeKeepsake(change);
  return confirmed;
}

/** Without a version, the server doesn't know the item yet. */
async function send(token: string, item: Keepsake): Promise<Keepsake> {
  const { id, userId, date, title, amount, note, category, warrantyUntil, returnUntil, mediaPath, version } =
    item;
  const earlier = sent.get(id) ?? [];
  if (!earlier.some((one) => sameKeepsakeOutbox(item, one))) sent.set(id, [...earlier, item]);
  const body = { title, amount, purchasedAt: date, note, category, warrantyUntil, returnUntil, mediaPath };
  type Reply = { keepsake: CloudKeepsake };
  const { keepsake } = version
    ? await server().updateKeepsake<Reply>(token, id, { expectedVersion: version, ...body })
    : await server().createKeepsake<Reply>(token, { id, ...body });
  return withPhoto(itemOf(userId, keepsake));
}

async function removeObsoletePhotos(owner: string, remote: Keepsake[], local: Keepsake[]): Promise<void> {
  for (const cleanup of await listKeepsakePhotoCleanup(owner)) {
    if (!canCleanupKeepsakePhoto(owner, cleanup, remote, local)) continue;
    await removePhoto(cleanup.obsoletePath)
      .then(() => acknowledgeKeepsakePhotoCleanup(owner, cleanup))
      .catch(() => {});
  }
}

/** Saves an item on the device, then in the account. Fails with a `KeepsakePendingError` when only the first is done. */
export async function saveCloudKeepsake(
  token: string,
  owner: string,
  item: KeepsakeInput,
): Promise<Keepsake> {
  server('Dịch vụ chưa được cấu hình.');
  return inAccount(owner, async () => {
    const saved = await saveKeepsake({ ...item, userId: owner });
    try {
      const confirmed = await deliver(token, saved, await cachedItem(saved));
      news.tell(owner);
      return confirmed;
    } catch (error) {
      throw new KeepsakePendingError(error);
    }
  });
}

export async function archiveCloudKeepsake(token: string, item: Keepsake): Promise<void> {
  const { id, userId } = item;
  const read = () => cachedItem(item);
  // A new item may be on its way to the server at this very moment.
  const listed = await (item.version ? read() : withKeepsakeOwnerLock(userId, read));
  const version = versionBefore(item, listed);
  if (!version) return deleteKeepsake(id, userId);

  await server()
    .archiveKeepsake(token, id, version)
    .catch((error) => {
      // Another device was quicker, or an earlier answer was lost.
      const isGone = error instanceof ApiError && error.status === 404;
      if (!isGone) throw error;
    });
  // An edit that still waits would show the item for good, and without a connection the cached list would.
  await deleteKeepsake(id, userId).catch(() => {});
  await changeCached(userId, (items) => items.filter((other) => other.id !== id)).catch(() => {});
  news.tell(userId);
  const { mediaPath } = listed ?? item;
  if (mediaPath) await removePhoto(mediaPath).catch(() => {});
}
