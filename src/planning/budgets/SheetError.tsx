import { useState } from 'react';
import { useIsMounted } from '@/src/design/useIsMounted';
import type { Namespace } from '@/src/i18n/catalog';
import { useTranslation } from '@/src/i18n/translator';
import { FormError } from '@/src/management/FormFooter';

/** A sentence to show, wherever the person is by then. */
export interface Notice {
  ns: Namespace;
  key: string;
}

/** What all sheets of the pockets are given. */
export interface SheetProps {
  /** One thing at a time, whichever sheet it was asked for in. */
  action: { busy: boolean; run: (step: () => Promise<void>) => void };
  onClose: () => void;
  /** For the page below. */
  onNews: (notice: Notice) => void;
}

/** Why something was not done: the sheet says it, or the page, once the person has closed the sheet. */
export function useSheetError(onNews: SheetProps['onNews']) {
  const isOpen = useIsMounted();
  const [error, setError] = useState<Notice | null>(null);
  const fail = (notice: Notice) => (isOpen() ? setError(notice) : onNews(notice));
  return { error, fail, forget: () => setError(null) };
}

export function SheetError({ error }: { error: Notice | null }) {
  const { t } = useTranslation('budgets');
  return error ? <FormError>{t(error.key, { ns: error.ns })}</FormError> : null;
}
