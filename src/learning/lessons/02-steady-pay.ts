/*
 * Presents, in Vietnamese and English, the idea of smoothing an uneven income: earnings collect in
 * a separate wallet that pays out a fixed weekly wage. The story, the worked calculation and the
 * practice steps use the same four weekly incomes, while the quiz brings its own numbers.
 * LessonContent lets the compiler check the shape of the object, but the sums sit inside strings,
 * so a wrong total would still compile. Amounts are written by hand in three notations: bare
 * digits in equations, dots as separators in vi and commas in en.
 */
import type { LessonContent } from './lessonContent';

/**
 * The wage of 2,000,000 sits below the average of 2,200,000 so that the wallet grows. With the
 * weeks in the order given, its balance goes 1,200,000, then 800,000, 1,600,000 and 800,000, which
 * is the 800,000 named in the body. Paying the full average would end at exactly 0. The order
 * matters too: starting with a slow week of 1,600,000 would need 400,000 from an empty wallet,
 * which is why the text advises starting after a decent week. estimate.answer is the average, not
 * the wage. The quiz average also comes to 2,000,000, but from three other weeks: 6,000,000 ÷ 3.
 */
export const steadyPay: LessonContent = {
  number: '02',
  chapter: '01',
  competency: 'cashflow.steady-pay',
  sources: ['umd-cash-flow', 'ndsu-emergency-fund'],
  equations: [
    '3200000 + 1600000 + 2800000 + 1200000 = 8800000',
    '8800000 / 4 = 2200000',
    '3200000 - 2000000 = 1200000',
    '2000000 - 1600000 = 400000',
    '8800000 - 4 * 2000000 = 800000',
    '(2400000 + 1500000 + 2100000) / 3 = 2000000',
  ],
  estimate: { answer: 2_200_000, step: 100_000 },
  correctIndexes: [0, 1, 2],
  vi: {
    title: 'Thu nhập lên xuống, vẫn tự trả lương đều',
    objective: 'Biến những tuần kiếm được nhiều, tuần kiếm được ít thành một khoản đều đặn để sống mỗi tuần.',
    body: `
      “Tuần này nhiều đơn quá!” Nam chạy xe giao hàng, vừa kiếm được 3.200.000 đồng và bao cả phòng trà sữa. Tuần sau vắng đơn, còn 1.600.000 đồng. Nam ăn mì gói từ thứ Tư.
      Tính cả bốn tuần, Nam kiếm được 8.800.000 đồng, trung bình 2.200.000 đồng một tuần. Số tiền ấy đủ sống. Nam mệt là vì tuần no, tuần đói.

      Nam thử một cách khác: tự trả lương cho mình. Tiền kiếm được đi hết vào một ví riêng. Mỗi sáng thứ Hai, Nam chuyển sang ví chi tiêu đúng 2.000.000 đồng, tuần nào cũng vậy.
      Sau tuần nhiều đơn, ví riêng giữ lại 1.200.000 đồng. Đến tuần vắng, ví ấy bù cho Nam 400.000 đồng. Hết bốn tuần, trong đó vẫn còn 800.000 đồng.

      Sao không trả luôn 2.200.000 đồng cho đúng trung bình? Vì trung bình chỉ đúng khi tháng sau giống tháng này. Trả thấp hơn một chút thì ví riêng mới dày lên được.
      Còn nếu ví riêng đang trống trơn? Hãy bắt đầu ngay sau một tuần khá. Tuần đó trả lương cho tuần kế tiếp.

      Cứ ba tháng, Nam xem lại một lần. Ví riêng dày lên thì Nam tăng lương cho mình. Ví riêng mỏng dần thì Nam giảm lương trước khi nó cạn.`,
    calculation: '(3.200.000 + 1.600.000 + 2.800.000 + 1.200.000) ÷ 4 = 2.200.000 đồng mỗi tuần',
    myth: {
      statement: 'Thu nhập thất thường thì không lập kế hoạch được.',
      explanation:
        'Tiền về không đều, nhưng tiền bạn tự trả cho mình thì đều được. Kế hoạch dựa vào khoản đều ấy.',
    },
    takeaways: [
      'Gom mọi khoản thu vào một ví, rồi trả lương cho mình mỗi tuần.',
      'Trả thấp hơn mức trung bình một chút.',
      'Ví riêng mỏng dần là dấu hiệu nên giảm lương sớm.',
    ],
    practice: {
      question:
        'Bốn tuần, Nam kiếm được 3.200.000, 1.600.000, 2.800.000 và 1.200.000 đồng. Trung bình một tuần là bao nhiêu?',
      steps: [
        'Cộng bốn tuần: được 8.800.000 đồng.',
        'Chia cho bốn: 8.800.000 ÷ 4 = 2.200.000 đồng.',
        'Chọn mức lương tuần thấp hơn một chút, ví dụ 2.000.000 đồng.',
      ],
      explanation: 'Bốn tuần cộng lại là 8.800.000 đồng, chia cho bốn.',
    },
    quiz: [
      {
        question:
          'Tuần này Nam kiếm 2.900.000 đồng và vẫn trả mình 2.000.000. Phần 900.000 đồng còn lại để làm gì?',
        right: ['Nằm yên trong ví riêng', 'Tuần vắng sẽ lấy chính khoản này ra bù.'],
        wrong: [
          ['Tự thưởng cho tuần chăm chỉ', 'Tiêu hết thì tuần vắng lại quay về mì gói.'],
          ['Tăng lương riêng tuần này', 'Lương chạy theo tuần nhiều đơn thì lại lên xuống như cũ.'],
        ],
      },
      {
        question:
          'Ba tuần Nam kiếm 2.400.000, 1.500.000 và 2.100.000 đồng. Trung bình một tuần là bao nhiêu?',
        right: ['2.000.000 đồng', 'Cộng lại được 6.000.000 đồng, chia cho ba.'],
        wrong: [
          ['1.500.000 đồng', '1.500.000 đồng là tuần thấp nhất, chưa phải trung bình.'],
          ['2.400.000 đồng', '2.400.000 đồng là tuần cao nhất. Sống theo mức ấy thì sẽ hụt.'],
        ],
      },
      {
        question: 'Hai tháng nay, ví riêng của Nam cứ mỏng dần. Nam nên làm gì?',
        right: ['Giảm lương tuần của mình một chút', 'Mức cũ đang cao hơn số Nam thật sự kiếm được.'],
        wrong: [
          ['Đợi một tuần thật nhiều đơn', 'Tuần nhiều đơn có thể không đến, còn ví thì vẫn mỏng đi.'],
          ['Bỏ ví riêng, có bao nhiêu tiêu bấy nhiêu', 'Thu nhập càng thấp, ví riêng càng đáng giữ.'],
        ],
      },
    ],
    action:
      'Nếu thu nhập của bạn lên xuống, viết bốn tuần gần nhất ra giấy rồi tính trung bình. Từ tuần này, ghi từng khoản thu vào mục Chi tiêu của TanDry.',
  },
  en: {
    title: 'Uneven income, and still a steady paycheck',
    objective: 'Turn good weeks and slow weeks into one steady amount to live on, week after week.',
    body: `
      “What a week!” Nam delivers packages by motorbike. He has just made 3,200,000 đồng, and all his roommates get milk tea. The week after is slow: 1,600,000. From Wednesday on it’s instant noodles.
      Over four weeks he earns 8,800,000 đồng, or 2,200,000 a week on average. He can live on that. It’s the ups and downs that wear him out.

      So Nam becomes his own boss and pays himself a wage. Whatever he earns goes into a separate wallet. Every Monday morning, exactly 2,000,000 đồng moves from there to his spending money, whatever the week was like.
      After the great week, 1,200,000 đồng stays behind. In the slow week, the wallet adds the missing 400,000. Four weeks on, it still holds 800,000.

      Why not pay out the full average? Because an average only holds if next month looks like this one. Pay yourself a little less, and the wallet has a chance to grow.
      And if there is nothing in it yet? Start right after a decent week. That week pays the wage for the next one.

      Every three months Nam takes another look. When the wallet fills up, he gives himself a raise. When it keeps getting thinner, he takes a cut before it runs dry.`,
    calculation: '(3,200,000 + 1,600,000 + 2,800,000 + 1,200,000) ÷ 4 = 2,200,000 đồng a week',
    myth: {
      statement: 'With an income that jumps around, you can’t plan.',
      explanation:
        'What comes in may jump around; what you pay yourself doesn’t have to. That steady amount is what you plan with.',
    },
    takeaways: [
      'Collect everything you earn in one wallet and pay yourself a weekly wage.',
      'Set the wage a little below the average.',
      'If the wallet keeps getting thinner, lower your wage early.',
    ],
    practice: {
      question:
        'In four weeks Nam earns 3,200,000, 1,600,000, 2,800,000 and 1,200,000 đồng. How much is that a week, on average?',
      steps: [
        'Add up the four weeks: 8,800,000 đồng.',
        'Divide by four: 8,800,000 ÷ 4 = 2,200,000 đồng.',
        'Choose a wage a little below that, such as 2,000,000 đồng.',
      ],
      explanation: 'The four weeks come to 8,800,000 đồng, divided by four.',
    },
    quiz: [
      {
        question:
          'Nam earns 2,900,000 đồng this week and still pays himself 2,000,000. What is the other 900,000 for?',
        right: ['It stays in the separate wallet', 'This is the money that will help out in a slow week.'],
        wrong: [
          ['A treat for working so hard', 'Spend it, and the next slow week means noodles again.'],
          ['A higher wage, just this week', 'A wage that follows the good weeks jumps just like before.'],
        ],
      },
      {
        question:
          'Three weeks bring Nam 2,400,000, 1,500,000 and 2,100,000 đồng. What is the weekly average?',
        right: ['2,000,000 đồng', 'Together they make 6,000,000 đồng, divided by three.'],
        wrong: [
          ['1,500,000 đồng', '1,500,000 was the slowest week, not the average.'],
          ['2,400,000 đồng', '2,400,000 was the best week. Living on that would leave him short.'],
        ],
      },
      {
        question: 'For two months, Nam’s separate wallet has been getting thinner. What should he do?',
        right: ['Lower his weekly wage a little', 'The old wage is more than he really earns.'],
        wrong: [
          ['Wait for one fantastic week', 'The fantastic week may not come, and the wallet keeps shrinking.'],
          [
            'Drop the wallet and spend as it comes',
            'The less comes in, the more the wallet is worth keeping.',
          ],
        ],
      },
    ],
    action:
      'If your income jumps around, write the last four weeks on paper and work out your weekly average. From this week on, enter what you earn under Spending in TanDry.',
  },
};
