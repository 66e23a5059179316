/*
 * Compares saving whatever is left at month's end with moving a fixed sum away on payday, and
 * measures the difference over a year. The data is one constant: shared equations, estimate and
 * answer positions, followed by the same lesson in Vietnamese and English. Three uneven months are
 * projected to a yearly figure, the fixed transfer is multiplied out to another, and their
 * difference is the result the reader is asked for. The quiz then uses smaller sums to cover the
 * timing, the multiplication and the choice of an amount that can stay put.
 */
import type { LessonContent } from './lessonContent';

/**
 * The old way is projected from 120,000 + 0 + 180,000 = 300,000 over three months. The zero month
 * counts: dividing by 3 gives 100,000 a month and 1,200,000 a year, whereas dropping it would give
 * 150,000 and 1,800,000. In '300000 / 3 * 12' the operators run left to right, so the division
 * comes first; grouped as 3 * 12 it would be a very different number. The new way is 500,000 * 12
 * = 6,000,000, and the difference of 4,800,000 is estimate.answer. Interest is left out on both
 * sides.
 */
export const firstOnPayday: LessonContent = {
  number: '16',
  chapter: '08',
  competency: 'saving.first-on-payday',
  sources: ['ndsu-emergency-fund', 'sec-small-savings'],
  equations: [
    '120000 + 0 + 180000 = 300000',
    '300000 / 3 * 12 = 1200000',
    '500000 * 12 = 6000000',
    '6000000 - 1200000 = 4800000',
    '6800000 - 500000 = 6300000',
    '8 * 300000 = 2400000',
    '12 * 100000 = 1200000',
  ],
  estimate: { answer: 4_800_000, step: 200_000 },
  correctIndexes: [0, 2, 1],
  vi: {
    title: 'Để dành vào ngày lương về, khi tiền còn đó',
    objective: 'Chuyển một khoản nhỏ đi ngay khi lương về, và chọn mức đủ nhẹ để không phải rút lại.',
    body: `
      Trâm làm ở tiệm bánh, lương 6.800.000 đồng. Tháng nào Trâm cũng tự hứa: cuối tháng dư bao nhiêu, để dành bấy nhiêu. Tháng Ba dư 120.000 đồng. Tháng Tư dư đúng 0. Tháng Năm dư 180.000. Ba tháng được 300.000 đồng. Cứ đà này, cả năm được 1.200.000.

      Chị chủ tiệm kể, sáng nào chị cũng cất tiền mua bột trước khi mở cửa. Để trong ngăn kéo tới chiều thì thế nào cũng có việc cần đến nó. Trâm nghe và nghĩ tới lương của mình.
      Kỳ lương sau, Trâm đặt lịch cho ngân hàng tự chuyển 500.000 đồng sang ví khác vào đúng ngày lương về. Chỉ phải quyết định một lần.

      Cả tháng ấy Trâm sống bằng 6.300.000 đồng mà hầu như không thấy thiếu. Sau một năm, ví kia có 6.000.000 đồng, hơn cách cũ 4.800.000.
      Thật ra Trâm thử tới lần thứ hai mới ra con số 500.000. Lần đầu hăng quá, Trâm đặt 1.000.000 đồng, tới ngày 20 phải rút lại một nửa. Khoản nhỏ mà nằm yên vẫn hơn khoản lớn cứ đi ra đi vào.

      Với bạn, 500.000 đồng vẫn nặng? Cứ bắt đầu với 100.000. Ba tháng êm xuôi thì nâng lên một chút.`,
    calculation: '6.000.000 − 1.200.000 = 4.800.000 đồng nhiều hơn mỗi năm',
    myth: {
      statement: 'Lương thấp thì đợi khi nào dư hãy để dành.',
      explanation:
        'Phần dư thường tan mất trước cuối tháng. Một khoản thật nhỏ chuyển đi vào ngày lương về thì còn nguyên.',
    },
    takeaways: [
      'Lương về là chuyển ngay phần để dành.',
      'Đặt lịch tự động để khỏi phải nhớ.',
      'Chọn mức đủ nhỏ để không phải rút lại.',
    ],
    practice: {
      question:
        'Trâm để dành phần dư cuối tháng, ba tháng được 300.000 đồng. Nếu kỳ lương nào cũng chuyển trước 500.000, một năm Trâm có thêm bao nhiêu so với cách cũ?',
      steps: [
        'Cách cũ: 300.000 ÷ 3 × 12 = 1.200.000 đồng một năm.',
        'Cách mới: 500.000 × 12 = 6.000.000 đồng một năm.',
        'Lấy hiệu: 6.000.000 − 1.200.000 = 4.800.000 đồng.',
      ],
      explanation: 'Cách mới được 6.000.000 đồng một năm, cách cũ chỉ được 1.200.000.',
    },
    quiz: [
      {
        question: 'Vì sao nên chuyển tiền để dành vào ngày lương về?',
        right: ['Lúc đó tiền vẫn còn', 'Cuối tháng, phần dư thường đã tiêu mất rồi.'],
        wrong: [
          ['Ngày đó lãi cao hơn', 'Lãi không biết ngày nào là ngày lương của bạn.'],
          ['Cuối tháng không chuyển được', 'Ngày nào cũng chuyển được, miễn là còn gì để chuyển.'],
        ],
      },
      {
        question: 'Mỗi kỳ lương chuyển trước 300.000 đồng. Sau tám tháng được bao nhiêu?',
        right: ['2.400.000 đồng', '8 nhân 300.000 là 2.400.000.'],
        wrong: [
          ['300.000 đồng', 'Bạn mới tính tháng đầu tiên.'],
          ['1.200.000 đồng', 'Bạn mới tính bốn tháng, được nửa đường rồi.'],
        ],
      },
      {
        question: 'Cứ đến ngày 20 là Trâm phải rút lại tiền để dành. Nên đổi điều gì?',
        right: [
          'Chuyển ít hơn, để nó nằm yên được',
          'Chỉ 100.000 đồng một tháng cũng thành 1.200.000 một năm.',
        ],
        wrong: [
          ['Chuyển nhiều hơn cho quen', 'Chuyển nhiều hơn thì càng phải rút lại sớm hơn.'],
          ['Thôi, đợi lương cao hơn', 'Thói quen nhỏ bây giờ sẽ lớn theo lương sau này.'],
        ],
      },
    ],
    action:
      'Chọn một con số nhỏ cho kỳ lương tới. Để dành xong, ghi vào TanDry bằng “Chuyển ví”, đừng ghi thành khoản chi: tiền ấy vẫn là của bạn.',
  },
  en: {
    title: 'Save on payday, while the money is there',
    objective: 'Move a small amount away as soon as you are paid, small enough that you won’t need it back.',
    body: `
      Trâm works in a bakery and earns 6,800,000 đồng. Every month she promises herself to save whatever is left at the end. In March that was 120,000 đồng. In April, exactly nothing. In May, 180,000. Three months, 300,000 đồng. At this rate, a year brings 1,200,000.

      The baker told her that she puts the flour money away each morning before the shop opens. Left in the drawer until evening, it would find something else to do. Trâm thought of her own pay.
      For the next payday she set up a transfer: 500,000 đồng to another wallet, all by itself. One decision, made once.

      That month she lived on 6,300,000 đồng and hardly noticed. After a year, the other wallet held 6,000,000. The old way would have brought 4,800,000 less.
      To be honest, 500,000 was her second try. Full of enthusiasm, she had started with a million and had to take half of it back on the 20th. A small sum that stays put beats a big one that comes and goes.

      If 500,000 đồng is still too much, begin with 100,000. After three quiet months, go up a little.`,
    calculation: '6,000,000 − 1,200,000 = 4,800,000 đồng more each year',
    myth: {
      statement: 'On a small wage, put off saving until something is left over.',
      explanation:
        'What is left over tends to melt away before the month ends. Even a tiny sum is safe once it has moved away on payday.',
    },
    takeaways: [
      'Move your savings away on the day you are paid.',
      'Let the bank do it, so you needn’t remember.',
      'Choose an amount you won’t have to take back.',
    ],
    practice: {
      question:
        'Trâm saves whatever is left at the end of the month: 300,000 đồng in three months. If she moves 500,000 away each payday instead, how much more does she save in a year?',
      steps: [
        'The old way: 300,000 ÷ 3 × 12 = 1,200,000 đồng a year.',
        'The new way: 500,000 × 12 = 6,000,000 đồng a year.',
        'The difference: 6,000,000 − 1,200,000 = 4,800,000 đồng.',
      ],
      explanation: 'The new way brings 6,000,000 đồng a year, the old way only 1,200,000.',
    },
    quiz: [
      {
        question: 'Why move your savings away on payday?',
        right: [
          'The money is still there',
          'By the end of the month, it has usually found something else to do.',
        ],
        wrong: [
          ['Interest is higher on that day', 'Interest doesn’t know when you are paid.'],
          [
            'Transfers don’t work later in the month',
            'Transfers work on any day, if there is anything left to transfer.',
          ],
        ],
      },
      {
        question: 'You move 300,000 đồng away each payday. How much is that after eight months?',
        right: ['2,400,000 đồng', '8 times 300,000 is 2,400,000.'],
        wrong: [
          ['300,000 đồng', 'You counted only the first month.'],
          ['1,200,000 đồng', 'You counted four months, which is halfway there.'],
        ],
      },
      {
        question: 'Every month on the 20th, Trâm has to take her savings out again. What should she change?',
        right: ['Move less, so that it can stay', 'Even 100,000 đồng a month makes 1,200,000 a year.'],
        wrong: [
          ['Move more, to get used to it', 'If she moves more, she will need it back even sooner.'],
          ['Give up until she earns more', 'A small habit today can grow with her pay later.'],
        ],
      },
    ],
    action:
      'Choose a small amount for your next payday. Once you have moved it to your savings, enter it in TanDry as a transfer, not as an expense: the money is still yours.',
  },
};
