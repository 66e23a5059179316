import { useEffect, useState } from 'react';
import { onForegroundChange } from '@/src/platform/device';

/** Lets the user show or hide amounts. They are hidden again when the app goes to the background. */
export function useAmountsVisible() {
  const [amountsVisible, setAmountsVisible] = useState(false);
  useEffect(() => onForegroundChange((foreground) => foreground || setAmountsVisible(false)), []);
  return { amountsVisible, toggleAmounts: () => setAmountsVisible((previous) => !previous) };
}
