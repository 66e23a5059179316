import { useMemo, useSyncExternalStore } from 'react';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { getTexts, type Namespace, type TextKey } from './catalog';
import type { Language } from './languages';

type Params<Name extends Namespace> = Record<string, string | number | null | undefined> & {
  /** Replaces {{count}} in the text, and selects the singular or plural form. */
  count?: number;
  /** The namespace of the text key. */
  ns?: Name;
  /** The text to return if the key doesn't exist. */
  defaultValue?: string;
};

/** Makes the compiler reject text keys that don't exist. */
export type ValidKey<Key extends string, Name extends Namespace> =
  Key extends TextKey<Name> ? Key : Record<never, 1> extends Record<Key, 1> ? Key : TextKey<Name>;

export type Translate<DefaultNamespace extends Namespace> = <
  Key extends string,
  Name extends Namespace = DefaultNamespace,
>(
  key: ValidKey<Key, Name>,
  params?: Params<Name>,
) => string;

/** Returns a function that translates text keys. If there is no English text, it returns the Vietnamese one. */
export function translator<DefaultNamespace extends Namespace>(
  namespace: DefaultNamespace,
  language: Language,
): Translate<DefaultNamespace> {
  return (key: string, params: Params<Namespace> = {}) => {
    const namespaceTexts = getTexts(params.ns ?? namespace);
    const pluralText =
      params.count === undefined
        ? undefined
        : getOwnValue(namespaceTexts, `${key}_${params.count === 1 ? 'one' : 'other'}`);
    const text = pluralText ?? getOwnValue(namespaceTexts, key);
    return fillPlaceholders(text ? (text[language] ?? text.vi ?? key) : (params.defaultValue ?? key), params);
  };
}

/** Replaces placeholders such as {{name}} with values. */
function fillPlaceholders(text: string, params: Params<Namespace>): string {
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) => {
    const value = getOwnValue(params, name);
    return value === undefined ? placeholder : String(value ?? '');
  });
}

/** Ignores inherited properties such as "constructor". */
function getOwnValue<Value>(record: Record<string, Value>, key: string): Value | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined;
}

const languageStore = createSnapshotStore<Language>('vi');

/** The current language of the app. Only `AppAppearanceProvider` changes it. */
export const i18n = {
  get language() {
    return languageStore.snapshot();
  },
  setLanguage: languageStore.publish,
  subscribe: languageStore.subscribe,
};

/** Returns a function that translates text keys into the current language. */
export function useTranslation<DefaultNamespace extends Namespace>(namespace: DefaultNamespace) {
  const currentLanguage = useSyncExternalStore(languageStore.subscribe, languageStore.snapshot);
  const t = useMemo(() => translator(namespace, currentLanguage), [namespace, currentLanguage]);
  return { t, i18n };
}
