/*
 * Spreads the large, foreseeable costs of a year over twelve months so that no month has to carry
 * one alone. The exported constant pairs language-independent figures with matching Vietnamese and
 * English lessons. Four yearly costs add up to a total, the total gives a monthly amount, and that
 * amount returns in the story, the practice and the last quiz question. A second calculation
 * covers someone who starts partway through the year and saves for the nearest cost only.
 * Foreseeable costs are kept distinct from emergencies throughout, and the first quiz question
 * tests that distinction.
 */
import type { LessonContent } from './lessonContent';

/**
 * The yearly total is 4,200,000 + 3,000,000 + 1,200,000 + 600,000 = 9,000,000, and dividing by 12
 * gives 750,000, the same value as estimate.answer. The 3,000,000 for weddings comes from six at
 * 500,000, but that unit price stands only in the equations; the prose gives the count and the
 * sum. Changing the number of weddings thus means editing a word in the story and steps as well as
 * the sum, total and monthly amount. The practice question starts from the total, and its steps
 * then list the parts that make it up.
 */
export const costsOfTheYear: LessonContent = {
  number: '15',
  chapter: '07',
  competency: 'saving.costs-of-the-year',
  sources: ['missouri-goals', 'umd-cash-flow', 'mn-spending-plan'],
  equations: [
    '6 * 500000 = 3000000',
    '4200000 + 3000000 + 1200000 + 600000 = 9000000',
    '9000000 / 12 = 750000',
    '4200000 / 6 = 700000',
    '4200000 / 2 = 2100000',
    '2400000 / 8 = 300000',
    '2400000 / 400000 = 6',
  ],
  estimate: { answer: 750_000, step: 25_000 },
  correctIndexes: [1, 0, 2],
  vi: {
    title: 'Tết năm nào cũng đến',
    objective: 'Gom những khoản lớn của cả năm, chia cho mười hai tháng để không tháng nào quá nặng.',
    body: `
      Chưa có cái Tết nào đến bất ngờ. Vậy mà cuối tháng Chạp, cả dãy trọ lại than: “Sao năm nay tốn thế!”
      Năm đầu đi làm kế toán, Hạnh về quê ăn Tết, tốn 4.200.000 đồng tiền vé xe, quà và lì xì. Lương một tháng không gánh nổi. Hạnh mượn bạn, đến tháng Ba mới trả xong.

      Năm sau, Hạnh lật cuốn lịch và ghi những khoản không phải tháng nào cũng có, nhưng năm nào cũng có. Tết 4.200.000 đồng. Sáu đám cưới 3.000.000. Bảo dưỡng xe 1.200.000. Khám răng 600.000.
      Cộng lại là 9.000.000 đồng, nhìn muốn gấp cuốn lịch lại. Nhưng chia cho mười hai tháng, mỗi tháng chỉ còn 750.000 đồng.

      Từ đó, mỗi tháng Hạnh để 750.000 đồng vào một ví tên là “Chuyện trong năm”. Thiệp cưới đến thì tiền đã nằm sẵn. Hạnh chỉ còn phải lo mặc gì.
      Hạnh còn một quỹ khẩn cấp để riêng. Quỹ ấy dành cho chuyện không ai biết trước, còn Tết thì in sẵn trên lịch.

      Bắt đầu giữa năm vẫn kịp. Chọn khoản gần nhất trước. Tết còn sáu tháng thì mỗi tháng để 700.000 đồng. Đợi đến hai tháng cuối thì mỗi tháng thành 2.100.000 đồng.`,
    calculation: '(4.200.000 + 3.000.000 + 1.200.000 + 600.000) ÷ 12 = 750.000 đồng mỗi tháng',
    myth: {
      statement: 'Tháng Tết cháy túi là chuyện không tránh được.',
      explanation:
        'Tết vẫn tốn như cũ, nhưng không phải một mình tháng Tết trả. Mười hai tháng cùng góp thì nhẹ hơn nhiều.',
    },
    takeaways: [
      'Ghi ra những khoản năm nào cũng đến.',
      'Chia tổng cho mười hai, để riêng mỗi tháng.',
      'Càng bắt đầu sớm, mỗi tháng càng nhẹ.',
    ],
    practice: {
      question:
        'Tết, đám cưới, bảo dưỡng xe và khám răng: cả năm Hạnh tốn 9.000.000 đồng. Mỗi tháng để riêng bao nhiêu?',
      steps: [
        'Ghi ra: Tết 4.200.000 đồng, sáu đám cưới 3.000.000, xe 1.200.000, răng 600.000.',
        'Cộng lại: 9.000.000 đồng.',
        'Chia cho mười hai: 9.000.000 ÷ 12 = 750.000 đồng.',
      ],
      explanation: 'Lấy 9.000.000 đồng chia cho mười hai tháng.',
    },
    quiz: [
      {
        question: 'Khoản nào hợp với ví “Chuyện trong năm”?',
        right: ['Học phí đóng mỗi tháng Chín', 'Biết trước tháng, biết trước số tiền.'],
        wrong: [
          ['Cơm trưa', 'Cơm trưa ngày nào cũng có, nên thuộc về kế hoạch hằng tháng.'],
          ['Xe bị ngập nước, phải sửa', 'Xe ngập nước thì không ai biết trước, đó là việc của quỹ khẩn cấp.'],
        ],
      },
      {
        question: 'Một khóa học 2.400.000 đồng, tám tháng nữa đóng tiền. Mỗi tháng để riêng bao nhiêu?',
        right: ['300.000 đồng', '2.400.000 chia cho 8 là 300.000.'],
        wrong: [
          ['400.000 đồng', 'Mỗi tháng 400.000 thì sáu tháng đã đủ.'],
          ['2.400.000 đồng', '2.400.000 đồng là dồn hết vào một tháng, đúng điều mình muốn tránh.'],
        ],
      },
      {
        question: 'Tháng Sáu không có đám cưới nào. 750.000 đồng của tháng ấy thì sao?',
        right: ['Vẫn để vào ví như mọi tháng', 'Tháng rảnh góp trước cho tháng có ba đám.'],
        wrong: [
          ['Coi như tiền dư, tiêu được', 'Tết và các đám cưới sau vẫn đang chờ khoản này.'],
          ['Cất đi, tháng sau bỏ gấp đôi', 'Để đều là để không tháng nào phải gấp đôi.'],
        ],
      },
    ],
    action:
      'Ghi vào mục Hóa đơn của TanDry một khoản lớn năm nào cũng đến, kèm ngày của nó, rồi chia cho số tháng còn lại.',
  },
  en: {
    title: 'Tết comes every single year',
    objective:
      'Collect the big costs of a year and spread them over twelve months, so that no month gets too heavy.',
    body: `
      No Tết has ever arrived by surprise. And yet, in the last days of the old year, the whole boarding house groans: “Why is it so expensive this time?”
      In her first year as an accountant, Hạnh went home for the holiday with 4,200,000 đồng in bus tickets, gifts and lucky money. One month’s pay couldn’t carry that. She borrowed from a friend and was paying it back until March.

      The year after, she leafed through the calendar and wrote down what doesn’t come every month but does come every year. Tết: 4,200,000 đồng. Six weddings: 3,000,000. Motorbike service: 1,200,000. Dentist: 600,000.
      Together that is 9,000,000, enough to make you shut the calendar again. Divided by twelve, it is 750,000 a month.

      Since then, 750,000 đồng a month goes into a wallet called “The year ahead”. When a wedding invitation comes, the money is waiting. All Hạnh has to worry about is what to wear.
      Hạnh keeps an emergency fund as well, apart from this. That one is for what nobody sees coming; Tết is printed on the calendar.

      You can start in the middle of a year. Take the nearest cost first. With six months to go, Tết takes 700,000 đồng a month. Leave it to the last two, and it takes 2,100,000.`,
    calculation: '(4,200,000 + 3,000,000 + 1,200,000 + 600,000) ÷ 12 = 750,000 đồng a month',
    myth: {
      statement: 'Being broke after Tết can’t be helped.',
      explanation:
        'The holiday costs what it costs, but one month needn’t pay for it alone. Twelve months can share the load.',
    },
    takeaways: [
      'Write down the costs that come every year.',
      'Divide the total by twelve and put that aside each month.',
      'The earlier you start, the lighter each month.',
    ],
    practice: {
      question:
        'Tết, weddings, the motorbike and the dentist cost Hạnh 9,000,000 đồng a year. How much does she put aside each month?',
      steps: [
        'Write it down: Tết 4,200,000 đồng, six weddings 3,000,000, motorbike 1,200,000, dentist 600,000.',
        'Add it up: 9,000,000 đồng.',
        'Divide by twelve: 9,000,000 ÷ 12 = 750,000 đồng.',
      ],
      explanation: 'That is 9,000,000 đồng, spread over twelve months.',
    },
    quiz: [
      {
        question: 'Which of these belongs in the wallet for “The year ahead”?',
        right: ['A course fee that is due each September', 'You know the month, and you know the amount.'],
        wrong: [
          ['Lunch', 'Lunch comes every day, so it belongs in the monthly plan.'],
          [
            'Repairs after the bike stood in a flood',
            'Nobody sees a flood coming. That is a job for the emergency fund.',
          ],
        ],
      },
      {
        question:
          'A course costs 2,400,000 đồng, to be paid in eight months. How much do you put aside each month?',
        right: ['300,000 đồng', '2,400,000 divided by 8 is 300,000.'],
        wrong: [
          ['400,000 đồng', '400,000 a month would get you there in six.'],
          ['2,400,000 đồng', '2,400,000 loads it all onto one month, which is what we want to avoid.'],
        ],
      },
      {
        question: 'There is no wedding in June. What happens to that month’s 750,000 đồng?',
        right: ['It goes into the wallet as always', 'A quiet month pays ahead for one with three weddings.'],
        wrong: [
          ['It’s spare money to spend', 'Tết and the next weddings are still counting on it.'],
          ['It waits, and July pays double', 'Even amounts are there so that no month pays double.'],
        ],
      },
    ],
    action:
      'Under Bills in TanDry, enter one big cost that comes every year with its date, and divide it by the months that are left.',
  },
};
