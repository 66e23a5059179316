import { Redirect } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/src/design/appearance';
import { shiftCalendarMonth } from '@/src/design/calendarDays';
import { MonthSwitcher } from '@/src/design/MonthSwitcher';
import { routes } from '@/src/design/routes';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TopAppBar } from '@/src/design/TopAppBar';
import { useTextParams } from '@/src/design/useTextParams';
import { monthText } from '@/src/i18n/dateText';
import { useTranslation } from '@/src/i18n/translator';
import { isMonth, transactionMonthAt } from '@/src/ledger/months';
import { useAuth } from '@/src/session/useAuth';
import { useTimeZone } from '@/src/sync/useTimeZone';
import { ReceiptCalendarScope } from './ReceiptCalendarScope';

/** All receipts by their days, a month at a time. */
export function ReceiptCalendarScreen() {
  const { session, localMode } = useAuth();
  const { month } = useTextParams(['month']);
  const current = transactionMonthAt(new Date().toISOString(), useTimeZone());
  if (!session && !localMode) return <Redirect href={routes.login} />;

  const asked = isMonth(month) ? month : null;
  return (
    <Calendar key={asked} startMonth={asked ?? current} owner={localMode ? 'guest' : session!.user.id} />
  );
}

function Calendar({ startMonth, owner }: { startMonth: string; owner: string }) {
  const { t } = useTranslation('overview');
  const { language } = useAppTheme();
  const [month, setMonth] = useState(startMonth);
  return (
    <TandryScreen>
      <TopAppBar title={t('receiptCalendarTitle')} illustration="receipt" />
      <View style={styles.months}>
        <MonthSwitcher
          label={monthText(month, language)}
          prevLabel={t('previous')}
          nextLabel={t('next')}
          onPrev={() => setMonth(shiftCalendarMonth(month, -1))}
          onNext={() => setMonth(shiftCalendarMonth(month, 1))}
          onLabel={() => setMonth(startMonth)}
        />
      </View>
      <ReceiptCalendarScope key={`${owner}:${month}`} month={month} />
    </TandryScreen>
  );
}

const styles = StyleSheet.create({ months: { alignItems: 'center' } });
