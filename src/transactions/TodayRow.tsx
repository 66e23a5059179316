import { useAppTheme } from '@/src/design/appearance';
import { dateText } from '@/src/i18n/dateText';
import { FormRow } from './flowKit';
import { useFigmaCopy } from './transactionCopy';

/** The date of what is always recorded as of now. */
export function TodayRow() {
  const { language } = useAppTheme();
  const copy = useFigmaCopy();
  const date = dateText(new Date(), language, undefined, 'numbers');
  return (
    <FormRow last icon="calendar-month-outline" label={copy('rowDate')} value={`${copy('today')}, ${date}`} />
  );
}
