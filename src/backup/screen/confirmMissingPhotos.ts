import { formatCalendarDate, localCalendarDay } from '@/src/i18n/format';
import { i18n, translator } from '@/src/i18n/translator';
import { ask } from '@/src/platform/questions';
import type { GoOnWithout } from '../packPhotos';

const mostNamed = 5;

/** Names the photos that can't be read, and asks whether to make the backup all the same. */
export const askWithoutPhotos: GoOnWithout = async (photos) => {
  const t = translator('restore', i18n.language);
  const count = photos.length;
  const named = photos.slice(0, mostNamed).map(({ title, date }) => {
    const day = date.includes('T') ? localCalendarDay(new Date(date)) : date;
    return t('photoOf', { title, date: formatCalendarDate(day, i18n.language) });
  });
  const more = count > mostNamed ? [t('morePhotos', { count: count - mostNamed })] : [];
  const answer = await ask({
    title: t('unreadablePhotos', { count }),
    message: [...named, ...more, '', t('withoutPhotos', { count })].join('\n'),
    answers: [
      { id: 'keep', label: t('Hủy', { ns: 'common' }), role: 'cancel' },
      { id: 'go-on', label: t('makeWithoutPhotos') },
    ],
  });
  return answer === 'go-on';
};
