/*
 * Teaches how to turn a monthly wage into what one hour of work really leaves, and then a price
 * into hours. It holds a single constant with no logic: a language-neutral head with ids,
 * equations, estimate and answer positions, and two parallel texts, Vietnamese and English,
 * telling the same story with the same amounts. The figures form a chain, from hours per month
 * through pay minus commuting cost to the hourly result, which the body, calculation, practice and
 * first quiz question reuse. Amounts are typed out separately in each place, so a changed number
 * has to be carried through by hand.
 */
import type { LessonContent } from './lessonContent';

/**
 * The main result comes in three steps: 25 days of 10 hours make 250 hours, 8,400,000 less 900,000
 * leaves 7,500,000, and 7,500,000 / 250 gives 30,000, which is also estimate.answer. From there
 * the shoes cost 900,000 / 30,000 = 30 hours, or three days of ten hours. The ten hours already
 * include travel and lunch; counting paid hours only would raise the hourly figure and break the
 * point about commuting. The practice question states just the wage, so its steps take the 900,000
 * and the 250 hours from the story in the body.
 */
export const hourlyValue: LessonContent = {
  number: '13',
  chapter: '07',
  competency: 'income.hourly-value',
  sources: ['minimum-wage', 'tax-deductions', 'mn-spending-plan'],
  citedFigures: [
    {
      claim: 'Since January 1, 2026, an hour of work in region I may not be paid below 25,500 đồng.',
      sourceId: 'minimum-wage',
      asOf: '2026-01-01',
    },
  ],
  equations: [
    '25 * 10 = 250',
    '8400000 - 900000 = 7500000',
    '7500000 / 250 = 30000',
    '900000 / 30000 = 30',
    '600000 / 30000 = 20',
    '18 * 30000 = 540000',
  ],
  estimate: { answer: 30_000, step: 1_000 },
  correctIndexes: [1, 0, 2],
  vi: {
    title: 'Một giờ làm của bạn đáng giá bao nhiêu?',
    objective:
      'Biết mỗi giờ đi làm thật sự còn lại bao nhiêu tiền, rồi dùng con số ấy để cân nhắc món đồ muốn mua.',
    body: `
      Vy 22 tuổi, làm lễ tân ở một phòng khám. Chiều thứ Sáu, điện thoại rung: tháng lương đầu tiên đã về, 8.400.000 đồng. Tối đó, đứng trước một đôi giày 900.000 đồng, Vy tự hỏi: vậy là đắt hay rẻ?
      Muốn biết, Vy đổi giá tiền ra giờ làm. Một tháng đi làm 25 ngày. Tính cả đường đi và giờ nghỉ trưa, mỗi ngày hết 10 tiếng, vậy cả tháng là 250 giờ.

      Đi làm cũng tốn tiền. Xăng, gửi xe và những bữa trưa ăn ngoài lấy của Vy 900.000 đồng một tháng. Phần thật sự ở lại là 7.500.000 đồng.
      Lấy 7.500.000 đồng chia cho 250 giờ, mỗi giờ còn 30.000 đồng. Đôi giày kia bằng 30 giờ, tức là trọn ba ngày của Vy.

      Giờ thì câu hỏi dễ hơn nhiều: đôi giày này có đáng ba ngày của mình không? Vy nghĩ tới quầy lễ tân, nơi mình đứng suốt ngày, rồi mua. Chiếc váy treo bên cạnh cũng bằng ba ngày. Vy để nó lại.

      Cách tính này cũng giúp khi so hai chỗ làm. Hỏi trước: lương ấy đã trừ bảo hiểm và thuế chưa? Rồi mới chia ra giờ. Cao hơn một triệu mà ngày nào cũng thêm hai tiếng đi đường thì chưa chắc đã hơn.
      Nếu bạn làm theo giờ, luật có mức sàn: không nơi nào được trả thấp hơn. Năm 2026, mức sàn ở vùng I, nơi có mức cao nhất, là 25.500 đồng một giờ. Trước khi nhận việc, hãy xem mức năm nay ở nơi bạn làm.`,
    calculation: '(8.400.000 − 900.000) ÷ 250 = 30.000 đồng mỗi giờ',
    myth: {
      statement: 'Muốn biết việc nào tốt hơn, chỉ cần so mức lương.',
      explanation:
        'Bảng lương không ghi tiền xăng và giờ đi đường. Hãy so phần tiền ở lại với bạn, chia cho số giờ bạn bỏ ra.',
    },
    takeaways: [
      'Tiền nhận về trừ chi phí đi làm, chia cho số giờ bỏ ra.',
      'Đổi giá món đồ ra giờ làm trước khi quyết định.',
      'Làm theo giờ cũng có mức lương thấp nhất theo luật.',
    ],
    practice: {
      question:
        'Vy nhận 8.400.000 đồng một tháng. Trừ chi phí đi làm rồi chia cho số giờ bỏ ra, mỗi giờ còn bao nhiêu?',
      steps: [
        'Trừ xăng, gửi xe và bữa trưa: 8.400.000 − 900.000 = 7.500.000 đồng.',
        'Đếm số giờ, kể cả đường đi: 25 ngày × 10 giờ = 250 giờ.',
        'Chia ra: 7.500.000 ÷ 250 = 30.000 đồng.',
      ],
      explanation: 'Sau chi phí đi làm còn 7.500.000 đồng, chia cho 250 giờ, kể cả giờ đi đường.',
    },
    quiz: [
      {
        question: 'Tai nghe giá 600.000 đồng. Mỗi giờ làm, Vy còn được 30.000. Tai nghe bằng mấy giờ làm?',
        right: ['20 giờ', '600.000 chia cho 30.000 là 20.'],
        wrong: [
          ['18 giờ', '18 giờ mới được 540.000 đồng.'],
          ['30 giờ', '30 giờ là 900.000 đồng, bằng đôi giày lúc nãy.'],
        ],
      },
      {
        question: 'Khoa được mời hai việc cùng lương, cùng giờ làm. Việc nào mỗi giờ còn được nhiều hơn?',
        right: ['Việc gần nhà, đi bộ được', 'Bớt giờ đi đường, bớt tiền xăng: mỗi giờ còn lại nhiều hơn.'],
        wrong: [
          ['Việc cách nhà một tiếng đi xe', 'Thêm giờ đi đường mà lương giữ nguyên thì mỗi giờ ít đi.'],
          ['Như nhau, vì lương bằng nhau', 'Lương bằng nhau, nhưng đường đi và chi phí thì khác.'],
        ],
      },
      {
        question: 'Mức sàn nơi bạn ở là 25.500 đồng một giờ. Một quán trả 22.000. Mức ấy thế nào?',
        right: ['Thấp hơn mức sàn của luật', 'Mỗi giờ còn thiếu 3.500 đồng so với mức sàn.'],
        wrong: [
          ['Đúng luật, vì chỉ là việc làm thêm', 'Mức sàn có cả cho công việc tính theo giờ.'],
          ['Đúng luật, vì quán chỉ có ba người', 'Mức sàn tính theo vùng, không theo cỡ của quán.'],
        ],
      },
    ],
    action:
      'Khi lương về, ghi vào mục Chi tiêu của TanDry. Lấy số ấy trừ chi phí đi làm, rồi chia cho số giờ bạn bỏ ra trong tháng.',
  },
  en: {
    title: 'What is one hour of your work worth?',
    objective:
      'Work out what each hour of work really leaves you, and use it to weigh up the things you want to buy.',
    body: `
      Vy is 22 and works at the front desk of a clinic. On Friday afternoon her phone buzzes: the first pay is in, 8,400,000 đồng. That evening she stands in front of a pair of shoes for 900,000 and wonders: is that a lot?
      To find out, she turns the price into hours. She works 25 days a month. With the ride there and back and the lunch break, a day takes ten hours, so a month takes 250.

      Going to work costs money as well. Gas, parking and lunches out take 900,000 đồng a month. What really stays with her is 7,500,000.
      Spread 7,500,000 đồng over 250 hours, and each hour leaves her 30,000. The shoes cost thirty of those hours: three whole days of her life.

      Now the question is much easier: are they worth three of my days? Vy thinks of the front desk, where she is on her feet from morning to evening, and buys them. The dress on the next rack would take three days as well. It stays in the shop.

      It helps with job offers, too. First ask whether the pay is before or after insurance and tax. Then count the hours: another million a month may be no raise at all if it comes with two more hours in traffic every day.
      And if you are paid by the hour, the law sets a floor: nobody may pay you less. In region I, where it is highest, the floor for 2026 is 25,500 đồng an hour. Before you accept a job, look up this year’s floor for the place where you work.`,
    calculation: '(8,400,000 − 900,000) ÷ 250 = 30,000 đồng an hour',
    myth: {
      statement: 'To see which job is better, just compare the pay.',
      explanation:
        'The payslip leaves out the gas and the traffic jams. Compare what stays with you, divided by the hours you give.',
    },
    takeaways: [
      'Take-home pay, minus the cost of going to work, divided by the hours you give.',
      'Turn a price into hours before you decide.',
      'Work by the hour has a legal minimum, too.',
    ],
    practice: {
      question:
        'Vy takes home 8,400,000 đồng a month. After the cost of going to work, how much is left for each hour she gives?',
      steps: [
        'Take off gas, parking and lunches: 8,400,000 − 900,000 = 7,500,000 đồng.',
        'Count the hours, travel included: 25 days × 10 hours = 250 hours.',
        'Divide: 7,500,000 ÷ 250 = 30,000 đồng.',
      ],
      explanation: 'After the cost of going to work, 7,500,000 đồng is left for 250 hours, travel included.',
    },
    quiz: [
      {
        question:
          'Headphones cost 600,000 đồng, and an hour of work leaves Vy 30,000. How many hours do they cost her?',
        right: ['20 hours', '600,000 divided by 30,000 is 20.'],
        wrong: [
          ['18 hours', '18 hours bring only 540,000 đồng.'],
          ['30 hours', '30 hours would be 900,000 đồng, the price of the shoes.'],
        ],
      },
      {
        question:
          'Khoa has two offers with the same pay and the same shifts. Which leaves him more for each hour?',
        right: ['The one he can walk to', 'Less time on the road and no gas: more is left for each hour.'],
        wrong: [
          [
            'The one an hour’s ride away',
            'More hours on the road for the same pay means less for each hour.',
          ],
          ['Neither, as the pay is the same', 'The pay is the same, but the travel and its cost are not.'],
        ],
      },
      {
        question:
          'The legal floor where you live is 25,500 đồng an hour. A café offers 22,000. What do you make of that?',
        right: ['It is below the legal floor', 'Each hour is 3,500 đồng short of the floor.'],
        wrong: [
          ['It is fine, since it’s only a side job', 'Work that is paid by the hour has a floor as well.'],
          ['It is fine, since the café is tiny', 'The floor goes by region, not by the size of the café.'],
        ],
      },
    ],
    action:
      'When your pay arrives, note it under Spending in TanDry. Take off what going to work cost you, and divide the rest by the hours you gave this month.',
  },
};
