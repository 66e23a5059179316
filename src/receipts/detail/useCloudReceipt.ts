import { useCallback, useEffect, useState } from 'react';
import type { CloudReceipt } from '@/src/session/apiReplies';
import { tandryApi } from '@/src/session/tandryApi';
import type { AuthSession } from '@/src/session/useAuth';
import { recallReceipt, rememberReceipt } from '../library/receiptMemoryCache';

/** A receipt of the account: as it was seen last at once, and then the latest copy. */
export function useCloudReceipt(
  { access_token: token, user: { id: owner } }: AuthSession,
  id: string,
  wanted: (receipt: CloudReceipt) => boolean,
) {
  const [receipt, setReceipt] = useState(() => recallReceipt(owner, id));
  /** How asking for the latest copy went. */
  const [latest, setLatest] = useState<'asking' | 'known' | 'failed'>('asking');
  const leaving = receipt !== null && !wanted(receipt);

  const learn = useCallback(
    (news: CloudReceipt) => {
      // An answer that was long under way knows nothing of what was saved meanwhile.
      if (news.version < (recallReceipt(owner, news.id)?.version ?? 0)) return;
      rememberReceipt(owner, news);
      setReceipt(news);
    },
    [owner],
  );

  // A new token asks again: the old one may have been refused.
  useEffect(() => {
    if (leaving || !tandryApi) return;
    const interest = new AbortController();
    const { signal } = interest;
    tandryApi.getReceipt(token, id, signal).then(
      (reply) => {
        if (signal.aborted) return;
        learn(reply.receipt);
        setLatest('known');
      },
      () => signal.aborted || setLatest('failed'),
    );
    return () => interest.abort();
  }, [id, token, leaving, learn]);

  return { receipt, latest, learn };
}
