import { useEffect, useState } from 'react';
import { onForegroundChange } from '@/src/platform/device';

/** The time, told anew each minute, on return to the app, and with `news`: what was recorded just now must count. */
export function useNow(news: unknown): Date {
  const [told, setTold] = useState(() => ({ now: new Date(), news }));
  useEffect(() => {
    const tell = () => setTold((before) => ({ ...before, now: new Date() }));
    const timer = setInterval(tell, 60_000);
    const stopListening = onForegroundChange((foreground) => foreground && tell());
    return () => {
      clearInterval(timer);
      stopListening();
    };
  }, []);
  if (told.news === news) return told.now;
  const now = new Date();
  setTold({ now, news });
  return now;
}
