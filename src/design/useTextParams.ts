/*
 * Picks the named search parameters that are single strings; a missing one, or a repeated one that
 * arrives as an array, is left out.
 */
import { useLocalSearchParams } from 'expo-router';

/** Returns the URL parameters with these names. */
export function useTextParams<Name extends string>(names: readonly Name[]): Partial<Record<Name, string>> {
  const searchParams = useLocalSearchParams();
  const textParams: Partial<Record<Name, string>> = {};
  for (const name of names) {
    const value = searchParams[name];
    if (typeof value === 'string') textParams[name] = value;
  }
  return textParams;
}
