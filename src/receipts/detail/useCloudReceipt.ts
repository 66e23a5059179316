import { useCallback, useEffect, useState } from 'react';
import type { CloudReceipt } from '@/src/session/apiReplies';
import { tandryApi } from '@/src/session/tandryApi';
import type { AuthSession } from '@/src/session/useAuth';
import { recallReceipt, rememberReceipt } from '../library/receiptMemoryCache';

/** Loads the latest version of a receipt from the server. */
export function useCloudReceipt(
  { access_token: token, user: { id: owner } }: AuthSession,
  id: string,
  isNeeded: (receipt: CloudReceipt) => boolean,
) {
  const [receipt, setReceipt] = useState(() => recallReceipt(owner, id));
  /** The state of the request to the server. */
  const [loadState, setLoadState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const isRedirecting = receipt !== null && !isNeeded(receipt);

  const updateReceipt = useCallback(
    (newReceipt: CloudReceipt) => {
      // Ignores the reply if the user has already saved a newer version of the receipt.
      if (newReceipt.version < (recallReceipt(owner, newReceipt.id)?.version ?? 0)) return;
      rememberReceipt(owner, newReceipt);
      setReceipt(newReceipt);
    },
    [owner],
  );

  // Loads the receipt again when the user gets a new access token.
  useEffect(() => {
    if (isRedirecting || !tandryApi) return;
    const controller = new AbortController();
    const { signal } = controller;
    tandryApi.getReceipt(token, id, signal).then(
      (reply) => {
        if (signal.aborted) return;
        updateReceipt(reply.receipt);
        setLoadState('loaded');
      },
      () => signal.aborted || setLoadState('failed'),
    );
    return () => controller.abort();
  }, [id, token, isRedirecting, updateReceipt]);

  return { receipt, loadState, updateReceipt };
}
