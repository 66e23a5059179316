/*
 * Shows what a rented-out bank account really carries, by setting a small monthly rent against the
 * sum that passes through in the owner's name. As static lesson data it moves from the story to a
 * single multiplication, then to a practice that asks for the same result and a quiz that applies
 * the idea to accounts and ID photos. The two language blocks share the top-level equations,
 * estimate, sources and answer positions, so their amounts and the order of their quiz questions
 * have to stay in step. Only the number format differs, with dots in Vietnamese and commas in
 * English.
 */
import type { LessonContent } from './lessonContent';

/**
 * The sum is 30 payments × 2,500,000 = 75,000,000, and dividing by the 1,000,000 rent gives the 75
 * times used in the practice. The estimate's step equals one payment, so its answer lies exactly
 * 30 steps from zero; a new payment size should move both values. The asOf date is the last day of
 * the half-year that the claim covers, and the 56 cases and 110 million records recur in both
 * bodies, so a newer figure means changing the claim, the date and both texts. correctIndexes has
 * one entry per quiz question, each from 0 to 2 because a question has three options.
 */
export const nameNotForRent: LessonContent = {
  number: '19',
  chapter: '10',
  competency: 'safety.name-not-for-rent',
  sources: ['personal-data-law', 'bank-account-safety', 'central-bank-scams'],
  citedFigures: [
    {
      claim:
        'In the first half of 2025, the authorities handled 56 cases of illegal trade in personal data with more than 110 million records.',
      sourceId: 'personal-data-law',
      asOf: '2025-06-30',
    },
  ],
  equations: ['30 * 2500000 = 75000000', '75000000 / 1000000 = 75'],
  estimate: { answer: 75_000_000, step: 2_500_000 },
  correctIndexes: [1, 2, 0],
  vi: {
    title: 'Cho thuê tài khoản là cho thuê tên mình',
    objective: 'Hiểu vì sao có người trả tiền để dùng tài khoản của bạn, và giữ cái tên ấy cho riêng mình.',
    body: `
      “Em có tài khoản nào không dùng tới không? Cho anh thuê, mỗi tháng 1.000.000 đồng, em chẳng phải làm gì.” Duy 19 tuổi, còn thiếu nửa tháng tiền trọ. Nghe như tiền từ trên trời rơi xuống.
      Tháng đầu, tiền thuê về đúng hẹn. Cũng tháng đó, 30 lượt tiền chạy qua tài khoản, mỗi lượt 2.500.000 đồng. Vậy là 75.000.000 đồng mang tên Duy, từ những người Duy chưa hề gặp.

      Kẻ lừa đảo cần một chỗ nhận tiền đứng tên người khác. Khi nạn nhân đi trình báo, cái tên trên sao kê là tên Duy.
      “Em không biết gì hết” có thể là lời thật, nhưng Duy vẫn phải giải thích với ngân hàng và công an. Cho thuê hay cho mượn tài khoản là trái luật. Theo quy định từ ngày 9/2/2026, chỉ một tài khoản cũng bị phạt từ 100 đến 150 triệu đồng.

      Thông tin cá nhân của bạn cũng có kẻ muốn mua. Chỉ nửa đầu năm 2025, cơ quan chức năng đã xử lý 56 vụ mua bán dữ liệu cá nhân trái phép, với hơn 110 triệu bản ghi. Những kẻ gọi điện giả danh sống nhờ dữ liệu ấy.
      Giờ đã có Luật Bảo vệ dữ liệu cá nhân. Ai xin ảnh căn cước của bạn, bạn có quyền hỏi dùng để làm gì, từ chối, hoặc yêu cầu xóa.

      Tài khoản, SIM và ảnh căn cước của bạn chỉ để mình bạn dùng. Người lạ nhờ nhận tiền giúp thì từ chối, dù họ nói hay đến đâu. Lỡ cho mượn rồi thì gọi ngân hàng khóa ngay hôm nay, rồi báo công an. Có tiền lạ vào thì đừng tự chuyển trả.`,
    calculation: '30 × 2.500.000 = 75.000.000 đồng mang tên Duy, đổi lấy 1.000.000 đồng tiền thuê',
    myth: {
      statement: 'Tài khoản trống thì cho mượn cũng chẳng mất gì.',
      explanation:
        'Trong tài khoản trống vẫn có một thứ: tên của bạn. Tiền lừa đảo chạy qua đó thì người ta tìm đến bạn trước.',
    },
    takeaways: [
      'Không bán, không cho thuê, không cho mượn tài khoản.',
      'Ai xin ảnh căn cước thì hỏi để làm gì.',
      'Lỡ cho mượn, gọi ngân hàng khóa ngay hôm nay.',
    ],
    practice: {
      question:
        'Duy cho thuê tài khoản ngân hàng lấy 1.000.000 đồng. Trong tháng đó, bao nhiêu tiền lạ chạy qua dưới tên Duy?',
      steps: [
        'Đếm số lượt tiền lạ trong tháng: 30 lượt, mỗi lượt 2.500.000 đồng.',
        'Nhân ra: 30 × 2.500.000 = 75.000.000 đồng.',
        'So với tiền thuê: gấp 75 lần.',
      ],
      explanation: 'Có 30 lượt, mỗi lượt 2.500.000 đồng, gấp 75 lần tiền thuê.',
    },
    quiz: [
      {
        question: 'Vì sao có người chịu trả 1.000.000 đồng để dùng một tài khoản trống?',
        right: ['Để nhận tiền dưới tên người khác', 'Thứ họ mua là tên của bạn.'],
        wrong: [
          ['Vì họ chưa kịp làm thẻ', 'Làm thẻ cho mình thì không cần tên của bạn.'],
          [
            'Vì tài khoản của họ đang bị khóa',
            'Họ hay nói tài khoản bị khóa. Người ngay thẳng thì ra ngân hàng mở lại.',
          ],
        ],
      },
      {
        question: 'Một tiệm trà sữa xin ảnh căn cước hai mặt để làm thẻ tích điểm. Bạn làm gì?',
        right: ['Hỏi để làm gì, không cần thì từ chối', 'Tích điểm trà sữa thì đâu cần đến căn cước.'],
        wrong: [
          ['Gửi, vì là tiệm quen', 'Tiệm quen cũng có thể làm lộ ảnh.'],
          ['Gửi ảnh căn cước của em trai', 'Em trai cũng có một cái tên cần giữ.'],
        ],
      },
      {
        question: 'Duy đã cho thuê tài khoản được một tuần và bắt đầu lo. Làm gì trước?',
        right: ['Gọi ngân hàng khóa tài khoản', 'Khóa hôm nay thì ngày mai không có thêm tiền lạ.'],
        wrong: [
          ['Đợi lấy đủ tiền thuê tháng này', 'Đợi thêm ngày nào là thêm tiền lạ mang tên Duy ngày đó.'],
          ['Xóa ứng dụng ngân hàng', 'Xóa ứng dụng thì tài khoản vẫn chạy.'],
        ],
      },
    ],
    action: 'Nghĩ xem ai đang giữ ảnh căn cước của bạn trong điện thoại của họ. Nhắn một người nhờ xóa đi.',
  },
  en: {
    title: 'Renting out your account means renting out your name',
    objective: 'See why strangers pay to use your bank account, and keep your good name to yourself.',
    body: `
      “Got a bank account you don’t use? Rent it to me. A million a month, and you don’t have to do a thing.” Duy is 19 and half a month behind on his rent. It sounds like a miracle.
      In the first month, the rent for the account arrives on time. In the same month, 30 payments of 2,500,000 đồng run through it. That makes 75,000,000 in Duy’s name, from people he has never met.

      A fraudster needs to collect money under somebody else’s name. When the victims go to the police, the name on their statements is Duy’s.
      “I knew nothing about it” may well be true, but Duy will have to explain himself to the bank and the police. Renting out or lending an account is against the law. Since February 9, 2026, a single account has meant a fine of 100 to 150 million đồng.

      Your personal details are worth money, too. In the first half of 2025 alone, the authorities dealt with 56 cases of illegal trade in personal data, with more than 110 million records. Calls from fake officials live on those records.
      There is now a Law on Personal Data Protection. When someone wants a photo of your ID, you may ask what it is for, say no, or have it deleted.

      Your account, your SIM and your ID photo are for one user: you. If a stranger asks you to receive money for them, say no, however smooth the story. Already lent your account? Have the bank block it today, then tell the police. Money from strangers? Don’t send it back yourself.`,
    calculation: '30 × 2,500,000 = 75,000,000 đồng in Duy’s name, for 1,000,000 đồng of rent',
    myth: {
      statement: 'You can’t lose anything by lending out an empty account.',
      explanation:
        'An empty account still has your name on it. If stolen money runs through, you are the first one they come to.',
    },
    takeaways: [
      'Never sell, rent out or lend your bank account.',
      'Ask what your ID photo is needed for.',
      'Lent your account? Have the bank block it today.',
    ],
    practice: {
      question:
        'Duy rents out his bank account for 1,000,000 đồng. That month, how much money from strangers runs through it in his name?',
      steps: [
        'Count the payments from strangers: 30, of 2,500,000 đồng each.',
        'Multiply: 30 × 2,500,000 = 75,000,000 đồng.',
        'Compare it with the rent he got: 75 times as much.',
      ],
      explanation: 'There were 30 payments of 2,500,000 đồng. That is 75 times what he was paid.',
    },
    quiz: [
      {
        question: 'Why would anyone pay 1,000,000 đồng to use an empty account?',
        right: ['To collect money under another name', 'What they are buying is your name.'],
        wrong: [
          [
            'They haven’t gotten around to opening one',
            'For an account of their own they don’t need your name.',
          ],
          [
            'Their own account is blocked',
            'They often say that it is blocked. Honest people go to the bank and have it unblocked.',
          ],
        ],
      },
      {
        question: 'A milk tea shop wants photos of both sides of your ID for a loyalty card. What do you do?',
        right: [
          'Ask what for, and say no if it isn’t needed',
          'Nobody needs an ID to collect points for milk tea.',
        ],
        wrong: [
          ['Send them, since I know the shop', 'A shop you know can leak a photo as well.'],
          ['Send my little brother’s ID', 'Your brother has a name to look after, too.'],
        ],
      },
      {
        question: 'Duy rented out his account a week ago and is getting worried. What comes first?',
        right: [
          'Having the bank block the account',
          'Blocked today, it can’t take strangers’ money tomorrow.',
        ],
        wrong: [
          ['Waiting for the rest of the rent', 'Each day brings more of strangers’ money in his name.'],
          ['Deleting the banking app', 'Without the app, the account still runs.'],
        ],
      },
    ],
    action:
      'Think about who has a photo of your ID on their phone. Write to one of them and ask them to delete it.',
  },
};
