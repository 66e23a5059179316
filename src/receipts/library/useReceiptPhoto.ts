import { useEffect, useState } from 'react';
import { loadCloudReceiptImage } from './receiptPhotoCache';

interface PhotoSource {
  /** The signed-in person; null without an account. */
  owner: string | null | undefined;
  /** Where the photo lies on the server. */
  path: string | null | undefined;
  /** What can be drawn at once. */
  uri?: string | null;
}

export type ReceiptPhoto = ReturnType<typeof useReceiptPhoto>;

/** A receipt's photo for `ReceiptImage`. After a retry it comes anew from the server. */
export function useReceiptPhoto({ owner, path, uri = null }: PhotoSource) {
  const [tries, setTries] = useState({ source: path ?? uri, count: 0 });
  const [found, setFound] = useState<{ key: string; uri: string | null } | null>(null);
  const source = path ?? uri;
  const attempt = tries.source === source ? tries.count : 0;
  /** Names the photo that must be fetched, if one must. */
  const key = owner && path && (!uri || attempt > 0) ? `${path}:${attempt}` : null;

  useEffect(() => {
    if (!owner || !path || !key) return;
    const interest = new AbortController();
    const options = { forceRefresh: attempt > 0 };
    void loadCloudReceiptImage(owner, path, interest.signal, options).then((fetched) => {
      if (!interest.signal.aborted) setFound({ key, uri: fetched });
    });
    return () => interest.abort();
  }, [owner, path, key, attempt]);

  const result = key && found?.key === key ? found : null;
  return {
    uri: key ? (result?.uri ?? null) : uri,
    loading: key !== null && !result,
    failed: result?.uri === null,
    attempt,
    retry: () => setTries({ source, count: attempt + 1 }),
  };
}
