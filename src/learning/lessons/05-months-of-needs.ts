/*
 * Supplies one lesson as plain data: how large an emergency fund should be when it is counted from
 * unavoidable costs instead of pay. Language-neutral facts (numbering, source keys, sums, the
 * estimate, answer positions) stand once at the top, and the Vietnamese and English texts below
 * tell the same story with the same amounts. Each text moves from narrative to calculation, myth,
 * takeaways, worked practice, quiz and a closing action, reusing the monthly figure of 5,200,000
 * throughout. Nothing is computed here, so a changed amount has to be carried by hand through the
 * equations, the estimate and both languages.
 */
import type { LessonContent } from './lessonContent';

/**
 * The base sum is 2,500,000 + 600,000 + 1,700,000 + 400,000 = 5,200,000; times three gives
 * 15,600,000, which is also `estimate.answer`, and its step of 400,000 fits exactly 39 times.
 * Dividing 5,200,000 by 650,000 gives the eight months of the second stage, counted from zero, so
 * the first 1,000,000 is included. The quiz reuses the method with 3 × 4,300,000 = 12,900,000,
 * while 3 × 6,800,000 = 20,400,000 backs the wrong option that counts pay. `correctIndexes` has
 * one entry per quiz question, shared by both languages, so questions must keep the same order in
 * `vi` and `en`.
 */
