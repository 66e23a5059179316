import { formatCalendarDate, localCalendarDay } from '@/src/i18n/format';
import { i18n, translator } from '@/src/i18n/translator';
import { askUser } from '@/src/platform/questions';
import type { ConfirmMissingPhotos } from '../packPhotos';

const maxListedPhotos = 5;

/** Lists the photos that can't be read, and asks whether to create the backup without them. */
export const confirmMissingPhotos: ConfirmMissingPhotos = async (photos) => {
  const t = translator('restore', i18n.language);
  const count = photos.length;
  const photoDescriptions = photos.slice(0, maxListedPhotos).map(({ title, date }) => {
    const day = date.includes('T') ? localCalendarDay(new Date(date)) : date;
    return t('photoOf', { title, date: formatCalendarDate(day, i18n.language) });
  });
  const morePhotosText = count > maxListedPhotos ? [t('morePhotos', { count: count - maxListedPhotos })] : [];
  const answer = await askUser({
    title: t('unreadablePhotos', { count }),
    message: [...photoDescriptions, ...morePhotosText, '', t('withoutPhotos', { count })].join('\n'),
    answers: [
      { id: 'keep', label: t('Hủy', { ns: 'common' }), role: 'cancel' },
      { id: 'go-on', label: t('makeWithoutPhotos') },
    ],
  });
  return answer === 'go-on';
};
