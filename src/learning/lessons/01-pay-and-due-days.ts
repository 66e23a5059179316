/*
 * Holds a two-language lesson as plain data: a month that adds up overall still runs dry, because
 * the rent leaves before the pay arrives. Nothing is computed here, and the type-only import
 * vanishes on compilation. The fields outside vi and en, such as equations, estimate and
 * correctIndexes, exist once for both languages, so both texts have to tell the same story with
 * the same figures. One set of amounts runs through body, calculation, practice and estimate;
 * changing a figure in one place means changing it in the others, in both languages.
 */
import type { LessonContent } from './lessonContent';

/**
 * The gap covers nine days because the 1st to the 9th are lived on old money: 9 × 80,000 =
 * 720,000, plus rent 2,500,000 = 3,220,000, minus 2,100,000 = 1,120,000. That is estimate.answer,
 * exactly 28 steps of 40,000. Moving payday changes the nine and each figure after it.
 * correctIndexes has one entry per quiz question, each from 0 to 2, matching one right and two
 * wrong answers, so keep the questions in the same order in vi and en. Both bodies have four
 * blocks split by blank lines, but the last block is two lines in vi and one in en.
 */
export const payAndDueDays: LessonContent = {
  number: '01',
  chapter: '01',
  competency: 'cashflow.pay-and-due-days',
  sources: ['umd-cash-flow', 'mn-spending-plan', 'ftc-bills-and-debt'],
  equations: [
    '9 * 80000 = 720000',
    '2500000 + 720000 = 3220000',
    '3220000 - 2100000 = 1120000',
    '700000 + 350000 = 1050000',
    '8400000 - 7900000 = 500000',
    '700000 + 350000 - 900000 = 150000',
  ],
  estimate: { answer: 1_120_000, step: 40_000 },
  correctIndexes: [2, 0, 1],
  vi: {
    title: 'Cả tháng đủ tiền, sao đầu tháng vẫn kẹt?',
    objective: 'Thấy trước những ngày phải trả tiền mà lương chưa về, để xoay xở khi vẫn còn kịp.',
    body: `
      Ngày 1, Vy có 2.100.000 đồng. Ngày 10, lương 8.400.000 đồng sẽ về. Cộng lại thì sống cả tháng vẫn dư.
      Nhưng tiền phòng 2.500.000 đồng đến hạn ngày 5. Thêm chín ngày cơm nước, xăng xe, mỗi ngày 80.000 đồng. Trước khi lương về, Vy cần 3.220.000 đồng, tức là thiếu 1.120.000 đồng.

      Vy không hoang phí. Tổng cả tháng vẫn đủ, chỉ là tiền phòng đi trước còn tiền lương về sau.
      Nhìn tổng thì không thấy chỗ kẹt này. Phải nhìn từng ngày: hôm đó tiền nào ra, tiền nào vào, trong ví còn bao nhiêu.

      Cách nhẹ nhất là xin dời ngày. Vy nhắn chị chủ nhà: “Em nhận lương ngày 10. Từ tháng này em gửi tiền phòng ngày 11 được không chị?” Điều chị ấy cần là tiền đến đúng hẹn, chưa chắc phải là ngày 5.
      Nếu chị ấy không dời được, Vy xin trả phần thiếu sau ngày lương, chỉ tháng này thôi. Rồi mỗi kỳ lương Vy giữ lại một ít, tới khi đủ 1.120.000 đồng để sống qua chín ngày đầu tháng.
      Vay nóng vài ngày cũng lấp được chỗ trống. Nhưng tháng sau, Vy vừa phải trả nợ, vừa kẹt lại đúng ngày 5.

      Vậy nên đầu tháng, Vy dành năm phút viết ra các khoản sắp trả kèm ngày, rồi dò từ hôm nay đến ngày lương về.
      Ngày nào tính ra bị thiếu, Vy nhắn tin xin dời ngay hôm nay, khi vẫn còn vài ngày để xoay.`,
    calculation: '2.500.000 + 9 × 80.000 − 2.100.000 = thiếu 1.120.000 đồng',
    myth: {
      statement: 'Thu nhiều hơn chi thì không bao giờ hết tiền giữa chừng.',
      explanation:
        'Con số cả tháng không cho biết ngày nào tiền ra, ngày nào tiền vào. Một khoản lớn đến hạn trước ngày lương về là đủ làm ví trống.',
    },
    takeaways: [
      'Nhìn từng ngày đến khi lương về, đừng chỉ nhìn tổng.',
      'Xin dời ngày trả trước khi đến hạn.',
      'Giữ sẵn một khoản để sống qua những ngày chờ lương.',
    ],
    practice: {
      question:
        'Ngày 1, Vy có 2.100.000 đồng. Ngày 5 trả tiền phòng 2.500.000, ngày 10 mới có lương. Tính cả ăn uống, Vy thiếu bao nhiêu?',
      steps: [
        'Chín ngày ăn uống, đi lại: 9 × 80.000 = 720.000 đồng.',
        'Cộng tiền phòng: 720.000 + 2.500.000 = 3.220.000 đồng.',
        'Trừ số đang có: 3.220.000 − 2.100.000 = 1.120.000 đồng.',
      ],
      explanation: 'Tiền phòng và chín ngày ăn uống, đi lại cần 3.220.000 đồng, mà Vy chỉ có 2.100.000.',
    },
    quiz: [
      {
        question: 'Tháng này Vy thu 8.400.000 và chi 7.900.000 đồng. Vì sao vẫn có hôm ví trống?',
        right: [
          'Khoản lớn đến hạn trước ngày lương về',
          'Tổng thì đủ, nhưng tiền phòng đi trước, lương về sau.',
        ],
        wrong: [
          ['Vy tiêu nhiều hơn lương', 'Cả tháng Vy vẫn dư 500.000 đồng.'],
          ['Vy có quá nhiều ví', 'Một ví hay ba ví, tiền phòng vẫn đến hạn ngày 5.'],
        ],
      },
      {
        question: 'Hôm nay là ngày 2. Vy thấy ngày 5 sẽ thiếu tiền phòng. Làm gì trước?',
        right: ['Nhắn chủ nhà xin trả sau ngày lương về', 'Còn ba ngày để thỏa thuận, đó là lợi thế của Vy.'],
        wrong: [
          ['Chờ đến ngày 5 rồi tính', 'Càng sát ngày, càng ít cách để chọn.'],
          ['Vay nóng trả cho xong', 'Vay thì tháng sau vẫn kẹt ngày ấy, lại thêm một khoản nợ.'],
        ],
      },
      {
        question:
          'Nam có 900.000 đồng. Mai trả góp 700.000, ngày kia trả tiền điện 350.000, sau đó tiền mới về. Nam thiếu bao nhiêu?',
        right: ['150.000 đồng', 'Hai khoản là 1.050.000 đồng, hơn số Nam có 150.000.'],
        wrong: [
          ['Không thiếu', 'Trả góp xong còn 200.000 đồng, chưa đủ tiền điện.'],
          ['350.000 đồng', 'Trả góp xong Nam còn 200.000 đồng, đủ trả một phần tiền điện.'],
        ],
      },
    ],
    action:
      'Nhập các khoản phải trả tháng này kèm ngày đến hạn vào mục Hóa đơn của TanDry, rồi xem khoản nào rơi trước ngày lương.',
  },
  en: {
    title: 'Enough for the month, so why short on the fifth?',
    objective:
      'Spot the days when money has to leave before money arrives, while there is still time to act.',
    body: `
      On the 1st, Vy has 2,100,000 đồng. On the 10th, her pay of 8,400,000 comes in. Added up, the month is no problem at all.
      But the rent, 2,500,000 đồng, is due on the 5th, and food and gas take 80,000 a day for nine days. Before payday she needs 3,220,000. She is 1,120,000 short.

      Vy hasn’t wasted anything. The month as a whole works out; the rent simply leaves before the pay arrives.
      You can’t see that in a monthly total. You have to go day by day: what leaves, what comes in, and what is in the wallet that evening.

      The gentlest way out is a later date. Vy writes to her landlady: “I’m paid on the 10th. Could I send the rent on the 11th from now on?” What the landlady needs is rent she can count on, and that may not have to be the 5th.
      If the date can’t move, Vy asks to pay the missing part after payday, just this once. Then she keeps back a little from each pay until she has 1,120,000 đồng: a bridge over the first nine days of the month.
      A quick loan would fill the hole, too. But next month she would be paying it back and running short on the 5th again.

      So at the start of each month Vy takes five minutes. She lists what is due and when, and walks through the days until payday. If there is a day when the money won’t be enough, she sends a message today, while there is still time.`,
    calculation: '2,500,000 + 9 × 80,000 − 2,100,000 = 1,120,000 đồng short',
    myth: {
      statement: 'If you earn more than you spend, you can’t run out mid-month.',
      explanation:
        'A monthly total knows nothing about days. One big payment that falls due before payday is enough to empty a wallet.',
    },
    takeaways: [
      'Look at each day until payday, not only at the total.',
      'Ask for a later date before the payment is due.',
      'Keep a little money as a bridge to payday.',
    ],
    practice: {
      question:
        'On the 1st, Vy has 2,100,000 đồng. Rent of 2,500,000 is due on the 5th, and payday is the 10th. With food, how much is she short?',
      steps: [
        'Nine days of food and gas: 9 × 80,000 = 720,000 đồng.',
        'Add the rent: 720,000 + 2,500,000 = 3,220,000 đồng.',
        'Take off what she has: 3,220,000 − 2,100,000 = 1,120,000 đồng.',
      ],
      explanation: 'Rent and nine days of food and gas take 3,220,000 đồng, and she has only 2,100,000.',
    },
    quiz: [
      {
        question:
          'This month Vy earns 8,400,000 đồng and spends 7,900,000. Why is her wallet still empty one day?',
        right: [
          'A big payment falls due before payday',
          'The total is enough, but the rent leaves before the pay arrives.',
        ],
        wrong: [
          ['She spends more than she earns', 'Over the whole month, she has 500,000 đồng left.'],
          ['She has too many wallets', 'With one wallet or three, the rent is due on the 5th.'],
        ],
      },
      {
        question:
          'It is the 2nd, and Vy sees that the rent money won’t be there on the 5th. What should she do first?',
        right: [
          'Ask the landlady to wait until payday',
          'With three days to go, there is room for an agreement.',
        ],
        wrong: [
          ['Wait for the 5th and see', 'The closer the day, the fewer ways are left.'],
          ['Take a quick loan and be done', 'With a loan, next month has the same gap, and a debt on top.'],
        ],
      },
      {
        question:
          'Nam has 900,000 đồng. He owes 700,000 tomorrow and 350,000 the day after, and is paid only after that. How much is he short?',
        right: ['150,000 đồng', 'Together that is 1,050,000 đồng, 150,000 more than he has.'],
        wrong: [
          ['Nothing', 'After the first payment 200,000 is left, too little for the second.'],
          ['350,000 đồng', 'He still has 200,000 đồng to put towards the second payment.'],
        ],
      },
    ],
    action:
      'Enter this month’s payments with their due dates under Bills in TanDry, and see which ones fall before payday.',
  },
};
