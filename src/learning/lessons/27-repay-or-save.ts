/*
 * Compares the yearly cost of a debt with the yearly yield of savings, to show where a bonus does
 * the most good. Each language block moves from the pure interest comparison to a practical
 * exception, keeping a small reserve, and then to debts that need no hurry. The rates are
 * presented to the reader as invented, so both texts must keep that notice if the percentages
 * change. The shared figures above the two blocks are plain data that the prose repeats in its own
 * number format, which means an edit to one place has no effect on the others.
 */
import type { LessonContent } from './lessonContent';

/**
 * Interest is simple and covers one full year on an unchanged balance: 6,000,000 earns 300,000 at
 * 5% and costs 1,440,000 at 24%, a gap of 1,140,000, or 57 estimate steps of 20,000. That gap
 * compares the whole bonus; the story's final choice keeps 1,000,000 back and repays 5,000,000, so
 * it is not the saving from that choice. The first quiz question uses the rate difference
 * directly: 5,000,000 × (30 − 9) / 100 = 1,050,000. It works as a single product because both
 * debts are the same size and the money covers exactly one of them.
 */
export const repayOrSave: LessonContent = {
  number: '27',
  chapter: '13',
  competency: 'borrowing.repay-or-save',
  sources: ['cfpb-credit-cards', 'sec-small-savings', 'ndsu-emergency-fund'],
  equations: [
    '6000000 * 5 / 100 = 300000',
    '6000000 * 24 / 100 = 1440000',
    '1440000 - 300000 = 1140000',
    '6000000 - 1000000 = 5000000',
    '5000000 * (30 - 9) / 100 = 1050000',
  ],
  estimate: { answer: 1_140_000, step: 20_000 },
  correctIndexes: [0, 1, 2],
  vi: {
    title: 'Có tiền thưởng: trả nợ hay gửi tiết kiệm?',
    objective: 'So lãi của khoản nợ với lãi của khoản gửi, để tiền thưởng đi tới nơi có ích nhất.',
    body: `
      Hòa được thưởng Tết 6.000.000 đồng. Hòa cũng đang nợ thẻ tín dụng 6.000.000. “Em gửi tiết kiệm nha chị? Có tiền trong sổ em thấy yên tâm.” Chị Hạnh mở máy tính trên điện thoại.
      Hai con số để tính thử: sổ tiết kiệm lãi 5% một năm, thẻ lãi 24% một năm. Cả hai đều là giả định, của bạn có thể khác.

      Gửi tiết kiệm, một năm Hòa được 300.000 đồng. Trong lúc đó, khoản nợ thẻ lấy đi 1.440.000. Hòa lỗ 1.140.000 đồng để đổi lấy cảm giác yên tâm.
      Trả nợ thì 1.440.000 đồng ấy ở lại với Hòa. Khó có sổ tiết kiệm nào cho lãi tới 24%.

      “Vậy em trả hết?” Chị Hạnh lắc đầu. Trả hết mà tuần sau phải sửa xe thì Hòa lại quẹt thẻ. Hòa giữ 1.000.000 đồng làm quỹ khẩn cấp, trả 5.000.000.
      Với nhiều người, thứ tự này dễ theo: một quỹ khẩn cấp nhỏ, rồi nợ lãi cao, rồi mới tới những mục tiêu xa.

      Có những khoản nợ không cần vội. Dì cho mượn không lấy lãi thì cứ trả đúng hẹn. Trước khi trả sớm một khoản vay, hỏi thêm: có phí trả trước hạn không? Nếu có, lấy tiền lãi đỡ được trừ phí ấy rồi hãy quyết.`,
    calculation: '6.000.000 × 24% − 6.000.000 × 5% = 1.140.000 đồng chênh nhau một năm (lãi suất giả định)',
    myth: {
      statement: 'Có sổ tiết kiệm trong tay thì nợ thẻ cứ từ từ trả.',
      explanation:
        'Nợ lãi cao ăn nhanh hơn sổ tiết kiệm sinh ra. Giữ một quỹ khẩn cấp nhỏ, phần còn lại trả nợ trước.',
    },
    takeaways: [
      'So lãi của khoản nợ với lãi của tiền gửi.',
      'Giữ lại một quỹ khẩn cấp nhỏ trước khi trả nợ.',
      'Nợ không lãi thì trả đúng hẹn là được.',
    ],
    practice: {
      question:
        'Hòa có 6.000.000 đồng và nợ thẻ đúng 6.000.000. Gửi tiết kiệm lãi 5% thay vì trả nợ lãi 24% thì một năm thiệt bao nhiêu?',
      steps: [
        'Lãi tiết kiệm: 6.000.000 × 5% = 300.000 đồng.',
        'Lãi thẻ phải trả: 6.000.000 × 24% = 1.440.000 đồng.',
        'Lấy hiệu: 1.440.000 − 300.000 = 1.140.000 đồng.',
      ],
      explanation: 'Thẻ lấy đi 1.440.000 đồng, sổ tiết kiệm chỉ cho lại 300.000.',
    },
    quiz: [
      {
        question:
          'Bạn có 5.000.000 đồng và hai khoản nợ 5.000.000: một lãi 30%, một lãi 9% một năm. Trả khoản nào?',
        right: ['Khoản lãi 30%', 'Mỗi năm đỡ hơn khoản kia 1.050.000 đồng.'],
        wrong: [
          ['Khoản lãi 9%', 'Trả khoản 9% thì khoản 30% còn đó, tốn hơn nhiều.'],
          ['Mỗi khoản một nửa', 'Đồng nào trả vào khoản 30% cũng đỡ nhiều lãi hơn.'],
        ],
      },
      {
        question: 'Vì sao Hòa giữ lại 1.000.000 đồng mà không trả hết nợ?',
        right: ['Để chuyện bất ngờ không thành nợ mới', 'Phải sửa xe thì có sẵn tiền, khỏi quẹt thẻ.'],
        wrong: [
          ['Vì nợ thẻ ít thì lãi cao hơn', 'Nợ càng ít thì tiền lãi càng ít.'],
          ['Để có tiền mua sắm', 'Khoản này chờ chuyện khẩn cấp, không chờ giảm giá.'],
        ],
      },
      {
        question:
          'Tháng Ba bạn có thưởng. Bạn nợ thẻ lãi cao, và mượn dì không lãi, hẹn tháng Sáu trả. Nên làm gì?',
        right: ['Trả thẻ bây giờ, trả dì đúng hẹn', 'Thẻ tính lãi mỗi ngày, còn dì chờ tới tháng Sáu.'],
        wrong: [
          ['Trả dì ngay cho đỡ ngại', 'Dì không lấy lãi, trong khi thẻ thì có.'],
          ['Gửi tiết kiệm hết', 'Lãi gửi khó đuổi kịp lãi thẻ.'],
        ],
      },
    ],
    action:
      'Ghi lại lãi suất của khoản nợ lãi cao nhất. Nếu là khoản vay, bạn có thể mở một túi ngân sách trong TanDry để trả. Thẻ đã ghi từng món thì không cần túi.',
  },
  en: {
    title: 'A bonus comes in: pay off debt, or save it?',
    objective:
      'Compare what a debt costs with what savings earn, and send your bonus where it does the most.',
    body: `
      Hòa gets a Tết bonus of 6,000,000 đồng. She also owes 6,000,000 on her credit card. “I’ll put it in savings, shall I? I feel safer with something in the bank.” Hạnh opens the calculator on her phone.
      Two numbers to play with: savings at 5% a year, the card at 24%. Both are invented, and yours may differ.

      In savings, the bonus earns 300,000 đồng in a year. Meanwhile the card takes 1,440,000. The safe feeling costs Hòa 1,140,000 đồng.
      If she pays off the card, that 1,440,000 stays with her. Good luck finding savings that pay 24%.

      “So I pay back all of it?” Hạnh shakes her head. If the bike breaks down next week, out comes the card again. Hòa keeps 1,000,000 đồng for emergencies and pays back 5,000,000.
      For many people this order is easy to follow: a small emergency fund, then the expensive debts, then goals that are further away.

      Some debts are in no hurry. If your aunt lends you money without interest, just pay her back on the day you agreed. And before you repay a loan early, ask whether there is a fee for that. If so, take it off what you would save, and then decide.`,
    calculation: '6,000,000 × 24% − 6,000,000 × 5% = 1,140,000 đồng of difference in a year (invented rates)',
    myth: {
      statement: 'With savings in the bank, card debt can take its time.',
      explanation:
        'Expensive debt eats faster than savings grow. Keep a small emergency fund, and let the rest pay off the debt.',
    },
    takeaways: [
      'Compare what the debt costs with what your savings earn.',
      'Keep a small emergency fund before you pay debt off.',
      'A debt without interest just needs paying on time.',
    ],
    practice: {
      question:
        'Hòa has 6,000,000 đồng and owes as much on her card. What does a year cost her if she saves at 5% instead of paying off the card at 24%?',
      steps: [
        'Interest on savings: 6,000,000 × 5% = 300,000 đồng.',
        'Interest on the card: 6,000,000 × 24% = 1,440,000 đồng.',
        'The difference: 1,440,000 − 300,000 = 1,140,000 đồng.',
      ],
      explanation: 'The card takes 1,440,000 đồng, and savings give back only 300,000.',
    },
    quiz: [
      {
        question:
          'You have 5,000,000 đồng and two debts of 5,000,000, one at 30% and one at 9% a year. Which one do you pay?',
        right: ['The one at 30%', 'That saves 1,050,000 đồng a year more than the other.'],
        wrong: [
          ['The one at 9%', 'If you pay the one at 9%, the other one stays and costs far more.'],
          ['Half of each', 'Every đồng does more against the 30%.'],
        ],
      },
      {
        question: 'Why does Hòa keep 1,000,000 đồng instead of paying off everything?',
        right: [
          'So that a surprise doesn’t turn into new debt',
          'If the bike breaks down, the money is there.',
        ],
        wrong: [
          ['Small card debts cost more interest', 'The less you owe, the less interest you pay.'],
          ['To have something for shopping', 'That money waits for emergencies, not for sales.'],
        ],
      },
      {
        question:
          'In March you get a bonus. You have an expensive card debt, and an interest-free loan from your aunt until June. What now?',
        right: [
          'Pay the card now and your aunt in June',
          'The card charges interest every day; your aunt doesn’t.',
        ],
        wrong: [
          ['Pay your aunt now, as it’s awkward', 'She takes no interest, and the card does.'],
          ['Put it all in savings', 'Savings can hardly keep up with a card’s interest.'],
        ],
      },
    ],
    action:
      'Write down the interest rate of your most expensive debt. For a loan, you can open a budget pocket in TanDry. A card whose purchases you note needs none: they count already.',
  },
};
