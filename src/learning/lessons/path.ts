/*
 * Collects the thirty lesson modules and arranges them in four stages, from foundation to growth.
 * The position in the arrays decides the learning order, not the number in the file name:
 * `hourlyValue` from module 13 comes first, and `payAndDueDays` from module 01 second.
 * `buildLessonPack` flattens the stages and pairs the result with the curriculum by index, so a
 * moved lesson affects everything that follows that order. The lesson tests hold the same sequence
 * as a list of numbers and must change together with it.
 */
import { payAndDueDays } from './01-pay-and-due-days';
import { steadyPay } from './02-steady-pay';
import { planBeforePayday } from './03-plan-before-payday';
import { priceOfAYear } from './04-price-of-a-year';
import { monthsOfNeeds } from './05-months-of-needs';
import { urgentOrNot } from './06-urgent-or-not';
import { untilPayday } from './07-until-payday';
import { lowEnd } from './08-low-end';
import { payToGetPaid } from './09-pay-to-get-paid';
import { callBackYourself } from './10-call-back-yourself';
import { minimumPayment } from './11-minimum-payment';
import { callBeforeDue } from './12-call-before-due';
import { hourlyValue } from './13-hourly-value';
import { priceAndDate } from './14-price-and-date';
import { costsOfTheYear } from './15-costs-of-the-year';
import { firstOnPayday } from './16-first-on-payday';
import { withinReach } from './17-within-reach';
import { betweenJobs } from './18-between-jobs';
import { nameNotForRent } from './19-name-not-for-rent';
import { byTheDay } from './20-by-the-day';
import { onlyTheStep } from './21-only-the-step';
import { followTheMoney } from './22-follow-the-money';
import { tooHeavyToCarry } from './23-too-heavy-to-carry';
import { yearsThatCount } from './24-years-that-count';
import { keepTheProof } from './25-keep-the-proof';
import { timeDoubles } from './26-time-doubles';
import { repayOrSave } from './27-repay-or-save';
import { whenYouNeedIt } from './28-when-you-need-it';
import { moreThanOnePlace } from './29-more-than-one-place';
import { anHourAYear } from './30-an-hour-a-year';
import type { LessonContent } from './lessonContent';

/**
 * One section of the learning path: its texts in both languages and its lessons. The stages are
 * read in array order, and then the lessons inside each stage, so the last lesson of one stage is
 * followed directly by the first lesson of the next.
 */
interface Stage {
  stageId: string;
  /**
   * Counts from 1 and follows the position in the `stages` array. Flattening the lessons does not
   * look at this number, so changing it alone does not move any lesson.
   */
  order: number;
  /**
   * Both languages are required, so a stage with only one of them does not compile.
   */
  vi: { title: string; summary: string };
  en: { title: string; summary: string };
  /**
   * Each lesson belongs in exactly one stage. A lesson listed twice would appear twice in the
   * flattened path and shift the pairing by index for the lessons after it.
   */
  lessons: LessonContent[];
}

/** All lessons, in the order in which users complete them. */
export const stages: Stage[] = [
  {
    stageId: 'stage-01-foundation',
    order: 1,
    vi: { title: 'Nền tảng', summary: 'Biết tiền về lúc nào, đi đâu, và bạn muốn nó đi đâu.' },
    en: { title: 'Foundation', summary: 'Know when money comes, where it goes and where you want it to go.' },
    lessons: [
      hourlyValue,
      payAndDueDays,
      steadyPay,
      priceAndDate,
      planBeforePayday,
      costsOfTheYear,
      priceOfAYear,
    ],
  },
  {
    stageId: 'stage-02-stability',
    order: 2,
    vi: { title: 'Vững vàng', summary: 'Có sẵn một ít để chuyện bất ngờ chỉ là chuyện bất ngờ.' },
    en: { title: 'Stability', summary: 'Have a little ready, so that a surprise stays just a surprise.' },
    lessons: [firstOnPayday, urgentOrNot, monthsOfNeeds, withinReach, untilPayday, lowEnd, betweenJobs],
  },
  {
    stageId: 'stage-03-protection',
    order: 3,
    vi: {
      title: 'Bảo vệ',
      summary: 'Giữ tiền, tên tuổi và quyền của mình trước lừa đảo, nợ đắt và rủi ro lớn.',
    },
    en: {
      title: 'Protection',
      summary: 'Look after your money, your name and your rights: scams, expensive debt, heavy risks.',
    },
    lessons: [
      payToGetPaid,
      callBackYourself,
      nameNotForRent,
      byTheDay,
      minimumPayment,
      onlyTheStep,
      tooHeavyToCarry,
      callBeforeDue,
      keepTheProof,
    ],
  },
  {
    stageId: 'stage-04-growth',
    order: 4,
    vi: { title: 'Vươn xa', summary: 'Để thời gian làm việc cho bạn, và biết mình chịu được rủi ro nào.' },
    en: { title: 'Growth', summary: 'Let time work for you, and know which risks you can take.' },
    lessons: [
      timeDoubles,
      repayOrSave,
      yearsThatCount,
      whenYouNeedIt,
      moreThanOnePlace,
      followTheMoney,
      anHourAYear,
    ],
  },
];
