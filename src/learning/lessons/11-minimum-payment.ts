/*
 * Holds the bilingual lesson on why a credit card debt barely falls when just the minimum is paid.
 * One worked case runs through the body, the calculation and the practice: interest is taken out
 * of the payment first, and what remains reduces the debt. The quiz repeats that split with a
 * different balance, then moves on to when to pay and when the minimum is reasonable. Figures and
 * question order are shared at the top level, while each language block supplies its own wording
 * and number format, such as 2,5% in Vietnamese and 2.5% in English.
 */
import type { LessonContent } from './lessonContent';

/**
 * The monthly rate of 2.5% is written as `* 25 / 1000`, which keeps the operands whole. On
 * 12,000,000 that is 300,000 interest, so paying 600,000 removes 300,000 and leaves 11,700,000,
 * while paying 1,500,000 removes 1,200,000, four times as much. The first quiz question applies
 * the rate to 8,000,000: 200,000 interest out of 400,000 paid. The rate is an example, labelled as
 * invented or assumed in the text; changing it means reworking the body, calculation, practice,
 * quiz, equations and `estimate.answer` in both languages. The 17 in the second question's
 * feedback is the gap between the 8th and the 25th.
 */
export const minimumPayment: LessonContent = {
  number: '11',
  chapter: '06',
  competency: 'borrowing.minimum-payment',
  sources: ['cfpb-credit-cards'],
  equations: [
    '12000000 * 25 / 1000 = 300000',
    '600000 - 300000 = 300000',
    '12000000 - 300000 = 11700000',
    '1500000 - 300000 = 1200000',
    '1200000 / 300000 = 4',
    '8000000 * 25 / 1000 = 200000',
    '25 - 8 = 17',
  ],
  estimate: { answer: 300_000, step: 20_000 },
  correctIndexes: [1, 0, 2],
  vi: {
    title: 'Trả mức tối thiểu, sao nợ thẻ cứ đứng yên?',
    objective: 'Hiểu khoản trả tối thiểu thật sự đi vào đâu, để biết khi nào nên trả nhiều hơn.',
    body: `
      Ngân hàng nhắn: “Số tiền tối thiểu: 600.000 đồng.” Khoa đang nợ thẻ tín dụng 12.000.000, nên 600.000 nghe thật dễ chịu. Khoa trả ngay và thấy mình là khách hàng gương mẫu. Tháng sau mở ra, nợ còn 11.700.000 đồng. Trả 600.000 mà nợ chỉ bớt 300.000. Nửa kia đi đâu?

      Nửa kia đi trả lãi. Giả sử thẻ tính 2,5% một tháng, thì với 12.000.000 đồng, tiền lãi tháng đó là 300.000. Lãi được trừ trước, phần còn lại mới làm nợ nhỏ đi.
      Nếu Khoa trả 1.500.000 đồng thì sao? Lãi vẫn 300.000, còn nợ bớt hẳn 1.200.000. Trả gấp hai lần rưỡi, nợ giảm nhanh gấp bốn.

      Nhiều thẻ tính lãi theo từng ngày. Vì vậy có tiền lúc nào, trả lúc đó, dù chỉ một phần. Trả ngày 8 thì rẻ hơn chờ đến ngày 25.
      Trong lúc trả nợ, Khoa cất thẻ vào ngăn kéo. Vừa trả vừa quẹt thì giống như tát nước mà quên khóa vòi.

      Mức tối thiểu vẫn có lúc cần. Gặp tháng quá khó, nó giúp bạn khỏi bị tính là trễ hạn. Tháng nào thở được thì trả nhiều hơn, và trả hết được là hay nhất. Trả hết đúng hạn thì phần lớn thẻ không tính lãi khoản mua sắm.`,
    calculation: '600.000 − 12.000.000 × 2,5% = 300.000 đồng làm nợ nhỏ đi (lãi suất giả định)',
    myth: {
      statement: 'Tháng nào cũng trả mức tối thiểu là ổn rồi.',
      explanation:
        'Bạn không bị trễ hạn, nhưng một phần lớn khoản trả có thể đi vào tiền lãi. Nợ gần như đứng yên và ở lại rất lâu.',
    },
    takeaways: [
      'Tiền bạn trả vào lãi trước, rồi mới làm nợ bớt đi.',
      'Trả thêm bao nhiêu, nợ bớt đúng bấy nhiêu.',
      'Có tiền sớm thì trả sớm, dù chỉ một phần.',
    ],
    practice: {
      question:
        'Khoa nợ thẻ 12.000.000 đồng, lãi 2,5% một tháng, và trả mức tối thiểu 600.000. Nợ nhỏ đi bao nhiêu?',
      steps: [
        'Tính lãi tháng này: 12.000.000 × 2,5% = 300.000 đồng.',
        'Trừ khỏi khoản trả: 600.000 − 300.000 = 300.000 đồng.',
        'Nợ còn lại: 12.000.000 − 300.000 = 11.700.000 đồng.',
      ],
      explanation: 'Một nửa khoản trả đã đi vào tiền lãi của tháng.',
    },
    quiz: [
      {
        question: 'Bạn nợ thẻ 8.000.000 đồng, giả sử lãi 2,5% một tháng, và trả 400.000. Nợ bớt bao nhiêu?',
        right: ['200.000 đồng', 'Lãi tháng này lấy mất 200.000 đồng.'],
        wrong: [
          ['0 đồng', 'Nợ vẫn bớt, dù chỉ bằng một nửa số bạn trả.'],
          ['400.000 đồng', 'Trong 400.000 đồng bạn trả có 200.000 là tiền lãi.'],
        ],
      },
      {
        question:
          'Nợ thẻ của Khoa đang bị tính lãi. Ngày 8 Khoa có thêm 1.000.000 đồng, hạn trả là ngày 25. Khi nào nên trả?',
        right: ['Ngay ngày 8', 'Lãi tính theo ngày thì trả sớm là bớt lãi.'],
        wrong: [
          ['Đúng ngày 25', 'Đợi đến ngày 25 là trả thêm lãi cho 17 ngày.'],
          ['Tháng sau, cùng với lương', 'Đợi đến tháng sau thì nợ sinh thêm lãi cả tháng.'],
        ],
      },
      {
        question: 'Khi nào trả mức tối thiểu là hợp lý?',
        right: ['Khi tháng đó thật sự kẹt', 'Nó giữ cho bạn khỏi trễ hạn, rồi tháng sau trả bù.'],
        wrong: [
          ['Khi muốn quẹt thêm món khác', 'Quẹt thêm thì nợ cũ còn nguyên, nợ mới thêm vào.'],
          ['Tháng nào cũng vậy, cho nhẹ', 'Tháng nào cũng trả tối thiểu thì nợ gần như đứng yên.'],
        ],
      },
    ],
    action:
      'Nếu có thẻ tín dụng, ghi hạn trả và số tiền muốn trả vào mục Hóa đơn của TanDry. Trả xong thì khỏi ghi khoản chi: các món ghi lúc quẹt thẻ đã tính rồi.',
  },
  en: {
    title: 'Paying the minimum: why does the debt stand still?',
    objective: 'See how a minimum payment is split between interest and debt, and know when to pay more.',
    body: `
      A message from the bank: “Minimum payment: 600,000 đồng.” Khoa owes 12,000,000 on his credit card, so 600,000 sounds rather pleasant. He pays at once and feels like a model customer. A month later the debt stands at 11,700,000. He paid 600,000, and the debt shrank by 300,000. Where did the other half go?

      The other half went into interest. Let’s say the card charges 2.5% a month. On 12,000,000 đồng, that makes 300,000. Interest is served first, and only what is left makes the debt smaller.
      What if he pays 1,500,000? Interest still takes 300,000, but the debt drops by 1,200,000. He pays two and a half times as much, and the debt falls four times as fast.

      Many cards work out interest day by day. So pay whenever you have the money, even a part of it. The 8th is cheaper than the 25th.
      While Khoa is paying off the debt, the card lives in a drawer. Paying and shopping with the same card is like bailing out a boat without plugging the leak.

      The minimum has its uses. In a really hard month it keeps you from being late. In any month that lets you breathe, pay more, and best of all, pay everything. If you do that on time, most cards charge no interest on purchases.`,
    calculation: '600,000 − 12,000,000 × 2.5% = 300,000 đồng off the debt (invented rate)',
    myth: {
      statement: 'As long as I pay the minimum, I’m fine.',
      explanation:
        'You won’t be late, but much of each payment may go into interest. The debt hardly moves, and it stays for a very long time.',
    },
    takeaways: [
      'A payment covers the interest first, and then the debt.',
      'Whatever you pay on top comes straight off the debt.',
      'Pay as soon as you can, even if it’s only a part.',
    ],
    practice: {
      question:
        'Khoa owes 12,000,000 đồng on a card at 2.5% a month, and pays the minimum of 600,000. By how much does the debt shrink?',
      steps: [
        'This month’s interest: 12,000,000 × 2.5% = 300,000 đồng.',
        'Take it off the payment: 600,000 − 300,000 = 300,000 đồng.',
        'What he still owes: 12,000,000 − 300,000 = 11,700,000 đồng.',
      ],
      explanation: 'Half of the payment went into this month’s interest.',
    },
    quiz: [
      {
        question:
          'You owe 8,000,000 đồng on a card, at an example rate of 2.5% a month, and pay 400,000. By how much does the debt shrink?',
        right: ['200,000 đồng', 'This month’s interest takes the other 200,000.'],
        wrong: [
          ['Not at all', 'The debt does shrink, by half of what you pay.'],
          ['400,000 đồng', 'Of the 400,000 you pay, 200,000 is interest.'],
        ],
      },
      {
        question:
          'Khoa’s card debt is costing him interest. On the 8th he has a spare 1,000,000 đồng; payment is due on the 25th. When should he pay?',
        right: ['On the 8th', 'With daily interest, paying early costs less.'],
        wrong: [
          ['On the 25th exactly', 'Waiting until the 25th adds 17 days of interest.'],
          [
            'Next month, out of his pay',
            'If he waits that long, the debt gathers interest for another month.',
          ],
        ],
      },
      {
        question: 'When does it make sense to pay just the minimum?',
        right: [
          'In a month that is really tight',
          'It keeps you from being late, and next month you catch up.',
        ],
        wrong: [
          ['When I want to buy more with the card', 'Buy more, and a new debt joins the old one.'],
          ['Every month, as it’s so light', 'If you pay the minimum every month, the debt hardly moves.'],
        ],
      },
    ],
    action:
      'If you have a credit card, enter its due date and what you want to pay under Bills in TanDry. Once it’s paid, add no expense: the purchases you noted count already.',
  },
};
