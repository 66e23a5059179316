import { parseScenarioMoney } from './calculateCashflow';
import { type CashflowSchedule, parseSchedule } from './schedules';

/** A schedule as somebody types it. */
export interface ScheduleForm {
  amount: string;
  currency: string;
  frequency: CashflowSchedule['frequency'];
  startDay: string;
  endDay: string;
  active: boolean;
  /** Empty without a wallet. */
  walletId: string;
}

export const emptyScheduleForm = (startDay: string, currency: string): ScheduleForm => ({
  amount: '',
  currency,
  frequency: 'monthly',
  startDay,
  endDay: '',
  active: true,
  walletId: '',
});

export const scheduleFormOf = ({ id: _, ...schedule }: CashflowSchedule): ScheduleForm => ({
  endDay: '',
  walletId: '',
  ...schedule,
  amount: String(schedule.amount),
});

/** Refuses what is no schedule. */
export function readScheduleForm(id: string, form: ScheduleForm): CashflowSchedule {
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
