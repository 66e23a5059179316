import { type Href, useFocusEffect, useRouter } from 'expo-router';
import { useCallback } from 'react';

/** In place of a record that isn't there: back to its list. A redirect would lay one more list upon the one below. */
export function LeaveFor({ list }: { list: Href }) {
  const router = useRouter();
  useFocusEffect(useCallback(() => router.dismissTo(list), [router, list]));
  return null;
}
