/*
 * Shows a switch for the owner's consent to sending receipt photos. The stored choice is read each
 * time the screen gets focus, and a new choice is saved before the switch shows it.
 */
import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { SwitchRow } from '@/src/design/SwitchRow';
import { useTranslation } from '@/src/i18n/translator';
import { readAiConsent, saveAiConsent } from '@/src/receipts/capture/aiConsent';

interface AiConsentRowProps {
  owner: string;
  setStatus: (status: string | null) => void;
}

/** Lets the user allow the app to send photos of receipts to the AI. */
export function AiConsentRow({ owner, setStatus }: AiConsentRowProps) {
  const { t } = useTranslation('profile');
  const [isAllowed, setAllowed] = useState(false);
  // Starts as true, so the switch can't be changed before the stored choice is known.
  const [busy, setBusy] = useState(true);

  useFocusEffect(
    useCallback(() => {
      // Cleared when the screen loses focus or the owner changes, so a late answer can't overwrite
      // newer state.
      let isScreenFocused = true;
      setBusy(true);
      readAiConsent(owner).then((storedConsent) => {
        if (!isScreenFocused) return;
        // Only a stored `true` counts as consent; a missing answer leaves the switch off.
        setAllowed(storedConsent === true);
        setBusy(false);
      });
      return () => {
        isScreenFocused = false;
      };
    }, [owner]),
  );

  const onValueChange = async (allow: boolean) => {
    setBusy(true);
    setStatus(null);
    try {
      await saveAiConsent(owner, allow);
      // Comes after the save, so a failed save leaves the switch as it was.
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
      value={isAllowed}
      disabled={busy}
      onValueChange={onValueChange}
    />
  );
}
