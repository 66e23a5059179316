import { useMemo, useSyncExternalStore } from 'react';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { type Namespace, type TextKey, textsOf } from './catalog';
import type { Language } from './languages';

type Params<Name extends Namespace> = Record<string, string | number | null | undefined> & {
  /** Chooses between the "_one" and the "_other" text of a key, and fills {{count}}. */
  count?: number;
  /** Looks in another namespace for this one text. */
  ns?: Name;
  /** Shown instead of the key when the namespace lacks it. */
  defaultValue?: string;
};

/**
 * A key that is written out must be there. One that is worked out is only known when the app runs: a record with such
 * names may be empty.
 */
export type Written<Key extends string, Name extends Namespace> =
  Key extends TextKey<Name> ? Key : Record<never, 1> extends Record<Key, 1> ? Key : TextKey<Name>;

export type Translate<Own extends Namespace> = <Key extends string, Name extends Namespace = Own>(
  key: Written<Key, Name>,
  params?: Params<Name>,
) => string;

/** The words of one namespace in one language. What nobody has put into English yet is shown in Vietnamese. */
export function translator<Own extends Namespace>(namespace: Own, language: Language): Translate<Own> {
  return (key: string, params: Params<Namespace> = {}) => {
    const texts = textsOf(params.ns ?? namespace);
    const plural =
      params.count === undefined ? undefined : own(texts, `${key}_${params.count === 1 ? 'one' : 'other'}`);
    const text = plural ?? own(texts, key);
    return fill(text ? (text[language] ?? text.vi ?? key) : (params.defaultValue ?? key), params);
  };
}

/** Callers format money and dates first. A name that looks like a placeholder itself is left as it is. */
function fill(text: string, params: Params<Namespace>): string {
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) => {
    const value = own(params, name);
    return value === undefined ? placeholder : String(value ?? '');
  });
}

/** A wallet may well be called "constructor". */
function own<Value>(record: Record<string, Value>, key: string): Value | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined;
}

const spoken = createSnapshotStore<Language>('vi');

/** The language that the app speaks. The appearance provider decides it; everybody else reads it. */
export const i18n = {
  get language() {
    return spoken.snapshot();
  },
  switchTo: spoken.publish,
  subscribe: spoken.subscribe,
};

/** The words of a namespace in the app's language. Whoever asks is drawn again when the language changes. */
export function useTranslation<Own extends Namespace>(namespace: Own) {
  const current = useSyncExternalStore(spoken.subscribe, spoken.snapshot);
  const t = useMemo(() => translator(namespace, current), [namespace, current]);
  return { t, i18n };
}
