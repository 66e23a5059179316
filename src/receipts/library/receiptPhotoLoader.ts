import { raceWithTimeoutAndAbort } from '@/src/platform/timeLimit';

export const RECEIPT_SIGNED_URL_SECONDS = 1800;
/** Five minutes short of its lifetime, so that nobody gets a link that ends while they use it. */
export const RECEIPT_SIGNED_URL_REUSE_MS = 1_500_000;
export const RECEIPT_SIGNED_URL_TIMEOUT_MS = 10_000;
export const RECEIPT_DOWNLOAD_TIMEOUT_MS = 20_000;

/** What the loader works with. `path` names a photo on the server, `file` its copy on the device. */
export interface ReceiptPhotoLoaderDeps {
  /** Null for a photo that can't be kept on the device: it is only shown by its link. */
  photoFile(path: string): string | null;
  fileExists(file: string): Promise<boolean>;
  createSignedUrl(path: string, seconds: number, signal: AbortSignal): Promise<string | null>;
  downloadToTemp(url: string, temp: string, signal: AbortSignal): Promise<{ status: number }>;
  moveIntoCache(owner: string, temp: string, file: string): Promise<void>;
  deleteCachedFile(owner: string, file: string): Promise<void>;
  deleteTempFile(temp: string): Promise<void>;
  tempPath(file: string): string;
  now?(): number;
  signedUrlTimeoutMs?: number;
  downloadTimeoutMs?: number;
}

export interface ReceiptPhotoLoader {
  /**
   * Gives something that can be shown: the copy on the device, else a link to the photo, else null. It never rejects.
   * `forceRefresh` gets the photo anew, whatever is on the device.
   */
  load(
    owner: string,
    path: string,
    signal?: AbortSignal,
    options?: { forceRefresh?: boolean },
  ): Promise<string | null>;
}

/** One fetch for all who want the same photo. It ends when the last of them has lost interest. */
interface SharedFetch {
  controller: AbortController;
  waiters: number;
  photo: Promise<string | null>;
}

const isRetired = (error: unknown) => /retired/i.test(error instanceof Error ? error.message : '');

export function createReceiptPhotoLoader({
  now = Date.now,
  signedUrlTimeoutMs = RECEIPT_SIGNED_URL_TIMEOUT_MS,
  downloadTimeoutMs = RECEIPT_DOWNLOAD_TIMEOUT_MS,
  ...device
}: ReceiptPhotoLoaderDeps): ReceiptPhotoLoader {
  const links = new Map<string, { url: string; expiresAt: number }>();
  const underWay = new Map<string, SharedFetch>();

  const signedLink = async (path: string, signal: AbortSignal): Promise<string | null> => {
    const known = links.get(path);
    if (known && known.expiresAt > now()) return known.url;
    const sign = (inner: AbortSignal) => device.createSignedUrl(path, RECEIPT_SIGNED_URL_SECONDS, inner);
    const url = await raceWithTimeoutAndAbort(sign, signedUrlTimeoutMs, signal).catch(() => null);
    if (url) links.set(path, { url, expiresAt: now() + RECEIPT_SIGNED_URL_REUSE_MS });
    return url;
  };

  const download = async (owner: string, path: string, file: string, url: string, signal: AbortSignal) => {
    const temp = device.tempPath(file);
    try {
      const get = (inner: AbortSignal) => device.downloadToTemp(url, temp, inner);
      const { status } = await raceWithTimeoutAndAbort(get, downloadTimeoutMs, signal);
      if (status !== 200) {
        links.delete(path);
        return url;
      }
      if (signal.aborted) return null;
      await device.moveIntoCache(owner, temp, file);
      return file;
    } catch (error) {
      return isRetired(error) ? null : url;
    } finally {
      await device.deleteTempFile(temp).catch(() => {});
    }
  };

  const fetchPhoto = async (owner: string, path: string, signal: AbortSignal, forced: boolean) => {
    const file = device.photoFile(path);
    if (file && forced) {
      const refusal = await device.deleteCachedFile(owner, file).then(() => null, isRetired);
      if (refusal) return null;
    } else if (file && (await device.fileExists(file).catch(() => false))) {
      return file;
    }
    const url = await signedLink(path, signal);
    return url && file ? download(owner, path, file, url, signal) : url;
  };

  const share = (key: string, owner: string, path: string, forced: boolean): SharedFetch => {
    const controller = new AbortController();
    const { signal } = controller;
    const photo = fetchPhoto(owner, path, signal, forced)
      .catch(() => null)
      .then((found) => {
        if (underWay.get(key) === shared) underWay.delete(key);
        return signal.aborted ? null : found;
      });
    const shared = { controller, waiters: 0, photo };
    underWay.set(key, shared);
    return shared;
  };

  return {
    async load(owner, path, signal, { forceRefresh = false } = {}) {
      if (!path.startsWith(`${owner}/`) || signal?.aborted) return null;
      const key = `${owner}:${path}`;
      if (forceRefresh) {
        links.delete(path);
        underWay.get(key)?.controller.abort();
      }
      const running = underWay.get(key);
      const shared =
        running && !running.controller.signal.aborted ? running : share(key, owner, path, forceRefresh);

      shared.waiters += 1;
      return new Promise((resolve) => {
        const leave = () => {
          shared.waiters -= 1;
          if (shared.waiters === 0) shared.controller.abort();
          resolve(null);
        };
        signal?.addEventListener('abort', leave, { once: true });
        void shared.photo.then((photo) => {
          signal?.removeEventListener('abort', leave);
          resolve(photo);
        });
      });
    },
  };
}
