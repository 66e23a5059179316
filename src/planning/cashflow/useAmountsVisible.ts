import { useEffect, useState } from 'react';
import { onForegroundChange } from '@/src/platform/device';

/** Whether amounts are shown. They hide again as soon as the person leaves the app. */
export function useRevealed() {
  const [revealed, setRevealed] = useState(false);
  useEffect(() => onForegroundChange((foreground) => foreground || setRevealed(false)), []);
  return { revealed, toggle: () => setRevealed((before) => !before) };
}
