/*
 * Teaches that emergency money should be chosen by how fast it can be withdrawn and only then by
 * its interest, using one worked story told in Vietnamese and again in English. The module is
 * plain data: it exports a single object and runs no logic. Numbers, sources and answer positions
 * are stated once at the top level, and both language blocks lean on them, so a changed amount has
 * to be carried through the equations, the story, the calculation line, the practice steps and the
 * quiz in both languages. The import is type-only and leaves nothing behind at run time.
 */
import type { LessonContent } from './lessonContent';

/**
 * The second equation writes 0.2% as 2 / 1000 and takes 5 / 12 of a year because the deposit is
 * broken one month before its six-month term: 15,000,000 gives 30,000 a year, so 12,500. Against
 * the full 375,000 the loss is 362,500. The later split is 3,000,000 plus three deposits of
 * 4,000,000, which adds up to the same 15,000,000. The 200,000 in the practice appears twice with
 * different meanings, one deposit's yearly interest and two deposits' half-year interest, so
 * changing the rate or term affects them differently. The quiz needs 3,500,000 to stay below one
 * deposit.
 */
export const withinReach: LessonContent = {
  number: '17',
  chapter: '08',
  competency: 'saving.within-reach',
  sources: ['ndsu-emergency-fund', 'osc-investment-risk'],
  equations: [
    '15000000 * 5 / 100 / 2 = 375000',
    '15000000 * 2 / 1000 * 5 / 12 = 12500',
    '375000 - 12500 = 362500',
    '15000000 - 3000000 = 12000000',
    '12000000 / 3 = 4000000',
    '4000000 * 5 / 100 / 2 = 100000',
    '2 * 100000 = 200000',
  ],
  correctIndexes: [0, 1, 2],
  vi: {
    title: 'Nửa đêm cần tiền, có rút được ngay không?',
    objective: 'Chọn chỗ cất tiền khẩn cấp theo việc lấy ra nhanh đến đâu, rồi mới nhìn đến tiền lãi.',
    body: `
      Mười một giờ đêm Chủ nhật, ba của Nam bị ngã. Bệnh viện yêu cầu tạm ứng 3.000.000 đồng. Nam có hẳn 15.000.000 đồng để dành, nhưng nằm hết trong một sổ tiết kiệm sáu tháng mở tại quầy. Đêm đó, Nam phải gọi Khoa dậy để mượn tiền.

      Sáng thứ Hai, một tháng trước hạn, Nam ra quầy. Sổ của Nam không cho rút một phần, nên phải rút hết. Giả sử lãi 5% một năm, đúng hạn sẽ được 375.000 đồng. Rút sớm, lãi chỉ còn 0,2% một năm: 12.500 đồng. Vậy là mất 362.500 đồng.
      Mấy tháng sau, khi đã gom lại đủ 15.000.000 đồng, Nam gửi theo cách khác: 3.000.000 để trong tài khoản lúc nào cũng rút được, phần còn lại chia thành ba sổ nhỏ, mỗi sổ 4.000.000.

      Lần sau có chuyện, Nam lấy phần rút ngay trước. Nếu vẫn thiếu, Nam chỉ phải rút một sổ. Hai sổ kia cứ nằm yên mà sinh lãi.

      Trước khi gửi, Nam hỏi ngân hàng ba câu: có rút một phần được không, rút trước hạn thì còn bao nhiêu lãi, và nửa đêm có tự rút trên điện thoại được không? Mỗi nơi trả lời một khác.
      Vàng gửi mẹ cất trong tủ hay tiền cho người quen mượn cũng là tiền của bạn. Chỉ có điều, nửa đêm thì quầy thu viện phí không nhận.`,
    calculation: '375.000 − 12.500 = 362.500 đồng tiền lãi mất đi khi rút sớm cả sổ (lãi suất giả định)',
    myth: {
      statement: 'Tiền khẩn cấp nên gửi ở nơi lãi cao nhất.',
      explanation:
        'Việc của khoản này là có mặt đúng lúc. Lãi cao mà không lấy ra kịp thì bạn vẫn phải đi vay.',
    },
    takeaways: [
      'Hỏi “lấy ra mất bao lâu?” trước khi hỏi lãi.',
      'Giữ một phần ở nơi nửa đêm cũng rút được.',
      'Chia phần còn lại thành vài sổ nhỏ.',
    ],
    practice: {
      question:
        'Nam có ba sổ sáu tháng, mỗi sổ 4.000.000 đồng, lãi giả định 5% một năm. Nam phải rút sớm một sổ. Đến hạn, hai sổ còn lại sinh bao nhiêu lãi?',
      steps: [
        'Lãi một năm của một sổ: 4.000.000 × 5% = 200.000 đồng.',
        'Sáu tháng là một nửa: 100.000 đồng.',
        'Hai sổ: 2 × 100.000 = 200.000 đồng.',
      ],
      explanation: '200.000 đồng. Rút sớm một sổ không đụng tới hai sổ kia.',
    },
    quiz: [
      {
        question: 'Với tiền khẩn cấp, nên hỏi điều gì trước tiên?',
        right: ['Lấy ra mất bao lâu', 'Chuyện khẩn cấp không đợi đến giờ mở cửa.'],
        wrong: [
          ['Nơi nào lãi cao nhất', 'Lãi cũng đáng hỏi, nhưng để câu thứ hai.'],
          ['Bạn bè gửi ở đâu', 'Bạn bè đâu cần tiền vào cùng một đêm với bạn.'],
        ],
      },
      {
        question: 'Nam có ba sổ, mỗi sổ 4.000.000 đồng, và cần gấp 3.500.000. Rút thế nào?',
        right: ['Rút một sổ', 'Một sổ là đủ, hai sổ kia giữ nguyên lãi.'],
        wrong: [
          ['Rút cả ba cho chắc', 'Rút cả ba thì hai sổ mất lãi mà chẳng để làm gì.'],
          ['Giữ sổ, đi vay nóng', 'Tiền vay nóng thường đắt hơn phần lãi mất đi.'],
        ],
      },
      {
        question: 'Phần tiền phải có ngay trong đêm thì để ở đâu?',
        right: ['Tài khoản rút được bất cứ lúc nào', 'Vài phút là trả được viện phí.'],
        wrong: [
          ['Cổ phiếu đang lên', 'Cổ phiếu thì nửa đêm không bán được, mà sáng mai có thể xuống giá.'],
          ['Cho bạn thân mượn', 'Đúng đêm đó, bạn thân có thể cũng đang kẹt.'],
        ],
      },
    ],
    action:
      'Mở ứng dụng ngân hàng và tìm xem khoản để dành của bạn rút trước hạn thì được bao nhiêu lãi. Chỉ xem thôi, không cần rút.',
  },
  en: {
    title: 'It’s midnight. Can you get at your money?',
    objective:
      'Choose a place for emergency money by how fast you can get it out, and only then by its interest.',
    body: `
      Eleven o’clock on a Sunday night: Nam’s father has had a fall. The hospital wants 3,000,000 đồng in advance. Nam has five times as much in savings, but all of it sits in a six-month deposit that only the bank counter can pay out. He has to wake Khoa and borrow.

      On Monday, a month before it is due, he has to break the whole deposit: his bank won’t pay out just a part. Let’s say it paid 5% a year: a month later he would have had 375,000 đồng in interest. Taken out early, it earns only 0.2% a year, or 12,500. That costs him 362,500.
      A few months later, Nam has saved up 15,000,000 đồng again, and he spreads it differently. He keeps 3,000,000 in an account that he can use at any hour. The rest becomes three small deposits of 4,000,000 each.

      The next time something happens, he takes the ready money first. If that isn’t enough, he breaks one deposit. The other two go on earning in peace.

      Before putting money in, Nam asks the bank three things: can I take out just a part, how much interest is left if I take money out early, and can I do that on my phone at midnight? Every bank has its own answer.
      The gold in your mother’s wardrobe and the money you lent a friend are yours, too. But at midnight the hospital cashier won’t take either.`,
    calculation:
      '375,000 − 12,500 = 362,500 đồng of interest lost by breaking the whole deposit (invented rates)',
    myth: {
      statement: 'Emergency money belongs where the interest is highest.',
      explanation:
        'Its job is to be there in time. If you can’t get at it, you end up borrowing, whatever it earns.',
    },
    takeaways: [
      'Ask how long it takes to get the money out, then ask about interest.',
      'Keep a part where you can reach it tonight.',
      'Split the rest into a few small deposits.',
    ],
    practice: {
      question:
        'Nam has three six-month deposits of 4,000,000 đồng at an invented 5% a year. He has to break one. How much interest do the other two earn by the end of their term?',
      steps: [
        'One deposit in a year: 4,000,000 × 5% = 200,000 đồng.',
        'Six months is half of that: 100,000 đồng.',
        'Two deposits: 2 × 100,000 = 200,000 đồng.',
      ],
      explanation: '200,000 đồng. The broken deposit leaves the other two alone.',
    },
    quiz: [
      {
        question: 'With emergency money, what do you ask first?',
        right: ['How long it takes to get it out', 'Emergencies don’t wait for opening hours.'],
        wrong: [
          ['Where the interest is highest', 'Interest is worth asking about, too, but second.'],
          ['Where my friends keep theirs', 'Your friends need their money on other nights.'],
        ],
      },
      {
        question:
          'Nam has three deposits of 4,000,000 đồng each and needs 3,500,000 right away. What does he do?',
        right: ['Break one deposit', 'One is enough; the other two keep their interest.'],
        wrong: [
          ['Break all three, to be safe', 'If he breaks all three, two lose their interest for nothing.'],
          ['Keep them and take a quick loan', 'A quick loan usually costs more than the interest he loses.'],
        ],
      },
      {
        question: 'Where do you keep the part that you may need this very night?',
        right: ['In an account you can use at any hour', 'The hospital is paid within minutes.'],
        wrong: [
          ['In shares that are going up', 'Shares can’t be sold at midnight, and tomorrow they may be down.'],
          ['Lent to your best friend', 'On that very night your friend may be short as well.'],
        ],
      },
    ],
    action:
      'Open your banking app and look up what your savings would earn if you took them out early. Just look; leave the money where it is.',
  },
};
