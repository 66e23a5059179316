import { useEffect, useEffectEvent, useState } from 'react';
import type { PendingReceiptDraft } from '@/src/receipts/drafts/pendingDraft';
import { getPendingReceiptDraft } from '@/src/receipts/drafts/pendingDrafts';

interface DraftHappenings {
  onLoaded: (draft: PendingReceiptDraft) => void;
  onMissing: (notice: string) => void;
}

/** The captured receipt that this entry is to take along, if there is one. */
export function useReceiptDraft(
  id: string | undefined,
  owner: string | null,
  { onLoaded, onMissing }: DraftHappenings,
) {
  const [draft, setDraft] = useState<PendingReceiptDraft | null>(null);
  const [loading, setLoading] = useState(Boolean(id));
  const loaded = useEffectEvent(onLoaded);
  const missing = useEffectEvent(onMissing);

  useEffect(() => {
    if (!id || !owner) return;
    let wanted = true;
    const load = async () => {
      const found = await getPendingReceiptDraft(id, owner).catch(() => undefined);
      if (!wanted) return;
      setLoading(false);
      if (found) {
        setDraft(found);
        loaded(found);
      } else {
        const gone = found === null;
        missing(gone ? 'Bản nháp hóa đơn không còn trên thiết bị.' : 'Không đọc được bản nháp hóa đơn.');
      }
    };
    void load();
    return () => {
      wanted = false;
    };
  }, [id, owner]);

  return { draft, setDraft, loading };
}
