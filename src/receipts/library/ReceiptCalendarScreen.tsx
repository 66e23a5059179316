/*
 * Chooses the month that the calendar opens with, and lets the user move away from it. A valid
 * month in the route wins over the current month. `MonthView` then keeps the shown month in its
 * own state, and gives the calendar a key per month, so a selected day or open sheet isn't carried
 * over to another month.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/src/design/appearance';
import { shiftCalendarMonth } from '@/src/design/calendarDays';
import { MonthSwitcher } from '@/src/design/MonthSwitcher';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TopAppBar } from '@/src/design/TopAppBar';
import { useTextParams } from '@/src/design/useTextParams';
import { formatMonthInWords } from '@/src/i18n/formatDateInWords';
import { useTranslation } from '@/src/i18n/translator';
import { isMonth, transactionMonthAt } from '@/src/ledger/months';
import { requireOwner } from '@/src/session/requireOwner';
import { useTimeZone } from '@/src/sync/useTimeZone';
import { ReceiptCalendarScope } from './ReceiptCalendarScope';

/** Shows a calendar with receipts. The user can switch to other months. */
export const ReceiptCalendarScreen = requireOwner(function ReceiptCalendarScreen() {
  const { month } = useTextParams(['month']);
  // The month depends on the time zone: 18:00 UTC on 31 May is already June at UTC+7.
  const currentMonth = transactionMonthAt(new Date().toISOString(), useTimeZone());

  const requestedMonth = isMonth(month) ? month : null;
  // State reads `startMonth` only when the view is first created. The key creates a new view when
  // the route asks for another month, which would otherwise be ignored.
  return <MonthView key={requestedMonth} startMonth={requestedMonth ?? currentMonth} />;
});

function MonthView({ startMonth }: { startMonth: string }) {
  const { t } = useTranslation('overview');
  const { language } = useAppTheme();
  // Changes with the arrows, while `startMonth` stays the same. Pressing the label therefore
  // returns to the month that the view opened with.
  const [month, setMonth] = useState(startMonth);
  return (
    <TandryScreen>
      <TopAppBar title={t('receiptCalendarTitle')} illustration="receipt" />
      <View style={styles.months}>
        <MonthSwitcher
          label={formatMonthInWords(month, language)}
          prevLabel={t('previous')}
          nextLabel={t('next')}
          onPrev={() => setMonth(shiftCalendarMonth(month, -1))}
          onNext={() => setMonth(shiftCalendarMonth(month, 1))}
          onLabel={() => setMonth(startMonth)}
        />
      </View>
      <ReceiptCalendarScope key={month} month={month} />
    </TandryScreen>
  );
}

const styles = StyleSheet.create({ months: { alignItems: 'center' } });
