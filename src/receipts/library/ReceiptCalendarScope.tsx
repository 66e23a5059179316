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

const dayNumber = (day: string) => Number(day.slice(8));

/** The receipts and due bills of one month. Its words are Vietnamese in every language. */
export function ReceiptCalendarScope({ month }: { month: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const router = useRouter();
  const { rows, stale, failed, reload } = useReceiptGallery(month);
  const bills = useDueBills(month);
  const [selected, setSelected] = useState<number | null>(null);
  const [open, setOpen] = useState(false);

  const marks = useMemo(() => {
    const days = (rows ?? []).map(({ day, thumbnailUri }) => ({ day: dayNumber(day), thumbnailUri }));
    return {
      activeDays: new Set(days.map(({ day }) => day)),
      thumbnails: new Map(
        days.flatMap(({ day, thumbnailUri }) => (thumbnailUri ? [[day, thumbnailUri]] : [])),
      ),
    };
  }, [rows]);
  const warningDays = useMemo(() => new Set(bills.map(({ day }) => dayNumber(day))), [bills]);

  const choose = (pressed: number | null) => {
    const day = pressed ?? selected;
    if (day === null || !rows) return;
    setSelected(day);
    if (marks.activeDays.has(day) || warningDays.has(day)) setOpen(true);
    else router.push(routes.captureOnDate(calendarDate(month, day)));
  };

  const date = selected === null ? null : calendarDate(month, selected);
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
      <View style={!rows && styles.waiting}>
        <MonthCalendar
          receiptMode
          month={month}
          selected={selected}
          onSelect={choose}
          disabled={!rows}
          warningDays={warningDays}
          {...marks}
        />
      </View>
      <ReceiptDaySheet
        date={date}
        visible={open}
        onClose={() => setOpen(false)}
        bills={bills.filter(({ day }) => day === date)}
        receipts={(rows ?? []).filter(({ day }) => day === date)}
      />
    </View>
  );
}

function useDueBills(month: string): DueBill[] {
  const { bills } = useBills();
  return useMemo(
    () =>
      bills.flatMap((bill) => {
        const isDue = !bill.deletedAt && (bill.status === 'pending' || bill.status === 'overdue');
        const day = isDue ? calendarReceiptDay({}, bill.dueAt) : null;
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
    waiting: { opacity: 0.5 },
    error: { ...figmaType.bodyStrong, color: colors.danger },
  });
