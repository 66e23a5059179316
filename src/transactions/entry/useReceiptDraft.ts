import { useEffect, useEffectEvent, useState } from 'react';
import type { PendingReceiptDraft } from '@/src/receipts/drafts/pendingDraft';
import { getPendingReceiptDraft } from '@/src/receipts/drafts/pendingDrafts';
import { endOfSave, type SavedReceipt } from '../receiptSave/savesUnderWay';

interface DraftHappenings {
  onLoaded: (draft: PendingReceiptDraft) => void;
  onMissing: (notice: string) => void;
  /** It was being saved when the form was opened, and is saved now. */
  onSaved: (saved: SavedReceipt) => void;
}

/** The captured receipt that this entry is to take along, if there is one. */
export function useReceiptDraft(
  id: string | undefined,
  owner: string | null,
  { onLoaded, onMissing, onSaved }: DraftHappenings,
) {
  const [draft, setDraft] = useState<PendingReceiptDraft | null>(null);
  const [loading, setLoading] = useState(Boolean(id));
  const loaded = useEffectEvent(onLoaded);
  const missing = useEffectEvent(onMissing);
  const finished = useEffectEvent(onSaved);

  useEffect(() => {
    if (!id || !owner) return;
    let wanted = true;
    const load = async () => {
      const saved = await endOfSave(id);
      if (saved) {
        if (wanted) finished(saved);
        return;
      }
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
