import { parseScenarioMoney } from './calculateCashflow';
import { type CashflowSchedule, parseSchedule } from './schedules';

/** The values of the schedule form, not validated yet. */
export interface ScheduleForm {
  amount: string;
  currency: string;
  frequency: CashflowSchedule['frequency'];
  startDay: string;
  endDay: string;
  active: boolean;
  /** Empty if no wallet is selected. */
  walletId: string;
}

export const createEmptyScheduleForm = (startDay: string, currency: string): ScheduleForm => ({
  amount: '',
  currency,
  frequency: 'monthly',
  startDay,
  endDay: '',
  active: true,
  walletId: '',
});

export const toScheduleForm = ({ id: _, ...schedule }: CashflowSchedule): ScheduleForm => ({
  endDay: '',
  walletId: '',
  ...schedule,
  amount: String(schedule.amount),
});

/** Converts the form to a schedule. Throws if a field is invalid. */
export function parseScheduleForm(id: string, form: ScheduleForm): CashflowSchedule {
  const { amount, startDay, endDay, walletId, ...others } = form;
  return parseSchedule({
    ...others,
    id,
    amount: parseScenarioMoney(amount.trim()),
    startDay: startDay.trim(),
    endDay: endDay.trim(),
    walletId: walletId || undefined,
  });
}
