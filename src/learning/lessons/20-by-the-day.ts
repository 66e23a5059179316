/*
 * Turns a loan price quoted per million per day into a yearly cost, so that it can be compared
 * with other loans and with a legal ceiling. The exported data follows one path: the daily charge
 * for the whole loan, then times 365, then measured against the loan itself and against 20% a
 * year. The quiz reuses that method with other amounts and with a monthly rate. The equations are
 * strings of plain integers, so the type checker does not verify their arithmetic, and a changed
 * rate has to be recalculated by hand in both language blocks.
 */
import type { LessonContent } from './lessonContent';

/**
 * Ten million at 3,000 per million is 30,000 a day and 10,950,000 a year. Multiplying by 1000
 * before dividing by the loan gives 1095, tenths of a percent, which keeps the equation in whole
 * numbers while the text says 109.5%. That exceeds five times the 20% ceiling, the point the story
 * relies on. The wrong quiz answers come from stopping early: 10,000 is one day's interest and
 * 730,000 is a year's on one million instead of five. Their feedback names that exact slip, so
 * option and feedback must change together. The 2% a month is simply multiplied by 12, without
 * compounding.
 */
export const byTheDay: LessonContent = {
  number: '20',
  chapter: '10',
  competency: 'borrowing.by-the-day',
  sources: ['loan-rate-cap'],
  equations: [
    '10 * 3000 = 30000',
    '30000 * 365 = 10950000',
    '10950000 * 1000 / 10000000 = 1095',
    '10000000 * 20 / 100 = 2000000',
    '10000000 - 6000000 = 4000000',
    '5 * 2000 * 365 = 3650000',
    '2000 * 365 = 730000',
    '2 * 12 = 24',
  ],
  estimate: { answer: 10_950_000, step: 150_000 },
  correctIndexes: [2, 1, 0],
  vi: {
    title: '“Ba ngàn một triệu một ngày” là bao nhiêu?',
    objective: 'Đổi tiền lãi tính theo ngày ra tiền lãi của cả năm, trước khi gật đầu với một khoản vay.',
    body: `
      Quyên cần 10.000.000 đồng để sửa xe bánh mì. Anh cho vay đầu đường nói nhẹ tênh: “Ba ngàn một triệu một ngày thôi em.” Ba ngàn thì gửi xe còn chưa đủ.
      Quyên tính thử. Mười triệu thì mỗi ngày 30.000 đồng, bằng một ổ bánh mì đặc biệt. Nghe vẫn ổn.

      Rồi Quyên nhân với 365. Một năm là 10.950.000 đồng tiền lãi, nhiều hơn cả số vay, mà 10.000.000 đồng gốc thì vẫn còn nguyên.
      Lãi tính theo ngày nghe nhỏ, vì một ngày rất ngắn. Muốn so hai khoản vay, hãy tính lãi cả năm của từng khoản.

      Trừ các tổ chức tín dụng như ngân hàng, ai cho vay cũng có mức trần: lãi nhiều nhất 20% một năm. Với 10.000.000 đồng, đó là 2.000.000. Phần lãi vượt trần không có hiệu lực. Lãi gấp năm lần trần là dấu hiệu của tội cho vay nặng lãi. Anh cho vay kia đòi 10.950.000, tức là 109,5%.
      Ngân hàng và công ty tài chính theo quy định riêng. Với họ, hãy hỏi thẳng: tính hết lãi và phí, một năm tôi trả bao nhiêu?

      Cuối cùng Quyên mượn dì 6.000.000 đồng, viết giấy đàng hoàng, và sửa cái bếp trước. Mái che 4.000.000 đồng thì để vài tháng nữa. Vài hôm sau, xe bánh mì lại mở hàng.`,
    calculation: '10 × 3.000 × 365 = 10.950.000 đồng tiền lãi một năm cho 10.000.000 đồng vay',
    myth: {
      statement: 'Lãi có vài ngàn một ngày thì trả lúc nào chẳng được.',
      explanation:
        'Vài ngàn ấy tính cho mỗi triệu và cho mỗi ngày. Nhân với số triệu, rồi với 365, bạn mới thấy giá thật.',
    },
    takeaways: [
      'Lãi theo ngày: nhân với số triệu, rồi nhân với 365.',
      'So hai khoản vay thì so tiền lãi cả năm.',
      'Trừ các tổ chức tín dụng như ngân hàng, lãi nhiều nhất 20% một năm.',
    ],
    practice: {
      question: '“Ba ngàn một triệu một ngày.” Vay 10.000.000 đồng kiểu này, một năm tiền lãi là bao nhiêu?',
      steps: [
        'Mỗi ngày: 10 × 3.000 = 30.000 đồng.',
        'Mỗi năm: 30.000 × 365 = 10.950.000 đồng.',
        'So với số vay: lãi đã nhiều hơn gốc.',
      ],
      explanation: 'Mỗi ngày 30.000 đồng, nhân với 365, và gốc vẫn còn nguyên.',
    },
    quiz: [
      {
        question: 'Vay 5.000.000 đồng, lãi “hai ngàn một triệu một ngày”. Một năm tiền lãi là bao nhiêu?',
        right: ['3.650.000 đồng', 'Mỗi ngày 10.000 đồng, nhân với 365.'],
        wrong: [
          ['10.000 đồng', 'Bạn mới tính tiền lãi một ngày.'],
          ['730.000 đồng', 'Bạn mới tính lãi của một triệu, mà khoản vay là năm triệu.'],
        ],
      },
      {
        question: 'Một người cho vay 2% mỗi tháng, người kia 20% mỗi năm. Bên nào rẻ hơn?',
        right: ['Bên 20% mỗi năm', '2% mỗi tháng thành 24% một năm, còn vượt cả mức trần 20%.'],
        wrong: [
          ['Bên 2% mỗi tháng', 'Bên kia lấy 2% mỗi tháng, cả năm thành 24%.'],
          ['Hai bên như nhau', 'Bên kia lấy 2% mỗi tháng, cả năm thành 24%, đắt hơn.'],
        ],
      },
      {
        question: 'Bạn vay người quen 10.000.000 đồng. Theo luật, lãi một năm nhiều nhất là bao nhiêu?',
        right: ['2.000.000 đồng', 'Mức trần là 20% một năm.'],
        wrong: [
          ['10.950.000 đồng', 'Mức bạn chọn là “ba ngàn một triệu một ngày”, vượt trần rất xa.'],
          ['Bao nhiêu cũng được, miễn có ký', 'Phần vượt trần không có hiệu lực, dù đã ký.'],
        ],
      },
    ],
    action:
      'Lần tới đi ngang một tờ rơi cho vay dán trên cột điện, hãy đổi mức lãi ấy ra một năm. Chỉ đọc và tính thôi, đừng gọi.',
  },
  en: {
    title: '“Three thousand per million per day”: how much is that?',
    objective: 'Turn interest by the day into interest for a whole year before you say yes to a loan.',
    body: `
      Quyên needs 10,000,000 đồng to repair her bánh mì cart. The lender at the corner makes it sound like nothing: “Just three thousand per million per day.” Three thousand won’t even park your motorbike.
      She does the sum. For ten million that is 30,000 đồng a day, the price of one deluxe bánh mì. Still not bad.

      Then she multiplies by 365. A year of interest comes to 10,950,000 đồng. That is more than the loan itself, and the 10,000,000 is still to be paid back.
      Interest by the day sounds small because a day is short. To compare two loans, work out a year of each.

      Except for credit institutions such as banks, the law sets every lender a ceiling: 20% interest a year. On 10,000,000 đồng that is 2,000,000. Anything above the ceiling isn’t valid, and a rate of five times the ceiling is a sign of the crime of usury. The lender at the corner wants 10,950,000, or 109.5%.
      Banks and finance companies follow rules of their own. Ask them straight out: with all interest and fees, what do I pay in a year?

      In the end Quyên borrows 6,000,000 đồng from her aunt, puts it in writing, and has the stove repaired first. The new roof, 4,000,000, can wait a few months. A few days later, the cart is open again.`,
    calculation: '10 × 3,000 × 365 = 10,950,000 đồng of interest a year on a loan of 10,000,000',
    myth: {
      statement: 'A few thousand a day is so little that there is no hurry to repay.',
      explanation:
        'It is a few thousand for each million and each day. Multiply by the millions and by 365, and you see the real price.',
    },
    takeaways: [
      'Interest by the day: times the millions, times 365.',
      'Compare two loans by what they cost in a year.',
      'Except for credit institutions such as banks, the legal ceiling is 20% a year.',
    ],
    practice: {
      question:
        '“Three thousand per million per day.” You borrow 10,000,000 đồng like that. What is the interest for a year?',
      steps: [
        'Each day: 10 × 3,000 = 30,000 đồng.',
        'Each year: 30,000 × 365 = 10,950,000 đồng.',
        'Compare it with the loan: the interest is more.',
      ],
      explanation: 'It is 30,000 đồng a day, times 365, and the loan itself is still to be paid back.',
    },
    quiz: [
      {
        question:
          'You borrow 5,000,000 đồng at “two thousand per million per day”. What is the interest for a year?',
        right: ['3,650,000 đồng', '10,000 đồng a day, times 365.'],
        wrong: [
          ['10,000 đồng', 'You worked out the interest for one day.'],
          ['730,000 đồng', 'You worked out the interest for one million, and the loan is five.'],
        ],
      },
      {
        question: 'One person lends at 2% a month, another at 20% a year. Which is cheaper?',
        right: ['20% a year', '2% a month makes 24% a year, which is even above the legal ceiling of 20%.'],
        wrong: [
          ['2% a month', 'Over twelve months, 2% a month becomes 24%.'],
          ['They are the same', 'At 2% a month you pay 24% a year, which is more.'],
        ],
      },
      {
        question:
          'You borrow 10,000,000 đồng from someone you know. What is the most interest the law allows for a year?',
        right: ['2,000,000 đồng', 'The ceiling is 20% a year.'],
        wrong: [
          ['10,950,000 đồng', 'You picked what the lender at the corner wants, far above the ceiling.'],
          ['Whatever both of you sign', 'Interest above the ceiling isn’t valid, signed or not.'],
        ],
      },
    ],
    action:
      'The next time you pass a loan flyer on a lamppost, work out its interest for a whole year. Just do the math; don’t call.',
  },
};
