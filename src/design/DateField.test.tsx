/*
 * Tests DateField through its calendar, from opening to confirming, and MonthCalendar alone for
 * its spoken labels. The clock is fixed, so "today" and "yesterday" have known dates.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { DateField } from './DateField';
import { MonthCalendar } from './MonthCalendar';

// Months count from 0, so this is 1 March 2024 and yesterday is the leap day. The two real
// functions let pending promises finish while timers are fake.
beforeEach(() =>
  jest.useFakeTimers({ now: new Date(2024, 2, 1, 9), doNotFake: ['nextTick', 'setImmediate'] }),
);
afterEach(() => jest.useRealTimers());

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

/**
 * Opens the calendar and returns the mock. The pattern matches only the start of the name, because
 * the rest depends on the value.
 */
async function open(value: string) {
  const onChange = jest.fn();
  await renderScreen(<DateField label="Ngày trả" value={value} onChange={onChange} />);
  await fireEvent.press(screen.getByRole('button', { name: /^Ngày trả: / }));
  return onChange;
}

test('changes the date only after the user confirms it', async () => {
  const onChange = await open('2024-01-31');
  // From 31 January this must lead to February, although February has no 31st.
  await press('Tháng sau trên lịch');
  expect(screen.getByText('Tháng 2/2024')).toBeTruthy();
  await press('Ngày 29 tháng 2');
  // Pressing the selected day again must not remove it: the confirm button still has to offer the
  // 29th.
  await press('Ngày 29 tháng 2');
  expect(onChange).not.toHaveBeenCalled();
  await press('Chọn ngày 29/02/2024');
  expect(onChange.mock.calls).toEqual([['2024-02-29']]);
  expect(screen.queryByText('Tháng 2/2024')).toBeNull();
});

test.each(['', '2024-3-1', '2024-13-05'])(
  'opens the calendar with the current month if the date is invalid: "%s"',
  async (value) => {
    // "Yesterday" gives 29 February, in the month before the current one.
    const onChange = await open(value);
    await press('Hôm qua');
    await press('Chọn ngày 29/02/2024');
    expect(onChange).toHaveBeenCalledWith('2024-02-29');
  },
);

test('selects no day in the calendar if the date does not exist', async () => {
  // The month is valid even though the day isn't, so the calendar still opens in February.
  await open('2024-02-31');
  expect(screen.getByText('Tháng 2/2024')).toBeTruthy();
  expect(screen.queryByRole('button', { selected: true })).toBeNull();
});

test('tells screen readers which days have bills or receipts', async () => {
  const onSelect = jest.fn();
  await renderScreen(
    <MonthCalendar
      month="2024-03"
      activeDays={new Set([5])}
      warningDays={new Set([5])}
      selected={5}
      onSelect={onSelect}
      receiptMode
    />,
  );
  // Day 5 is already selected, so pressing it reports null. Day 6 has no receipt, so its label
  // offers scanning.
  await press('Ngày 5 tháng 3, có hóa đơn cần thanh toán, có hóa đơn');
  await press('Ngày 6 tháng 3, quét hóa đơn');
  expect(onSelect.mock.calls).toEqual([[null], [6]]);
});
