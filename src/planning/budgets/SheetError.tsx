import { useState } from 'react';
import { useIsMounted } from '@/src/design/useIsMounted';
import type { Namespace } from '@/src/i18n/catalog';
import { useTranslation } from '@/src/i18n/translator';
import { FormError } from '@/src/management/FormFooter';

/** A message for the user, as a translation key. */
export interface SheetMessage {
  ns: Namespace;
  messageKey: string;
}

/** The props that all budget sheets have in common. */
export interface SheetProps {
  /** Runs one action at a time. `busy` is true while an action is running. */
  action: { busy: boolean; run: (task: () => Promise<void>) => void };
  onClose: () => void;
  /** Shows a message outside the sheet. */
  onMessage: (message: SheetMessage) => void;
}

/** Shows an error in the sheet, or on the screen if the sheet is closed. */
export function useSheetError(onMessage: SheetProps['onMessage']) {
  const isMounted = useIsMounted();
  const [error, setError] = useState<SheetMessage | null>(null);
  const showError = (message: SheetMessage) => (isMounted() ? setError(message) : onMessage(message));
  return { error, showError, clearError: () => setError(null) };
}

export function SheetError({ error }: { error: SheetMessage | null }) {
  const { t } = useTranslation('budgets');
  return error ? <FormError>{t(error.messageKey, { ns: error.ns })}</FormError> : null;
}
