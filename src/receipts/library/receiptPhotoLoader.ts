import { raceWithTimeoutAndAbort } from '@/src/platform/timeLimit';

export const RECEIPT_SIGNED_URL_SECONDS = 1800;
/** How long the app uses the same link to a photo, in milliseconds. */
export const RECEIPT_SIGNED_URL_REUSE_MS = 1_500_000;
export const RECEIPT_SIGNED_URL_TIMEOUT_MS = 10_000;
export const RECEIPT_DOWNLOAD_TIMEOUT_MS = 20_000;

/** The functions that the photo loader needs. */
export interface ReceiptPhotoLoaderDeps {
  /** Returns the file for the local copy, or null if the photo can't be stored on the device. */
  photoFile(path: string): string | null;
  fileExists(file: string): Promise<boolean>;
  createSignedUrl(path: string, seconds: number, signal: AbortSignal): Promise<string | null>;
  downloadToTemp(url: string, tempFile: string, signal: AbortSignal): Promise<{ status: number }>;
  moveIntoCache(owner: string, tempFile: string, file: string): Promise<void>;
  deleteCachedFile(owner: string, file: string): Promise<void>;
  deleteTempFile(tempFile: string): Promise<void>;
  tempPath(file: string): string;
  now?(): number;
  signedUrlTimeoutMs?: number;
  downloadTimeoutMs?: number;
}

export interface ReceiptPhotoLoader {
  /** Returns the photo as a file on the device. If the download fails, it returns a link or null. */
  load(
    owner: string,
    path: string,
    signal?: AbortSignal,
    options?: { forceRefresh?: boolean },
  ): Promise<string | null>;
}

/** A download that several screens share. It is stopped when no screen needs it anymore. */
interface SharedDownload {
  controller: AbortController;
  waiters: number;
  photo: Promise<string | null>;
}

const isErasedOwnerError = (error: unknown) => /retired/i.test(error instanceof Error ? error.message : '');

export function createReceiptPhotoLoader({
  now = Date.now,
  signedUrlTimeoutMs = RECEIPT_SIGNED_URL_TIMEOUT_MS,
  downloadTimeoutMs = RECEIPT_DOWNLOAD_TIMEOUT_MS,
  ...device
}: ReceiptPhotoLoaderDeps): ReceiptPhotoLoader {
  const signedUrls = new Map<string, { url: string; expiresAt: number }>();
  const runningDownloads = new Map<string, SharedDownload>();

  const getSignedUrl = async (path: string, signal: AbortSignal): Promise<string | null> => {
    const cachedUrl = signedUrls.get(path);
    if (cachedUrl && cachedUrl.expiresAt > now()) return cachedUrl.url;
    const createSignedUrl = (innerSignal: AbortSignal) =>
      device.createSignedUrl(path, RECEIPT_SIGNED_URL_SECONDS, innerSignal);
    const url = await raceWithTimeoutAndAbort(createSignedUrl, signedUrlTimeoutMs, signal).catch(() => null);
    if (url) signedUrls.set(path, { url, expiresAt: now() + RECEIPT_SIGNED_URL_REUSE_MS });
    return url;
  };

  const downloadPhoto = async (
    owner: string,
    path: string,
    file: string,
    url: string,
    signal: AbortSignal,
  ) => {
    const tempFile = device.tempPath(file);
    try {
      const startDownload = (innerSignal: AbortSignal) => device.downloadToTemp(url, tempFile, innerSignal);
      const { status } = await raceWithTimeoutAndAbort(startDownload, downloadTimeoutMs, signal);
      if (status !== 200) {
        signedUrls.delete(path);
        return url;
      }
      if (signal.aborted) return null;
      await device.moveIntoCache(owner, tempFile, file);
      return file;
    } catch (error) {
      return isErasedOwnerError(error) ? null : url;
    } finally {
      await device.deleteTempFile(tempFile).catch(() => {});
    }
  };

  const fetchPhoto = async (owner: string, path: string, signal: AbortSignal, forceRefresh: boolean) => {
    const file = device.photoFile(path);
    if (file && forceRefresh) {
      const isOwnerDataErased = await device
        .deleteCachedFile(owner, file)
        .then(() => null, isErasedOwnerError);
      if (isOwnerDataErased) return null;
    } else if (file && (await device.fileExists(file).catch(() => false))) {
      return file;
    }
    const url = await getSignedUrl(path, signal);
    return url && file ? downloadPhoto(owner, path, file, url, signal) : url;
  };

  const startSharedDownload = (
    downloadKey: string,
    owner: string,
    path: string,
    forceRefresh: boolean,
  ): SharedDownload => {
    const controller = new AbortController();
    const { signal } = controller;
    const photo = fetchPhoto(owner, path, signal, forceRefresh)
      .catch(() => null)
      .then((result) => {
        if (runningDownloads.get(downloadKey) === sharedDownload) runningDownloads.delete(downloadKey);
        return signal.aborted ? null : result;
      });
    const sharedDownload = { controller, waiters: 0, photo };
    runningDownloads.set(downloadKey, sharedDownload);
    return sharedDownload;
  };

  return {
    async load(owner, path, signal, { forceRefresh = false } = {}) {
      if (!path.startsWith(`${owner}/`) || signal?.aborted) return null;
      const downloadKey = `${owner}:${path}`;
      if (forceRefresh) {
        signedUrls.delete(path);
        runningDownloads.get(downloadKey)?.controller.abort();
      }
      const runningDownload = runningDownloads.get(downloadKey);
      const sharedDownload =
        runningDownload && !runningDownload.controller.signal.aborted
          ? runningDownload
          : startSharedDownload(downloadKey, owner, path, forceRefresh);

      sharedDownload.waiters += 1;
      return new Promise((resolve) => {
        const cancelForThisCaller = () => {
          sharedDownload.waiters -= 1;
          if (sharedDownload.waiters === 0) sharedDownload.controller.abort();
          resolve(null);
        };
        signal?.addEventListener('abort', cancelForThisCaller, { once: true });
        void sharedDownload.photo.then((photo) => {
          signal?.removeEventListener('abort', cancelForThisCaller);
          resolve(photo);
        });
      });
    },
  };
}