export const monthsOfNeeds: LessonContent = {
  number: '05',
  chapter: '03',
  competency: 'resilience.months-of-needs',
  sources: ['ndsu-emergency-fund', 'mas-planning-guide', 'mn-spending-plan'],
  equations: [
    '3 * 8400000 = 25200000',
    '2500000 + 600000 + 1700000 + 400000 = 5200000',
    '3 * 5200000 = 15600000',
    '25200000 - 15600000 = 9600000',
    '5200000 / 650000 = 8',
    '3 * 4300000 = 12900000',
    '3 * 6800000 = 20400000',
  ],
  estimate: { answer: 15_600_000, step: 400_000 },
  correctIndexes: [2, 1, 1],
  vi: {
    title: 'Quỹ khẩn cấp bao nhiêu là đủ?',
    objective: 'Tính quỹ khẩn cấp từ những thứ bạn không bỏ được, rồi chia đường đi thành chặng ngắn.',
    body: `
      “Ai cũng nên có ba tháng lương phòng khi có chuyện.” Vy đọc tới đó, nhẩm thử: 25.200.000 đồng. Vy úp điện thoại xuống bàn.
      Hạnh ngồi đối diện hỏi: “Nếu mất việc, tháng đó em sống sao?” Vy đếm. Không trà sữa, không mua sắm, tạm ngưng để dành. Còn lại là những thứ không bỏ được.

      Tiền phòng 2.500.000 đồng. Điện nước, điện thoại 600.000. Tự nấu ăn 1.700.000. Đi lại 400.000. Một tháng tối thiểu của Vy là 5.200.000 đồng. Ba tháng là 15.600.000, nhẹ hơn ba tháng lương gần mười triệu.

      Chuyên gia ở Mỹ và Singapore thường khuyên giữ từ ba đến sáu tháng chi phí. Đích ấy còn xa, nên Vy đặt chặng đầu là 1.000.000 đồng. Chừng đó đủ vá xe, mua thuốc, hay thay màn hình điện thoại để còn đi làm.
      Chặng hai là một tháng tối thiểu, 5.200.000 đồng. Mỗi kỳ lương để 650.000 đồng thì tám tháng là tới nơi, tính cả chặng đầu. Giữa đường có chuyện thì cứ lấy ra dùng, xong lại đi tiếp.

      Bao nhiêu tháng thì vừa? Thu nhập của bạn thất thường, hoặc có người trông vào bạn, thì nên để dành nhiều tháng hơn. Đang ở với gia đình thì ít hơn cũng được.`,
    calculation: '3 × (2.500.000 + 600.000 + 1.700.000 + 400.000) = 15.600.000 đồng',
    myth: {
      statement: 'Chưa đủ ba tháng thì quỹ khẩn cấp cũng vô ích.',
      explanation: 'Chỉ 1.000.000 đồng cũng đủ sửa xe mà khỏi phải vay nóng. Có còn hơn không.',
    },
    takeaways: [
      'Tính theo chi phí tối thiểu, đừng tính theo lương.',
      'Chặng đầu nhỏ thôi: 1.000.000 đồng.',
      'Dùng rồi thì đi tiếp từ chỗ đang đứng.',
    ],
    practice: {
      question:
        'Vy nhận lương 8.400.000 đồng. Nếu chỉ chi cho những thứ không bỏ được, ba tháng cần bao nhiêu?',
      steps: [
        'Ghi những thứ không bỏ được: phòng 2.500.000 đồng, điện nước và điện thoại 600.000, tự nấu ăn 1.700.000, đi lại 400.000.',
        'Cộng một tháng: 5.200.000 đồng.',
        'Nhân với ba: 15.600.000 đồng.',
      ],
      explanation: 'Một tháng tối thiểu của Vy là 5.200.000 đồng, thấp hơn lương nhiều.',
    },
    quiz: [
      {
        question: 'Khoản nào nằm trong một tháng tối thiểu?',
        right: ['Thuốc bạn uống hằng ngày', 'Tháng nào cũng cần, khó khăn mấy cũng không bỏ.'],
        wrong: [
          ['Vé xem phim', 'Phim thì đợi được tới khi có việc lại.'],
          ['Tiền để dành mua laptop', 'Khi có chuyện, chiếc laptop đợi được.'],
        ],
      },
      {
        question:
          'Trâm nhận lương 6.800.000 đồng, một tháng tối thiểu hết 4.300.000. Quỹ ba tháng là bao nhiêu?',
        right: ['12.900.000 đồng', 'Ba lần 4.300.000 đồng.'],
        wrong: [
          ['4.300.000 đồng', '4.300.000 đồng là một tháng, một chặng rất đáng mừng.'],
          ['20.400.000 đồng', '20.400.000 đồng là ba tháng lương, nhiều hơn mức tối thiểu.'],
        ],
      },
      {
        question: 'Quỹ của Vy mới có 1.000.000 đồng thì xe phải sửa, hết 600.000. Quỹ ấy có ích không?',
        right: ['Có, Vy khỏi phải vay', 'Một quỹ nhỏ lo gọn một chuyện nhỏ.'],
        wrong: [
          ['Không, vì chưa đủ ba tháng', 'Chiếc xe chỉ cần 600.000 đồng là chạy lại.'],
          ['Không, giờ phải làm lại từ số 0', 'Quỹ vẫn còn 400.000 đồng để đi tiếp.'],
        ],
      },
    ],
    action:
      'Xem lại tháng trước trong mục Chi tiêu của TanDry và cộng riêng những thứ bạn không bỏ được. Đó là một tháng của bạn.',
  },
  en: {
    title: 'How much emergency money is enough?',
    objective:
      'Work out your emergency fund from the things you can’t do without, and get there in short stages.',
    body: `
      “Everyone should have three months’ pay set aside.” Vy does the sum: 25,200,000 đồng. She turns her phone face down.
      Across the table, Hạnh asks: “If you lost your job, how would you live that month?” Vy counts. No milk tea, no shopping, no saving for a while. What remains are the things she can’t do without.

      Rent 2,500,000 đồng. Utilities and phone 600,000. Food, cooked at home, 1,700,000. Transportation 400,000. One month of essentials comes to 5,200,000. Three of those make 15,600,000, almost ten million less than three months’ pay.

      Experts in the United States and Singapore often suggest three to six months of expenses. That is a long way off, so Vy’s first stop is 1,000,000 đồng. It is enough for a flat tire, some medicine, or a new phone screen so that she can keep working.
      The second stop is one month of essentials, 5,200,000 đồng. At 650,000 each payday, she is there in eight months, the first stop included. If something happens on the way, she uses the money, and then she walks on.

      How many months are right for you? If your income jumps around, or others depend on you, save for more months. If you live with your family, fewer may be enough.`,
    calculation: '3 × (2,500,000 + 600,000 + 1,700,000 + 400,000) = 15,600,000 đồng',
    myth: {
      statement: 'An emergency fund is no use until it covers three months.',
      explanation:
        'A single million pays for a motorbike repair and saves you an expensive loan. Something is better than nothing.',
    },
    takeaways: [
      'Count what you can’t do without, not what you earn.',
      'Make the first stop a small one: 1,000,000 đồng.',
      'After using it, go on from where you are.',
    ],
    practice: {
      question:
        'Vy is paid 8,400,000 đồng a month. What would three months cost with only the things she can’t do without?',
      steps: [
        'Write down what she can’t do without: rent 2,500,000 đồng, utilities and phone 600,000, food cooked at home 1,700,000, transportation 400,000.',
        'Add up one month: 5,200,000 đồng.',
        'Multiply by three: 15,600,000 đồng.',
      ],
      explanation: 'Her month of essentials is 5,200,000 đồng, a good deal less than her pay.',
    },
    quiz: [
      {
        question: 'What belongs in a month of essentials?',
        right: ['The medicine you take every day', 'You need it each month, however hard the month is.'],
        wrong: [
          ['Movie tickets', 'The movies can wait until you have work again.'],
          ['Savings for a laptop', 'When something happens, the laptop can wait.'],
        ],
      },
      {
        question:
          'Trâm earns 6,800,000 đồng, and a month of essentials costs her 4,300,000. How big is a fund for three months?',
        right: ['12,900,000 đồng', 'Three times 4,300,000 đồng.'],
        wrong: [
          ['4,300,000 đồng', '4,300,000 is one month, and a stop worth celebrating.'],
          ['20,400,000 đồng', '20,400,000 is three months’ pay, more than she needs.'],
        ],
      },
      {
        question:
          'Vy’s fund has just reached 1,000,000 đồng when her bike breaks down. The repair costs 600,000. Was the fund any use?',
        right: ['Yes, she doesn’t have to borrow', 'A small fund takes care of a small trouble.'],
        wrong: [
          ['No, it was never three months’ worth', 'The bike needed 600,000 đồng, and there it was.'],
          ['No, now she has to start from zero', 'There is still 400,000 đồng to go on from.'],
        ],
      },
    ],
    action:
      'Go through last month under Spending in TanDry and add up only what you couldn’t do without. That is your month of essentials.',
  },
};
