/*
 * Works through a household budget for the months after a job loss, showing that unemployment
 * benefits cover a part of the pay and arrive late. The exported object is static data in which
 * one chain of sums feeds everything else: wage to benefit, benefit to monthly gap, gap to the
 * total needed, and total to what the fund still lacks. Rules that depend on a date are recorded
 * next to the sums with their source and the day they apply from. The Vietnamese and English
 * blocks repeat the same figures in the same order, so they have to be edited together.
 */
import type { LessonContent } from './lessonContent';

/**
 * Four months means one month without benefits plus three with them: 7,200,000 + 3 × 1,200,000 =
 * 10,800,000. The fund of 8,000,000 leaves 2,800,000, or 700,000 less spending in each of the four
 * months. Two years of contributions fall within the cited 12 to 36 months, which is why the
 * benefit lasts three months; another contribution period could change the whole plan. Each
 * sourceId repeats an entry of sources. The last two equations belong to the first quiz question,
 * where 8,000,000 is a wage and not the fund, and 3,200,000 is the wrong option made from the
 * other 40%.
 */
export const betweenJobs: LessonContent = {
  number: '18',
  chapter: '09',
  competency: 'planning.between-jobs',
  sources: ['unemployment-benefit', 'ndsu-emergency-fund', 'mas-planning-guide'],
  citedFigures: [
    {
      claim:
        'Since January 1, 2026, the monthly unemployment benefit is 60% of the average wage of the last six months of contributions, up to a ceiling, and is paid for three months after 12 to 36 months of contributions.',
      sourceId: 'unemployment-benefit',
      asOf: '2026-01-01',
    },
    {
      claim:
        'Since January 1, 2026, unemployment benefit is paid from the 11th working day after a complete application.',
      sourceId: 'unemployment-benefit',
      asOf: '2026-01-01',
    },
  ],
  equations: [
    '10000000 * 60 / 100 = 6000000',
    '7200000 - 6000000 = 1200000',
    '3 * 1200000 = 3600000',
    '7200000 + 3600000 = 10800000',
    '10800000 - 8000000 = 2800000',
    '2800000 / 4 = 700000',
    '8000000 * 60 / 100 = 4800000',
    '8000000 - 4800000 = 3200000',
  ],
  estimate: { answer: 10_800_000, step: 400_000 },
  correctIndexes: [1, 2, 0],
  vi: {
    title: 'Mất việc, mấy tháng tới sống bằng gì?',
    objective: 'Tính xem trợ cấp thất nghiệp lo được bao nhiêu, từ khi nào, và phần nào bạn phải tự lo.',
    body: `
      Sáng thứ Hai, xưởng may nơi Tuyền làm báo đóng cửa. Lương 10.000.000 đồng ngừng từ tháng sau. Tuyền có hợp đồng, và hai năm nay đóng bảo hiểm thất nghiệp trên đúng mức lương ấy.
      Vậy là sẽ có trợ cấp. Theo quy định từ ngày 1/1/2026, mỗi tháng được 60% lương bình quân đóng bảo hiểm của sáu tháng cuối, nhưng không quá mức trần. Với Tuyền, đó là 6.000.000 đồng, trong ba tháng.

      Nhưng nhà Tuyền mỗi tháng cần ít nhất 7.200.000 đồng, vậy tháng nào cũng thiếu 1.200.000. Tiền cũng chưa về ngay: nộp đủ hồ sơ rồi, từ ngày làm việc thứ 11 mới bắt đầu được trả.
      Tuyền tính cho chắc. Tháng đầu coi như chưa có trợ cấp: cần 7.200.000 đồng. Ba tháng sau, mỗi tháng bù 1.200.000. Bốn tháng tìm việc cần sẵn 10.800.000 đồng.

      Trong quỹ khẩn cấp, Tuyền có 8.000.000 đồng. Còn thiếu 2.800.000, chia cho bốn tháng là mỗi tháng bớt chi 700.000. Chật vật đấy, nhưng lo được.
      Việc đầu tiên trong tuần ấy là giấy tờ. Hồ sơ trễ một tuần thì tiền cũng về trễ một tuần. Nghỉ việc quá ba tháng là hết hạn nộp.

      Bạn đang có việc? Xem bảng lương có dòng bảo hiểm thất nghiệp không, đóng trên mức lương nào, được bao lâu rồi. Muốn có trợ cấp phải đóng đủ 12 tháng trong 24 tháng trước khi nghỉ (hợp đồng dưới một năm: trong 36 tháng). Quy định có thể đổi, khi cần hãy hỏi nơi nhận hồ sơ.`,
    calculation: '7.200.000 + 3 × (7.200.000 − 6.000.000) = 10.800.000 đồng cho bốn tháng',
    myth: {
      statement: 'Có bảo hiểm thất nghiệp rồi thì khỏi cần để dành.',
      explanation: 'Trợ cấp chỉ thay một phần lương, và phải đợi mới có. Phần còn lại phải nhờ quỹ của bạn.',
    },
    takeaways: [
      'Trợ cấp chỉ thay một phần lương, trong vài tháng.',
      'Tháng đầu nên tính như chưa có trợ cấp.',
      'Mất việc thì lo hồ sơ ngay trong tuần đầu.',
    ],
    practice: {
      question:
        'Tuyền mất việc, mỗi tháng cần 7.200.000 đồng. Từ tháng thứ hai, mỗi tháng có 6.000.000 trợ cấp. Bốn tháng tìm việc phải có sẵn bao nhiêu?',
      steps: [
        'Tháng đầu, trợ cấp chưa về: 7.200.000 đồng.',
        'Ba tháng sau, mỗi tháng thiếu 7.200.000 − 6.000.000 = 1.200.000 đồng.',
        'Ba lần như thế là 3.600.000 đồng.',
        'Cộng lại: 7.200.000 + 3.600.000 = 10.800.000 đồng.',
      ],
      explanation:
        'Tháng đầu tự lo 7.200.000 đồng. Ba tháng sau, trợ cấp về, mỗi tháng còn phải bù 1.200.000.',
    },
    quiz: [
      {
        question:
          'Lương bình quân đóng bảo hiểm là 8.000.000 đồng. Với mức 60%, trợ cấp mỗi tháng là bao nhiêu?',
        right: ['4.800.000 đồng', '60% của 8.000.000 là 4.800.000.'],
        wrong: [
          ['3.200.000 đồng', 'Bạn tính ra 40% còn lại, phần phải tự lo.'],
          ['8.000.000 đồng', 'Trợ cấp chỉ thay một phần lương.'],
        ],
      },
      {
        question: 'Vì sao Tuyền tính tháng đầu như không có trợ cấp?',
        right: ['Nộp hồ sơ xong vẫn phải đợi', 'Từ ngày làm việc thứ 11 mới bắt đầu được trả.'],
        wrong: [
          ['Trợ cấp phải trả lại sau', 'Trợ cấp không phải là khoản vay, nên không phải trả lại.'],
          [
            'Có tiền để dành thì mất trợ cấp',
            'Trợ cấp tính theo lương và số tháng đã đóng, không xét tiền để dành.',
          ],
        ],
      },
      {
        question: 'Vừa mất việc hôm thứ Hai. Tuần này nên làm gì trước?',
        right: ['Gom giấy tờ, nộp hồ sơ trợ cấp', 'Nộp sớm ngày nào, tiền về sớm ngày đó.'],
        wrong: [
          ['Đợi vài tháng xem có việc mới không', 'Quá ba tháng là hết hạn nộp hồ sơ.'],
          ['Vay để sống như cũ', 'Vay thì bốn tháng tới lại gánh thêm một khoản phải trả.'],
        ],
      },
    ],
    action:
      'Xem một tháng trong mục Chi tiêu của TanDry và che dòng lương đi. Quỹ của bạn lo được mấy tháng như thế?',
  },
  en: {
    title: 'Between two jobs, where does the money come from?',
    objective: 'Work out how much unemployment benefits cover, from when, and what is left for you to cover.',
    body: `
      On Monday morning Tuyền’s sewing workshop announces that it is closing. Her pay of 10,000,000 đồng stops next month. She has a contract, and for two years she has paid into unemployment insurance on all of that pay.
      So there will be benefits. Under the rules since January 1, 2026, they are 60% of the average insured wage of the last six months, up to a ceiling. For Tuyền that means 6,000,000 đồng a month, for three months.

      Her family needs at least 7,200,000 a month, so each month is 1,200,000 short. And the money doesn’t come at once. It is paid from the 11th working day after a complete application.
      Tuyền plans on the safe side. In the first month she counts on no benefits: 7,200,000 đồng. In the three after that, 1,200,000 each. Four months of looking for work take 10,800,000 in all.

      Her emergency fund holds 8,000,000 đồng. The missing 2,800,000, spread over four months, means spending 700,000 less in each. It will be tight, but she can manage.
      The first job of that week is paperwork. An application that is a week late brings the money a week late. Three months after the last day at work, it is too late to apply.

      And if you have a job? See whether your payslip has a line for unemployment insurance, what wage it is based on, and how long you have paid in. You need 12 of the 24 months before you leave (36 on contracts under a year). Rules change, so if you need the benefits, ask the office that takes the application.`,
    calculation: '7,200,000 + 3 × (7,200,000 − 6,000,000) = 10,800,000 đồng for four months',
    myth: {
      statement: 'With unemployment insurance, you don’t need savings.',
      explanation:
        'Benefits replace only a part of your pay, and you have to wait for them. Your own fund bridges the rest.',
    },
    takeaways: [
      'Benefits replace a part of your pay, for some months.',
      'Plan the first month as if there were no benefits yet.',
      'Lost your job? Do the paperwork in the first week.',
    ],
    practice: {
      question:
        'Tuyền has lost her job and needs 7,200,000 đồng a month. From the second month on, benefits bring 6,000,000 a month. How much must she have ready for four months?',
      steps: [
        'First month, no benefits yet: 7,200,000 đồng.',
        'Then each month lacks 7,200,000 − 6,000,000 = 1,200,000 đồng.',
        'Three of those make 3,600,000 đồng.',
        'Together: 7,200,000 + 3,600,000 = 10,800,000 đồng.',
      ],
      explanation:
        'The first month takes 7,200,000 đồng. Once the benefits come, each of the next three still lacks 1,200,000.',
    },
    quiz: [
      {
        question: 'Your average insured wage is 8,000,000 đồng. At 60%, what is the monthly benefit?',
        right: ['4,800,000 đồng', '60% of 8,000,000 is 4,800,000.'],
        wrong: [
          ['3,200,000 đồng', 'You worked out the other 40%, the part you have to find yourself.'],
          ['8,000,000 đồng', 'The benefit replaces only a part of the wage.'],
        ],
      },
      {
        question: 'Why does Tuyền plan her first month without any benefits?',
        right: ['It takes time even after she has applied', 'Payment starts from the 11th working day.'],
        wrong: [
          ['She will have to pay them back', 'Benefits aren’t a loan, so there is nothing to pay back.'],
          [
            'People with savings don’t get it',
            'Savings don’t matter. Benefits go by your wage and the months you have paid in.',
          ],
        ],
      },
      {
        question: 'You lost your job on Monday. What comes first this week?',
        right: [
          'Getting the papers together and applying',
          'The sooner you apply, the sooner the money comes.',
        ],
        wrong: [
          ['Waiting a few months for a new job', 'After three months it is too late to apply.'],
          ['Borrowing to live as before', 'A loan would give the next four months a debt to carry, too.'],
        ],
      },
    ],
    action:
      'Look at a month under Spending in TanDry and cover the line with your pay. How many such months would your fund carry you?',
  },
};
