import { useEffect, useState } from 'react';
import { loadCloudReceiptImage } from './receiptPhotoCache';

interface PhotoSource {
  /** The signed-in user. Null in device-only mode. */
  owner: string | null | undefined;
  /** The path of the photo on the server. */
  path: string | null | undefined;
  /** A photo that can be displayed without a download. */
  uri?: string | null;
}

export type ReceiptPhoto = ReturnType<typeof useReceiptPhoto>;

/** Loads a receipt photo for `ReceiptImage`. `retry` downloads it again. */
export function useReceiptPhoto({ owner, path, uri = null }: PhotoSource) {
  const [retries, setRetries] = useState({ photoSource: path ?? uri, count: 0 });
  const [fetchedPhoto, setFetchedPhoto] = useState<{ photoKey: string; uri: string | null } | null>(null);
  const photoSource = path ?? uri;
  const attempt = retries.photoSource === photoSource ? retries.count : 0;
  /** Identifies the download. Null if there is nothing to download. */
  const photoKey = owner && path && (!uri || attempt > 0) ? `${path}:${attempt}` : null;

  useEffect(() => {
    if (!owner || !path || !photoKey) return;
    const controller = new AbortController();
    const loadOptions = { forceRefresh: attempt > 0 };
    void loadCloudReceiptImage(owner, path, controller.signal, loadOptions).then((fetchedUri) => {
      if (!controller.signal.aborted) setFetchedPhoto({ photoKey, uri: fetchedUri });
    });
    return () => controller.abort();
  }, [owner, path, photoKey, attempt]);

  const result = photoKey && fetchedPhoto?.photoKey === photoKey ? fetchedPhoto : null;
  return {
    uri: photoKey ? (result?.uri ?? null) : uri,
    loading: photoKey !== null && !result,
    failed: result?.uri === null,
    attempt,
    retry: () => setRetries({ photoSource, count: attempt + 1 }),
  };
}
