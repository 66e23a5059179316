/*
 * Holds one lesson, in Vietnamese and English, about fake jobs that demand money before paying
 * any. It is plain data with no logic: a single constant, typed as LessonContent, carries the
 * facts shared by both languages at the top level, and the `vi` and `en` blocks carry parallel
 * wording. The story sets up the amounts, then the calculation, practice and first two quiz
 * questions reuse the same pattern of small bait and larger top-ups. The type import is erased at
 * compile time, so it adds no runtime dependency.
 */
import type { LessonContent } from './lessonContent';

/**
 * The sums in `equations` back the amounts in the prose, so change them together: the type checks
 * shape, not arithmetic. Day one returns 400,000 for 200,000, a gain of 200,000; later top-ups of
 * 1, 3 and 6 million make 10,000,000, leaving a loss of 9,800,000, which is also `estimate.answer`
 * and exactly 98 steps of 100,000. The 4,000,000 sum serves the second quiz question, asked before
 * the last top-up. `correctIndexes` has one entry per question, within 0 to 2 for one right and
 * two wrong options, and serves both languages, so keep the questions in the same order in both.
 */
export const payToGetPaid: LessonContent = {
  number: '09',
  chapter: '05',
  competency: 'safety.pay-to-get-paid',
  sources: ['central-bank-scams', 'dfpi-red-flags', 'bank-account-safety'],
  equations: [
    '400000 - 200000 = 200000',
    '1000000 + 3000000 + 6000000 = 10000000',
    '10000000 - 200000 = 9800000',
    '1000000 + 3000000 = 4000000',
  ],
  estimate: { answer: 9_800_000, step: 100_000 },
  correctIndexes: [2, 0, 1],
  vi: {
    title: 'Việc nhẹ lương cao, nhưng phải nạp tiền trước',
    objective: 'Nhận ra kiểu tuyển dụng bắt người đi làm trả tiền, và biết dừng lại dù đã lỡ chuyển.',
    body: `
      “Việc nhẹ tại nhà: bấm thích video, mỗi ngày 300.000 đồng.” Phát, sinh viên năm hai, nhắn thử. Nhiệm vụ đầu cần nạp 200.000 đồng. Nửa tiếng sau, 400.000 đồng về tài khoản. Tiền thật hẳn hoi.
      Hôm sau có “nhiệm vụ lớn”, nạp 1.000.000 đồng. Rồi hệ thống báo Phát bấm sai, nạp 3.000.000 để mở khóa. Rồi đóng “thuế rút tiền” 6.000.000. Lần nào màn hình cũng hiện số dư to hơn.

      Số dư trên màn hình là do kẻ gian tự gõ vào. Phát đã nạp thêm 10.000.000 đồng. Trừ 200.000 đồng kiếm được hôm đầu, Phát mất 9.800.000.
      Khoản kiếm được hôm đầu là mồi. Chúng trả trước một ít để Phát tin rằng tiền nạp vào sẽ quay ra.

      Ở bước nào Phát cũng nghĩ: nạp một lần nữa là lấy lại được hết. Tiền đã gửi đi thì gửi thêm cũng không kéo về được. Mỗi lần bị đòi nạp, hãy quyết định lại từ đầu, như thể hôm nay mới gặp họ lần đầu.
      Kịch bản thay đổi liên tục, nên chỉ cần nhớ một câu: đi làm là để nhận tiền. Nơi nào bắt bạn trả tiền để được làm, hoặc để lấy lương, thì dừng.

      Lỡ chuyển rồi thì gọi ngân hàng ngay, chụp lại tin nhắn và số tài khoản, rồi trình báo công an. Đừng xóa vì xấu hổ. Lừa người là nghề của chúng, ai cũng có thể mắc bẫy.
      Sau đó có thể xuất hiện một người hứa lấy lại tiền giúp bạn, chỉ cần đóng phí trước. Đó là màn hai của vở kịch cũ.`,
    calculation: '1.000.000 + 3.000.000 + 6.000.000 − 200.000 = mất 9.800.000 đồng',
    myth: {
      statement: 'Họ đã trả tiền thật một lần, vậy là đáng tin.',
      explanation:
        'Lần trả đầu tiên là mồi. Trả 200.000 đồng để lấy 10.000.000 thì kẻ lừa đảo nào cũng sẵn lòng.',
    },
    takeaways: [
      'Đi làm là để nhận tiền, không phải để nạp tiền.',
      'Lần trả đầu tiên có thể là mồi.',
      'Nạp thêm không cứu được tiền đã nạp.',
    ],
    practice: {
      question:
        'Hôm đầu Phát kiếm được 200.000 đồng. Sau đó Phát nạp 1 triệu, 3 triệu, rồi 6 triệu. Cuối cùng Phát mất bao nhiêu?',
      steps: [
        'Cộng ba lần nạp: 1.000.000 + 3.000.000 + 6.000.000 = 10.000.000 đồng.',
        'Trừ khoản kiếm được hôm đầu: 10.000.000 − 200.000 = 9.800.000 đồng.',
        'Số dư trên màn hình không tính, vì không có thật.',
      ],
      explanation: 'Ba lần nạp là 10.000.000 đồng, trừ 200.000 đồng mồi đã nhận.',
    },
    quiz: [
      {
        question:
          'Chỗ tuyển dụng gửi bạn 150.000 đồng “lương thử”, rồi mời nạp 2.000.000. Khoản 150.000 ấy là gì?',
        right: ['Mồi', 'Trả một ít để bạn tin và nạp nhiều hơn.'],
        wrong: [
          ['Bằng chứng công ty có thật', 'Chuyển 150.000 đồng thì ai cũng làm được.'],
          ['Lương của bạn', 'Lương thì không kèm lời mời nạp tiền.'],
        ],
      },
      {
        question: 'Phát đã nạp 4.000.000 đồng. Họ đòi thêm 6.000.000 để rút được hết. Phát nên làm gì?',
        right: ['Giữ lại 6.000.000 và dừng', '4.000.000 đã đi rồi. 6.000.000 thì vẫn còn giữ được.'],
        wrong: [
          ['Nạp nốt để cứu 4.000.000', 'Nạp nốt thì khoản mất chỉ lớn thêm.'],
          ['Xin nạp một nửa trước', 'Nạp một nửa thì tiền cũng vào đúng cái túi ấy.'],
        ],
      },
      {
        question: 'Câu nào trong tin tuyển dụng nên làm bạn dừng lại ngay?',
        right: [
          'Đóng 500.000 đồng để giữ chỗ làm',
          'Người tuyển dụng trả tiền cho bạn, không phải ngược lại.',
        ],
        wrong: [
          ['Làm ca tối, nghỉ thứ Hai', 'Làm ca tối, nghỉ thứ Hai là chuyện bình thường.'],
          ['Phỏng vấn tại cửa hàng', 'Đến tận cửa hàng thì bạn thấy được chỗ làm có thật.'],
        ],
      },
    ],
    action:
      'Kể câu chuyện của Phát cho một người bạn đang tìm việc làm thêm. Một phút của bạn có thể đỡ cho họ nhiều tháng lương.',
  },
  en: {
    title: 'Easy work, great pay, just top up first',
    objective:
      'Spot the kind of job that makes you pay, and know how to stop even after you have sent money.',
    body: `
      “Easy work from home: like videos, earn 300,000 đồng a day.” Phát, a college sophomore, gives it a try. The first task needs a top-up of 200,000 đồng. Half an hour later, 400,000 arrives in his account. Real money.
      The next day brings a “big task” for 1,000,000 đồng. Then the system says that he tapped the wrong button: 3,000,000 to unlock. Then “withdrawal tax”, 6,000,000. Each time, the balance on his screen gets bigger.

      The balance on the screen was typed in by a crook. Phát has sent another 10,000,000 đồng. Take off the 200,000 he made on the first day, and he has lost 9,800,000.
      The first day’s profit was bait. They paid him a little so that he would believe in money coming back.

      At every step he thought: one more, and I’ll have it all back. But sending more doesn’t pull back what has gone. Whenever someone asks for another top-up, decide afresh, as if you had met them only today.
      The story changes all the time, so one sentence will have to do: work is where you get money. If you have to pay to be allowed to work, or to collect your wages, stop.

      If you have already sent money, call your bank at once, take screenshots of the chat and the account number, and report it to the police. Don’t delete it all out of shame. Fooling people is their trade, and anyone can fall for it.
      Afterwards someone may turn up who promises to get your money back, for a fee in advance. That is act two of the same play.`,
    calculation: '1,000,000 + 3,000,000 + 6,000,000 − 200,000 = 9,800,000 đồng lost',
    myth: {
      statement: 'They paid me real money once, so I can trust them.',
      explanation: 'The first payment is bait. Any crook will gladly pay 200,000 đồng to catch 10,000,000.',
    },
    takeaways: [
      'Work is where you get money, not where you pay it in.',
      'The first payment may be bait.',
      'Sending more won’t rescue what you have sent.',
    ],
    practice: {
      question:
        'On the first day Phát makes 200,000 đồng. Then he sends 1 million, 3 million and 6 million. How much does he lose in the end?',
      steps: [
        'Add up the three top-ups: 1,000,000 + 3,000,000 + 6,000,000 = 10,000,000 đồng.',
        'Take off the first day’s profit: 10,000,000 − 200,000 = 9,800,000 đồng.',
        'Ignore the balance on the screen. It doesn’t exist.',
      ],
      explanation: 'Three top-ups make 10,000,000 đồng, minus the 200,000 he got as bait.',
    },
    quiz: [
      {
        question:
          'An employer sends you 150,000 đồng of “trial wages” and then asks for a 2,000,000 top-up. What was the 150,000?',
        right: ['Bait', 'They pay a little so that you trust them with more.'],
        wrong: [
          ['Proof that the company is real', 'Anyone can send 150,000 đồng.'],
          ['Your wages', 'Wages don’t come with a request for a top-up.'],
        ],
      },
      {
        question:
          'Phát has sent 4,000,000 đồng. Now they want another 6,000,000 before he can withdraw. What should he do?',
        right: ['Keep the 6,000,000 and stop', 'The 4,000,000 is gone. The 6,000,000 is still his.'],
        wrong: [
          ['Pay up to save the 4,000,000', 'Paying up only makes the loss bigger.'],
          ['Offer to pay half of it first', 'Whatever he sends, even half, goes into the very same pocket.'],
        ],
      },
      {
        question: 'Which line in a job ad should make you stop at once?',
        right: ['Pay 500,000 đồng to reserve your place', 'An employer pays you, not the other way around.'],
        wrong: [
          ['Evening shifts, Mondays off', 'Evening shifts are perfectly normal.'],
          ['Interviews take place in our shop', 'An interview in the shop shows you that the place exists.'],
        ],
      },
    ],
    action:
      'Tell Phát’s story to a friend who is looking for a side job. A minute of yours may save them months of pay.',
  },
};
