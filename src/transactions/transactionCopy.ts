import { useMemo } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { getTexts, type TextKey } from '@/src/i18n/catalog';
import { formatMoney, localeFor } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { type Translate, translator, type ValidKey } from '@/src/i18n/translator';

export type TransactionTextKey = TextKey<'transactionScreens'>;
type TextValues = Record<string, string | number | null | undefined>;

/** Returns a text in the given language. `values` replace the placeholders in the text. */
export function figmaCopy(
  language: string | undefined,
  key: TransactionTextKey,
  values: TextValues = {},
): string {
  const screenTexts = getTexts('transactionScreens');
  const translations = (values.count === 1 && screenTexts[`${key}_one`]) || screenTexts[key];
  const text = translations?.[language === 'en' ? 'en' : 'vi'] ?? '';
  return text.replace(/\{\{(\w+)\}\}/g, (_, name: string) =>
    Object.hasOwn(values, name) ? String(values[name] ?? '') : '',
  );
}

export function useFigmaCopy(): (key: TransactionTextKey, values?: TextValues) => string {
  const { language } = useAppTheme();
  return useMemo(() => (key, values) => figmaCopy(language, key, values), [language]);
}

/** A message for the user. */
export type TransactionNotice =
  | string
  | {
      key: string;
      values?: TextValues;
      /** An amount that is shown in the message. */
      money?: number;
      /** Currency of `money`. The default is VND. */
      currency?: string;
    };

export function renderTransactionNotice(
  notice: TransactionNotice,
  language: Language,
  translate: Translate<'transactions'>,
  values?: TextValues,
): string {
  if (typeof notice === 'string') return translate(notice, values);
  const { key, money, currency = 'VND' } = notice;
  return translate(key, {
    ...notice.values,
    ...(money !== undefined && { amount: formatMoney(money, language, currency) }),
  });
}

/** Returns functions that translate texts and format amounts in the user's language. */
export function useTransactionCopy() {
  const { language } = useAppTheme();
  return useMemo(() => {
    const translate = translator('transactions', language);
    return {
      tx: <Key extends string>(
        notice: ValidKey<Key, 'transactions'> | Exclude<TransactionNotice, string>,
        values?: TextValues,
      ) => renderTransactionNotice(notice, language, translate, values),
      locale: localeFor(language),
      money: (amount: number, currency = 'VND') => formatMoney(amount, language, currency),
    };
  }, [language]);
}
