import { type Href, useFocusEffect, useRouter } from 'expo-router';
import { useCallback } from 'react';

/** Returns to the list if a record doesn't exist. */
export function RedirectToList({ listRoute }: { listRoute: Href }) {
  const router = useRouter();
  useFocusEffect(useCallback(() => router.dismissTo(listRoute), [router, listRoute]));
  return null;
}
