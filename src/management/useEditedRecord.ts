import { useState } from 'react';

/**
 * A record as long as it is listed, and for as long as there is reason to keep it: another phone may archive it while
 * somebody types, and what they typed must not go with it.
 */
export function useKept<Item>(listed: Item | undefined, hasReason: boolean): Item | undefined {
  const [seen, setSeen] = useState(listed);
  if (listed && listed !== seen) setSeen(listed);
  return listed ?? (hasReason ? seen : undefined);
}
