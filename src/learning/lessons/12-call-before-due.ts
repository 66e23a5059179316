/*
 * Holds the bilingual lesson on contacting a lender before an installment falls due instead of
 * covering it with a costly short loan. The body first prices the tempting loan, over three months
 * and over a year, and compares it with a yearly interest cap; it then shows the alternative, a
 * call offering exact amounts and dates. The practice repeats the fee sum, and the quiz follows
 * the call itself: when to make it, what to say and how to treat an offer to erase debts for money
 * up front. Both language blocks draw on the same top-level figures.
 */
import type { LessonContent } from './lessonContent';

/**
 * Renewal fees never reduce the loan: three months is taken as nine ten-day periods, so 9 ×
 * 200,000 = 1,800,000 in fees, with the same 1,800,000 still owed. The yearly sum multiplies
 * before dividing, 365 × 200,000 / 10 = 7,300,000, which counts 36.5 periods and comes to just
 * over four times the loan; the 20% cap gives 360,000. The promise must add up to the installment:
 * 900,000 on the 15th plus 900,000 on the 30th. `correctIndexes` repeats 1 here, so its entries
 * are independent per question and need not all differ.
 */
export const callBeforeDue: LessonContent = {
  number: '12',
  chapter: '06',
  competency: 'borrowing.call-before-due',
  sources: ['ftc-bills-and-debt', 'umd-cash-flow', 'loan-rate-cap'],
  equations: [
    '1800000 - 900000 = 900000',
    '9 * 200000 = 1800000',
    '365 * 200000 / 10 = 7300000',
    '1800000 * 20 / 100 = 360000',
    '15 - 9 = 6',
  ],
  estimate: { answer: 1_800_000, step: 100_000 },
  correctIndexes: [1, 2, 1],
  vi: {
    title: 'Sắp trễ hạn trả góp? Gọi trước khi bị gọi',
    objective: 'Xin trả chậm khi còn vài ngày, hứa đúng số tiền mình trả nổi và xin xác nhận bằng chữ.',
    body: `
      Quán cà phê cắt bớt ca, nên lương tháng này của Hòa ít hẳn đi. Ngày 15 phải trả góp xe 1.800.000 đồng, mà Hòa mới gom được 900.000. Hôm nay là ngày 9.
      Điện thoại hiện quảng cáo: vay 1.800.000 đồng, duyệt trong năm phút. Chưa trả được thì cứ mười ngày đóng 200.000 đồng phí gia hạn.

      Hòa đếm trên lịch. Ba tháng là chín lần gia hạn, hết 1.800.000 đồng, đúng bằng số vay. Vậy mà nợ 1.800.000 vẫn còn nguyên.
      Tính ra cả năm, phí ấy là 7.300.000 đồng, hơn bốn lần số vay. Nơi cho vay không phải tổ chức tín dụng (ngân hàng, công ty tài chính, quỹ tín dụng nhân dân) chỉ được lấy lãi nhiều nhất 20% một năm, tức là 360.000 đồng.

      Hòa gọi cho công ty tài chính nơi mình trả góp. “Ngày 15 em trả 900.000, phần còn lại em trả ngày 30. Anh chị xác nhận giúp em qua tin nhắn hoặc email được không ạ?”
      Hòa làm đúng ba việc: gọi sớm sáu ngày, nói rõ số tiền kèm ngày trả, và xin xác nhận bằng chữ. Không phải nơi nào cũng đồng ý. Khi đó, ít nhất Hòa còn thời gian để hỏi phí trễ hạn và tìm cách khác.

      Đừng hứa một con số đẹp cho qua. Hứa 900.000 đồng rồi trả đủ 900.000 thì lần sau người ta còn muốn nghe bạn. Và nếu ai hứa xóa sạch nợ giúp bạn, chỉ cần đóng phí trước, hãy cúp máy.`,
    calculation: '9 × 200.000 = 1.800.000 đồng phí gia hạn trong ba tháng, nợ vẫn còn nguyên',
    myth: {
      statement: 'Đang thiếu tiền thì tránh nghe điện thoại của chủ nợ.',
      explanation:
        'Bạn im lặng thì chủ nợ chỉ còn cách làm theo quy định. Bạn gọi trước thì hai bên còn có chuyện để thỏa thuận.',
    },
    takeaways: [
      'Gọi trước ngày đến hạn.',
      'Nói rõ số tiền và ngày mà bạn trả được.',
      'Xin xác nhận bằng tin nhắn hoặc email.',
    ],
    practice: {
      question:
        'Vay 1.800.000 đồng, cứ mười ngày chưa trả thì đóng 200.000 phí gia hạn. Sau ba tháng, riêng tiền phí là bao nhiêu?',
      steps: [
        'Ba tháng là chín lần mười ngày.',
        'Nhân với phí: 9 × 200.000 = 1.800.000 đồng.',
        'Nhìn lại khoản vay: vẫn còn nợ 1.800.000 đồng.',
      ],
      explanation: 'Chín lần gia hạn, mỗi lần 200.000 đồng, và nợ vẫn còn nguyên.',
    },
    quiz: [
      {
        question: 'Hôm nay ngày 9, bạn biết ngày 15 sẽ không đủ tiền trả góp. Khi nào nên gọi?',
        right: ['Hôm nay', 'Càng sớm càng còn nhiều cách để chọn.'],
        wrong: [
          ['Tối ngày 14', 'Sát giờ thì chẳng còn mấy cách.'],
          ['Khi họ gọi đòi', 'Khi họ gọi đòi thì bạn đã trễ hạn rồi.'],
        ],
      },
      {
        question: 'Xin trả chậm, câu nào dễ được đồng ý nhất?',
        right: [
          '“Em trả 900.000 ngày 15, 900.000 ngày 30”',
          'Có số, có ngày thì người ta mới ghi nhận được.',
        ],
        wrong: [
          ['“Em sẽ trả sớm nhất có thể”', 'Sớm nhất là ngày nào? Người nghe không biết.'],
          ['“Mai em trả đủ”, cho qua chuyện', 'Lỡ hẹn một lần, lần sau rất khó nói chuyện.'],
        ],
      },
      {
        question: 'Một người nhắn: “Đóng 500.000 đồng, bảo đảm xóa hết nợ cho bạn.” Bạn nghĩ sao?',
        right: ['Rất có thể là lừa đảo', 'Đòi tiền trước và bảo đảm trước đều là dấu hiệu xấu.'],
        wrong: [
          ['Rẻ quá, nên thử', 'Đóng xong, bạn vẫn nợ như cũ và mất thêm 500.000.'],
          ['Chắc là người của ngân hàng', 'Muốn giảm nợ thì nói thẳng với chính nơi cho vay.'],
        ],
      },
    ],
    action:
      'Xem mục Hóa đơn trong TanDry: hai tuần tới có khoản nào bạn thấy lo không? Viết sẵn câu sẽ nói, có số tiền và ngày.',
  },
  en: {
    title: 'Can’t pay on time? Call before they call you',
    objective:
      'Ask for more time while there are days left, with an amount you can keep to and the answer in writing.',
    body: `
      The café has cut its shifts, and Hòa’s pay is much smaller this month. On the 15th an installment of 1,800,000 đồng is due for her motorbike. So far she has 900,000. Today is the 9th.
      An ad pops up on her phone: borrow 1,800,000 đồng, approved in five minutes. Can’t repay yet? Just pay a renewal fee of 200,000 every ten days.

      Hòa counts on the calendar. Three months means nine renewals. They cost 1,800,000 đồng, exactly what she would borrow, and she would still owe all of it.
      Over a year, the fee would come to 7,300,000 đồng, more than four times the loan. A lender that isn’t a credit institution (a bank, a finance company, a people’s credit fund) may charge at most 20% interest a year: 360,000.

      So Hòa calls the finance company. “I can pay 900,000 on the 15th and the rest on the 30th. Could you confirm that by text or email?”
      Hòa got three things right: she called six days early, named two amounts with dates, and asked for something in writing. Not everyone will agree. But then she at least has time to ask about the late fee and look for another way.

      Don’t promise a pretty number to get it over with. If you promise 900,000 đồng and pay 900,000, they’ll want to listen next time. And if someone offers to wipe out your debts for a fee in advance, hang up.`,
    calculation: '9 × 200,000 = 1,800,000 đồng of renewal fees in three months, and the debt is still there',
    myth: {
      statement: 'When you are short of money, don’t pick up when a lender calls.',
      explanation:
        'If you stay silent, all they can do is follow their rules. If you call first, there is something to agree on.',
    },
    takeaways: [
      'Call before the payment is due.',
      'Name an amount and a day that you can keep to.',
      'Ask for a text or an email to confirm it.',
    ],
    practice: {
      question:
        'You borrow 1,800,000 đồng and pay a 200,000 renewal fee for every ten days you don’t repay. What are the fees after three months?',
      steps: [
        'Three months is nine times ten days.',
        'Multiply by the fee: 9 × 200,000 = 1,800,000 đồng.',
        'The loan of 1,800,000 đồng is still to be repaid.',
      ],
      explanation: 'Nine renewals at 200,000 đồng each, and the loan is still all there.',
    },
    quiz: [
      {
        question:
          'It is the 9th, and you know that you can’t pay the full installment on the 15th. When do you call?',
        right: ['Today', 'The earlier you call, the more there is to choose from.'],
        wrong: [
          ['On the evening of the 14th', 'At the last minute, hardly any way is left.'],
          ['When they call me', 'By the time they call, you are already late.'],
        ],
      },
      {
        question: 'You ask for more time. Which sentence has the best chance?',
        right: [
          '“900,000 on the 15th, 900,000 on the 30th”',
          'With amounts and dates, they have something to write down.',
        ],
        wrong: [
          ['“I’ll pay as soon as I can”', 'When is “as soon as I can”? Nobody can tell.'],
          ['“All of it tomorrow”, to end the call', 'Break one promise, and the next talk gets much harder.'],
        ],
      },
      {
        question:
          'A message says: “Pay 500,000 đồng, and we guarantee to clear all your debts.” What do you think?',
        right: ['It’s probably a scam', 'Money first and a guarantee: both are bad signs.'],
        wrong: [
          ['So cheap that it’s worth a try', 'You would owe as much as before and be 500,000 poorer.'],
          ['They must be from the bank', 'To lower a debt, talk to the lender itself.'],
        ],
      },
    ],
    action:
      'Look at Bills in TanDry: is there a payment in the next two weeks that worries you? Write down what you would say, with an amount and a day.',
  },
};
