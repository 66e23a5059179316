import { useLocalSearchParams } from 'expo-router';

/** The search parameters of these names. A link may repeat one or leave it out: only a plain text counts. */
export function useTextParams<Name extends string>(names: readonly Name[]): Partial<Record<Name, string>> {
  const search = useLocalSearchParams();
  const texts: Partial<Record<Name, string>> = {};
  for (const name of names) {
    const value = search[name];
    if (typeof value === 'string') texts[name] = value;
  }
  return texts;
}
