import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { SwitchRow } from '@/src/design/SwitchRow';
import { useTranslation } from '@/src/i18n/translator';
import { readAiConsent, saveAiConsent } from '@/src/receipts/capture/aiConsent';

interface AiReadingRowProps {
  owner: string;
  setStatus: (status: string | null) => void;
}

/** Whether receipt photos may be sent to the AI. The camera asks the same, so each visit looks anew. */
export function AiReadingRow({ owner, setStatus }: AiReadingRowProps) {
  const { t } = useTranslation('profile');
  const [allowed, setAllowed] = useState(false);
  const [busy, setBusy] = useState(true);

  useFocusEffect(
    useCallback(() => {
      let here = true;
      setBusy(true);
      readAiConsent(owner).then((stored) => {
        if (!here) return;
        setAllowed(stored === true);
        setBusy(false);
      });
      return () => {
        here = false;
      };
    }, [owner]),
  );

  const onValueChange = async (allow: boolean) => {
    setBusy(true);
    setStatus(null);
    try {
      await saveAiConsent(owner, allow);
      setAllowed(allow);
    } catch {
      setStatus('Chưa lưu được tùy chọn OCR.');
    }
    setBusy(false);
  };

  return (
    <SwitchRow
      icon="camera"
      title={t('Cho phép gửi ảnh hóa đơn đến Gemini')}
      accessibilityLabel={t('Đọc hóa đơn bằng Gemini')}
      value={allowed}
      disabled={busy}
      onValueChange={onValueChange}
    />
  );
}
