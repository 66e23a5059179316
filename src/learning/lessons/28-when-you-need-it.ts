/*
 * Holds one lesson as data in Vietnamese and English: money that is needed soon should not sit
 * where its price can fall. Nothing here computes; buildLesson reads an object of this shape with
 * one language at a time. The number, sources, equations, estimate and correctIndexes stand
 * outside vi and en and serve both, while the two texts repeat the same amounts in their own
 * number format. A changed amount therefore has to be followed through the equations, the estimate
 * and both texts. The story, the practice and the calculation line share one case, a fee of
 * 24,000,000 that loses 30%.
 */
import type { LessonContent } from './lessonContent';

/**
 * The equations back the story first: 24,000,000 loses 7,200,000 and leaves 16,800,000, and the
 * second sum of 10,000,000 loses 3,000,000. The last three belong to the second quiz question:
 * down 20% gives 8,000,000, up 20% gives 9,600,000, because the rise adds 1,600,000. The estimate
 * must answer the practice question, which asks what is missing, so it is 7,200,000; the practice
 * explanation names only the 16,800,000 that is left. With correctIndexes 2, 1, 0 the right choice
 * lands last, in the middle and first, so reordering the quiz in one language would pair questions
 * with the wrong positions.
 */
export const whenYouNeedIt: LessonContent = {
  number: '28',
  chapter: '14',
  competency: 'investing.when-you-need-it',
  sources: ['osc-investment-risk'],
  equations: [
    '24000000 * 30 / 100 = 7200000',
    '24000000 - 7200000 = 16800000',
    '10000000 * 30 / 100 = 3000000',
    '10000000 * 80 / 100 = 8000000',
    '8000000 * 120 / 100 = 9600000',
    '8000000 * 20 / 100 = 1600000',
  ],
  estimate: { answer: 7_200_000, step: 200_000 },
  correctIndexes: [2, 1, 0],
  vi: {
    title: 'Khoan tính lời, hỏi khi nào cần lại tiền',
    objective: 'Chọn mức rủi ro cho từng khoản tiền, tùy theo ngày bạn cần lấy nó ra.',
    body: `
      Hạnh có 24.000.000 đồng để học chứng chỉ kế toán, tám tháng nữa đóng học phí. Đồng nghiệp rủ: “Bỏ vào cổ phiếu đi, năm ngoái chị lời 18%.”
      Năm nay lời hay lỗ thì không ai biết. Nên Hạnh hỏi câu khác: “Tám tháng nữa em cần lại số tiền này. Lúc đó giá đang xuống thì sao?”

      Giả sử giá xuống 30%. Số tiền ấy chỉ còn 16.800.000 đồng, thiếu 7.200.000 để đóng học phí. Có thể vài năm sau giá lên lại, mà trường thì không đợi vài năm. Vậy khoản này ở lại sổ tiết kiệm. Lãi ít, nhưng tới ngày đóng tiền vẫn còn đủ.

      Hạnh còn 10.000.000 đồng nữa, chừng mười năm tới chưa cần. Nếu khoản này xuống 30%, Hạnh tiếc 3.000.000 đồng, nhưng còn thời gian để chờ, dù không ai hứa chắc giá sẽ lên lại.
      Chịu được rủi ro gồm hai chuyện. Một là đêm có ngủ được không. Hai là ví có gánh nổi không: thu nhập, nợ nần, và ngày cần tiền. Người gan dạ mới chỉ có chuyện thứ nhất.

      Né hết rủi ro cũng có giá của nó. Tiền để dành cho ba mươi năm nữa mà chỉ nằm im thì có khi không theo kịp giá cả. Vì vậy, hỏi riêng cho từng khoản: khi nào mình cần lại nó?`,
    calculation: '24.000.000 × 30% = 7.200.000 đồng thiếu hụt vào ngày đóng học phí (mức giảm giả định)',
    myth: {
      statement: 'Người gan dạ thì nên đầu tư mạo hiểm.',
      explanation: 'Gan dạ không đóng học phí thay bạn được. Tiền sắp cần đến thì nên ở nơi ít lên xuống.',
    },
    takeaways: [
      'Hỏi khi nào cần lại tiền, trước khi hỏi lời bao nhiêu.',
      'Tiền sắp cần thì để nơi ít lên xuống.',
      'Tiền chưa cần trong nhiều năm mới có thời gian để chờ.',
    ],
    practice: {
      question:
        'Hạnh bỏ 24.000.000 đồng học phí vào cổ phiếu. Đến ngày đóng tiền, giá đang xuống 30%. Thiếu bao nhiêu?',
      steps: [
        'Tính phần giảm: 24.000.000 × 30% = 7.200.000 đồng.',
        'Còn lại: 24.000.000 − 7.200.000 = 16.800.000 đồng.',
        'So với học phí: thiếu đúng phần đã giảm.',
      ],
      explanation: 'Giá xuống 30% thì 24.000.000 đồng chỉ còn 16.800.000.',
    },
    quiz: [
      {
        question: 'Khoản tiền nào chịu được cảnh giá lên xuống?',
        right: ['Tiền cho hai mươi năm nữa', 'Có thời gian để chờ, dù giá không chắc sẽ lên lại.'],
        wrong: [
          ['Tiền phòng tháng sau', 'Chủ nhà không đợi giá lên.'],
          ['Quỹ khẩn cấp', 'Chuyện gấp hay đến đúng lúc giá đang xuống.'],
        ],
      },
      {
        question: '10.000.000 đồng xuống 20%, rồi lên lại 20%. Còn bao nhiêu?',
        right: ['9.600.000 đồng', 'Lên 20% của 8 triệu chỉ thêm 1.600.000.'],
        wrong: [
          ['8.000.000 đồng', 'Bạn mới tính lúc xuống, chưa tính lúc lên lại.'],
          ['10.000.000 đồng', 'Xuống tính trên 10 triệu, còn lên tính trên 8 triệu.'],
        ],
      },
      {
        question:
          'Nam ngủ ngon dù giá xuống, nhưng đang có nợ và ba tháng nữa cần tiền. Nam có nên mạo hiểm?',
        right: ['Không, ví của Nam chưa gánh nổi', 'Ngủ ngon mới là một nửa câu trả lời.'],
        wrong: [
          ['Có, vì Nam gan', 'Ba tháng nữa, món nợ không hỏi Nam gan hay không.'],
          ['Có, nếu bạn bè đều mua', 'Bạn bè không cần lại tiền vào ngày của Nam.'],
        ],
      },
    ],
    action:
      'Viết các khoản tiền bạn đang có lên giấy và ghi cạnh mỗi khoản: khi nào mình cần lại nó? Chưa cần chuyển gì đi đâu cả.',
  },
  en: {
    title: 'Before “what does it earn?”, ask “when do I need it?”',
    objective: 'Decide how much risk each sum of money can take by the day on which you will need it back.',
    body: `
      Hạnh has 24,000,000 đồng for an accounting certificate. The fee is due in eight months. A colleague says: “Put it in shares. I made 18% last year.”
      Whether this year brings a gain or a loss, nobody knows. So Hạnh asks something else: “I need this money back in eight months. What if prices are down just then?”

      Let’s say they are down by 30%. Her 24,000,000 đồng has become 16,800,000, and 7,200,000 of the fee is missing. Prices may recover in a few years, but the school won’t wait a few years. So this money stays in savings. It earns little, but it will all be there on the day.

      Hạnh has another 10,000,000 đồng that she won’t need for ten years or so. If that drops by 30%, she will be sad about 3,000,000, but she can wait, even if nobody promises that prices will recover.
      Being able to take a risk has two sides. One is whether you can sleep. The other is whether your wallet can bear it: your income, your debts, the day you need the money. Being brave only helps with the first.

      Avoiding all risk has a price, too. Money for thirty years from now that just lies there may not keep up with prices. So ask for each sum on its own: when do I need it back?`,
    calculation: '24,000,000 × 30% = 7,200,000 đồng missing on the day the fee is due (invented drop)',
    myth: {
      statement: 'If you have strong nerves, invest boldly.',
      explanation:
        'Strong nerves won’t pay the fee. Money that you need soon belongs where its value hardly moves.',
    },
    takeaways: [
      'Ask when you need the money back before you ask what it earns.',
      'Keep what you need soon where its value hardly moves.',
      'Only money you won’t need for years has time to wait.',
    ],
    practice: {
      question:
        'Hạnh puts 24,000,000 đồng for her course into shares. On the day the fee is due, they are down by 30%. How much is missing?',
      steps: [
        'Work out the drop: 24,000,000 × 30% = 7,200,000 đồng.',
        'What is left: 24,000,000 − 7,200,000 = 16,800,000 đồng.',
        'Compare it with the fee: what dropped is what is missing.',
      ],
      explanation: 'After a drop of 30%, the 24,000,000 đồng is only 16,800,000.',
    },
    quiz: [
      {
        question: 'Which money can live with ups and downs?',
        right: [
          'Money for twenty years from now',
          'There is time to wait, even if a recovery isn’t certain.',
        ],
        wrong: [
          ['Next month’s rent', 'Your landlady won’t wait for prices to rise.'],
          ['The emergency fund', 'Emergencies like to come when prices are down.'],
        ],
      },
      {
        question: '10,000,000 đồng drops by 20% and then rises by 20%. How much is there?',
        right: ['9,600,000 đồng', '20% of 8 million brings back only 1,600,000.'],
        wrong: [
          ['8,000,000 đồng', 'You counted the drop, but not yet the rise.'],
          ['10,000,000 đồng', 'It drops from 10 million, but rises from only 8.'],
        ],
      },
      {
        question:
          'Nam sleeps well when prices fall. But he has debts and needs money in three months. Should he take big risks?',
        right: ['No, his wallet can’t bear them yet', 'Sleeping well is only half of the answer.'],
        wrong: [
          ['Yes, because he is brave', 'In three months, his debts won’t ask how brave he is.'],
          ['Yes, if his friends do the same', 'His friends don’t need money on the same day as he does.'],
        ],
      },
    ],
    action:
      'Write down the sums of money you have and, beside each, when you will need it back. You don’t have to move anything.',
  },
};
