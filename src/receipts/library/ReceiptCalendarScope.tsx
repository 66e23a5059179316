/*
 * Turns the receipts and unpaid bills of one month into day markers for a calendar, and decides
 * what a pressed day does. Receipts come from `useReceiptGallery` and bills from `useDueBills`.
 * Both are reduced to day numbers for the calendar, but are matched by full date for the day
 * sheet. The calendar stays disabled until receipts are there, since an empty day can't be told
 * apart before that.
 */
import { useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PrimaryAction } from '@/src/design/actionButtons';
import { useMobileStyles } from '@/src/design/appearance';
import { calendarDate } from '@/src/design/calendarDays';
import { MonthCalendar } from '@/src/design/MonthCalendar';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useBills } from '@/src/sync/BillsProvider';
import { calendarReceiptDay } from '../receiptDays';
import { type DueBill, ReceiptDaySheet } from './ReceiptDaySheet';
import { useReceiptGallery } from './useReceiptGallery';

/**
 * Takes the text after "YYYY-MM-", so "2025-03-05" gives 5.
 */
const getDayOfMonth = (day: string) => Number(day.slice(8));

/** Shows the receipts and the due bills of one month in a calendar. */
export function ReceiptCalendarScope({ month }: { month: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const router = useRouter();
  const { rows, stale, failed, reload } = useReceiptGallery(month);
  const dueBills = useDueBills(month);
  const [selectedDay, setSelectedDay] = useState<number | null>(null);
  // Kept apart from the selected day, so closing the sheet leaves the day selected in the
  // calendar.
  const [isSheetOpen, setIsSheetOpen] = useState(false);

  const dayMarkers = useMemo(() => {
    // Without rows the list is empty, so no day is marked as having receipts.
    const receiptDays = (rows ?? []).map(({ day, thumbnailUri }) => ({
      day: getDayOfMonth(day),
      thumbnailUri,
    }));
    // Every receipt marks its day, but only one with a thumbnail adds a picture. If several
    // receipts of a day have thumbnails, the last one in `rows` is shown, because a later map
    // entry replaces an earlier one.
    return {
      activeDays: new Set(receiptDays.map(({ day }) => day)),
      thumbnails: new Map(
        receiptDays.flatMap(({ day, thumbnailUri }) => (thumbnailUri ? [[day, thumbnailUri]] : [])),
      ),
    };
  }, [rows]);
  const daysWithDueBills = useMemo(() => new Set(dueBills.map(({ day }) => getDayOfMonth(day))), [dueBills]);

  const selectDay = (pressedDay: number | null) => {
    // Null stands for the day that is already selected. It stays selected, and its sheet can be
    // opened again.
    const day = pressedDay ?? selectedDay;
    // Without rows, a day with receipts would look empty and open the capture screen by mistake.
    if (day === null || !rows) return;
    setSelectedDay(day);
    // A day with a receipt or a due bill opens the sheet. Any other day goes straight to the
    // capture screen with its date: day 7 of "2025-03" passes "2025-03-07".
    if (dayMarkers.activeDays.has(day) || daysWithDueBills.has(day)) setIsSheetOpen(true);
    else router.push(routes.captureOnDate(calendarDate(month, day)));
  };

  // The full date is compared with the `day` of bills and receipts below, so a row from another
  // month with the same day number isn't listed.
  const selectedDate = selectedDay === null ? null : calendarDate(month, selectedDay);
  return (
    <View aria-busy={!rows && !failed} style={styles.scope}>
      <TandryText accessibilityRole="header" style={styles.title}>
        Lịch hóa đơn
      </TandryText>
      <TandryText style={styles.hint}>Chạm ngày để xem hóa đơn. Dấu !: có khoản đến hạn.</TandryText>
      {stale ? (
        <TandryText accessibilityLiveRegion="polite" style={styles.hint}>
          Đang xem hóa đơn đã lưu trên máy. Ảnh chưa tải trước đó cần kết nối mạng.
        </TandryText>
      ) : null}
      {failed ? (
        <>
          <TandryText accessibilityLiveRegion="polite" style={styles.error}>
            Chưa tải được hóa đơn. Hãy thử lại trước khi chọn ngày.
          </TandryText>
          <PrimaryAction label="Tải lại hóa đơn" onPress={reload} />
        </>
      ) : null}
      <View style={!rows && styles.loading}>
        <MonthCalendar
          receiptMode
          month={month}
          selected={selectedDay}
          onSelect={selectDay}
          disabled={!rows}
          warningDays={daysWithDueBills}
          {...dayMarkers}
        />
      </View>
      <ReceiptDaySheet
        date={selectedDate}
        visible={isSheetOpen}
        onClose={() => setIsSheetOpen(false)}
        bills={dueBills.filter(({ day }) => day === selectedDate)}
        receipts={(rows ?? []).filter(({ day }) => day === selectedDate)}
      />
    </View>
  );
}

/**
 * Returns the bills that still have to be paid in the month, each with its due day added.
 */
function useDueBills(month: string): DueBill[] {
  const { bills } = useBills();
  return useMemo(
    () =>
      bills.flatMap((bill) => {
        // Paid and deleted bills get no day, and so never mark the calendar.
        const isDue = !bill.deletedAt && (bill.status === 'pending' || bill.status === 'overdue');
        const day = isDue ? calendarReceiptDay({}, bill.dueAt) : null;
        // The day starts with its month, so "2025-03-20" belongs to "2025-03". A bill without a
        // day is dropped here as well.
        return day?.startsWith(month) ? [{ ...bill, day }] : [];
      }),
    [bills, month],
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    scope: { gap: 12, marginTop: 20 },
    title: { ...figmaType.titleSection, color: colors.text },
    hint: { ...figmaType.bodySmall, color: colors.muted },
    loading: { opacity: 0.5 },
    error: { ...figmaType.bodyStrong, color: colors.danger },
  });
