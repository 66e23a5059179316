/*
 * Provides the lesson on what deserves insurance, contrasting a small loss that savings can absorb
 * with a large one that they cannot. One constant carries the dated claims and sums once, then
 * tells the same two cases in Vietnamese and English. The premium total drives the body, the
 * calculation line, the practice task and the estimate, so a new monthly premium would touch all
 * of them in both languages. Legal and guideline statements in the prose rest on the cited claims,
 * whose asOf dates match the dates named in the claims themselves.
 */
import type { LessonContent } from './lessonContent';

/**
 * Two years of premiums come to 24 × 120,000 = 2,880,000. Half the phone's price is 5,000,000 / 2
 * = 2,500,000, which is why the text may say "more than half"; a dearer phone or lower premium
 * could break that wording while the sums still look right. The estimate repeats 2,880,000 and
 * lies on a whole multiple of its step, 36 × 80,000. For the injury, 45,000,000 − 12,000,000
 * leaves 33,000,000 uncovered. In the headphone question 15 × 40,000 reaches the 600,000 price,
 * whereas 10 × 40,000 = 400,000 backs the feedback on a wrong option. The 15% share is presented
 * as a ceiling, not a goal.
 */
export const tooHeavyToCarry: LessonContent = {
  number: '23',
  chapter: '12',
  competency: 'protection.too-heavy-to-carry',
  sources: ['moneysense-insurance', 'mas-planning-guide', 'no-forced-insurance'],
  citedFigures: [
    {
      claim:
        'A guide presented in Singapore on October 7, 2023, suggests spending at most 15% of income on insurance for protection.',
      sourceId: 'mas-planning-guide',
      asOf: '2023-10-07',
    },
    {
      claim: 'Since July 1, 2024, the law forbids tying optional insurance to banking services.',
      sourceId: 'no-forced-insurance',
      asOf: '2024-07-01',
    },
  ],
  equations: [
    '24 * 120000 = 2880000',
    '45000000 - 12000000 = 33000000',
    '15 * 40000 = 600000',
    '10 * 40000 = 400000',
    '5000000 / 2 = 2500000',
  ],
  estimate: { answer: 2_880_000, step: 80_000 },
  correctIndexes: [0, 1, 2],
  vi: {
    title: 'Bảo hiểm cho màn hình hay cho cái chân?',
    objective: 'Chọn điều đáng mua bảo hiểm bằng một câu hỏi: nếu nó xảy ra, mình có gánh nổi không?',
    body: `
      Ở quầy tính tiền, nhân viên hỏi Khoa: “Anh thêm gói bảo hiểm rơi vỡ nhé? Chỉ 120.000 đồng một tháng.” Trên tay Khoa là chiếc điện thoại mới, giá 5.000.000 đồng.
      Khoa nhân lên. Hai năm là 2.880.000 đồng, hơn nửa giá máy. Còn nếu máy rơi thật, thay màn hình hết 900.000.

      Tuần trước, Nam ngã xe, gãy chân. Viện phí cộng với ba tháng không giao hàng là 45.000.000 đồng. Quỹ khẩn cấp của Nam có 12.000.000. Còn thiếu 33.000.000 đồng.
      Cái màn hình làm Khoa bực một tuần. Cái chân có thể làm Nam nợ mấy năm.

      Bảo hiểm đáng tiền nhất với những chuyện như cái chân của Nam: hiếm khi xảy ra, nhưng xảy ra thì mình gánh không nổi. Chuyện nhỏ cứ để quỹ khẩn cấp lo.
      Trước khi mua thêm, xem mình đã có gì: bảo hiểm y tế, bảo hiểm ở chỗ làm. Rồi hỏi: ai đang sống nhờ lương của mình? Hợp đồng này trả cho chuyện gì, và không trả cho chuyện gì?

      Mua bao nhiêu thì vừa? Một hướng dẫn năm 2023 của Singapore khuyên dành nhiều nhất 15% thu nhập cho bảo hiểm bảo vệ. Đó là kinh nghiệm của nước khác, và là mức trần, không phải đích.
      Có khi ngân hàng nói phải mua bảo hiểm mới được vay. Từ ngày 1/7/2024, luật cấm gắn bảo hiểm không bắt buộc với dịch vụ ngân hàng. Bạn cứ hỏi: “Điều đó ghi ở đâu ạ?”`,
    calculation: '24 × 120.000 = 2.880.000 đồng phí hai năm cho chiếc điện thoại 5.000.000 đồng',
    myth: {
      statement: 'Thứ gì có gói bảo hiểm thì nên mua cho chắc.',
      explanation:
        'Phí của nhiều gói nhỏ cộng lại thành khoản lớn. Chuyện nào quỹ khẩn cấp lo được thì để quỹ lo.',
    },
    takeaways: [
      'Bảo hiểm dành cho chuyện mình không gánh nổi.',
      'Xem mình đã được bảo hiểm những gì trước khi mua thêm.',
      'Ngân hàng không được ép bạn mua bảo hiểm tự nguyện để được vay.',
    ],
    practice: {
      question:
        'Khoa mua điện thoại 5.000.000 đồng. Gói bảo hiểm rơi vỡ là 120.000 một tháng. Hai năm là bao nhiêu?',
      steps: [
        'Đếm số tháng: 2 năm là 24 tháng.',
        'Nhân với phí: 24 × 120.000 = 2.880.000 đồng.',
        'So với một lần thay màn hình: 900.000 đồng.',
      ],
      explanation: 'Hai năm là 24 tháng, mỗi tháng 120.000 đồng. Vậy là hơn nửa giá máy.',
    },
    quiz: [
      {
        question: 'Chuyện nào đáng có bảo hiểm nhất?',
        right: ['Nằm viện lâu và mất thu nhập', 'Hiếm khi xảy ra, nhưng rất khó tự gánh.'],
        wrong: [
          ['Điện thoại rơi vỡ màn hình', 'Thay màn hình một lần 900.000 đồng, quỹ khẩn cấp lo được.'],
          ['Nứt miếng dán màn hình', 'Miếng dán là chuyện nhỏ, cứ để quỹ khẩn cấp lo.'],
        ],
      },
      {
        question:
          'Tai nghe giá 600.000 đồng, bảo hiểm 40.000 đồng một tháng. Sau mấy tháng, phí bằng giá tai nghe?',
        right: ['15 tháng', '15 lần 40.000 là 600.000 đồng.'],
        wrong: [
          ['10 tháng', 'Mười tháng mới là 400.000 đồng.'],
          ['40 tháng', 'Tới tháng thứ 40 thì phí đã vượt giá tai nghe từ lâu.'],
        ],
      },
      {
        question: '“Không mua bảo hiểm thì ngân hàng không duyệt khoản vay.” Bạn trả lời sao?',
        right: ['Hỏi điều đó ghi ở đâu, xin văn bản', 'Luật cấm gắn bảo hiểm không bắt buộc với khoản vay.'],
        wrong: [
          ['Mua cho xong việc', 'Mua cho xong thì phải đóng phí nhiều năm cho thứ mình không cần.'],
          ['Mua gói rẻ nhất', 'Gói rẻ nhất vẫn là gói bạn không phải mua.'],
        ],
      },
    ],
    action:
      'Tìm trong mục Chi tiêu của TanDry những khoản phí bảo hiểm bạn đang trả. Với mỗi khoản, hỏi: nếu chuyện đó xảy ra, mình có gánh nổi không?',
  },
  en: {
    title: 'Insure the screen, or insure the leg?',
    objective: 'Decide what is worth insuring with one question: if it happened, could I carry it myself?',
    body: `
      At the checkout, the assistant asks Khoa: “Would you like cover against drops? Only 120,000 đồng a month.” In his hand is a new phone for 5,000,000.
      Khoa multiplies. Two years make 2,880,000 đồng, more than half the price of the phone. And if he really drops it, a new screen costs 900,000.

      Last week Nam fell off his motorbike and broke his leg. The hospital and three months without deliveries come to 45,000,000 đồng. His emergency fund holds 12,000,000. That leaves 33,000,000 to find.
      The screen would annoy Khoa for a week. The leg could leave Nam in debt for years.

      Insurance earns its keep with things like Nam’s leg: they hardly ever happen, but when they do, you can’t carry them. Small mishaps can go to the emergency fund.
      Before you buy more, see what you already have: health insurance, cover through your job. Then ask: who lives on my pay? What does this contract pay for, and what doesn’t it pay for?

      How much is reasonable? A guide from Singapore, published in 2023, suggests at most 15% of income for insurance that protects you. That is another country’s experience, and a limit, not a target.
      You may hear that a bank won’t lend unless you buy insurance. Since July 1, 2024, the law has forbidden tying optional insurance to banking services. Just ask: “Where does it say that?”`,
    calculation: '24 × 120,000 = 2,880,000 đồng in two years, to insure a phone for 5,000,000',
    myth: {
      statement: 'If there is insurance for it, better buy it to be safe.',
      explanation:
        'Many small premiums add up to a big one. Whatever your emergency fund can handle, let it handle.',
    },
    takeaways: [
      'Insurance is for what you couldn’t carry yourself.',
      'See what you are already covered for before you buy more.',
      'A bank may not make optional insurance a condition for a loan.',
    ],
    practice: {
      question:
        'Khoa buys a phone for 5,000,000 đồng. Insuring it against drops costs 120,000 a month. How much is that in two years?',
      steps: [
        'Count the months: two years is 24 months.',
        'Multiply by the premium: 24 × 120,000 = 2,880,000 đồng.',
        'Compare it with one new screen: 900,000 đồng.',
      ],
      explanation:
        'Two years are 24 months, at 120,000 đồng each. That is more than half the price of the phone.',
    },
    quiz: [
      {
        question: 'Which of these is most worth insuring?',
        right: [
          'A long hospital stay without income',
          'It rarely happens, but it is very hard to carry alone.',
        ],
        wrong: [
          [
            'A phone screen broken in a fall',
            'A new screen costs 900,000 đồng, and your emergency fund can take that.',
          ],
          ['A cracked screen protector', 'A small mishap is a job for your emergency fund.'],
        ],
      },
      {
        question:
          'Headphones cost 600,000 đồng, their insurance 40,000 a month. When have you paid as much as the headphones cost?',
        right: ['After 15 months', '15 times 40,000 is 600,000 đồng.'],
        wrong: [
          ['After 10 months', 'Ten months make only 400,000 đồng.'],
          ['After 40 months', 'You pass the price of the headphones long before the 40th month.'],
        ],
      },
      {
        question: '“Without the insurance, the bank won’t approve your loan.” What do you say?',
        right: ['Ask where it says so, in writing', 'The law forbids tying optional insurance to a loan.'],
        wrong: [
          ['Buy it, to get it over with', 'If you buy it, you pay for years for something you don’t need.'],
          ['Buy the cheapest policy', 'You don’t have to buy the cheapest one, either.'],
        ],
      },
    ],
    action:
      'Find the insurance premiums under Spending in TanDry. For each one, ask: if it happened, could I carry it myself?',
  },
};
