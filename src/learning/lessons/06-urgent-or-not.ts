/*
 * Holds a bilingual lesson about deciding when an emergency fund may be opened. Three tests carry
 * it: the event is a surprise, it is needed, and it can't wait until payday; spending is justified
 * when all three hold together. The story applies them to three messages, the practice to a fridge
 * and a pair of shoes, and the quiz to new cases, so a reworded test has to stay in line with all
 * of these in both languages. The import is type-only and disappears at compile time, which leaves
 * the module with no runtime dependency from it.
 */
import type { LessonContent } from './lessonContent';

/**
 * Two sums drive the story: 5,000,000 − 850,000 = 4,150,000 is left after the repair, and 850,000
 * ÷ 5 = 170,000 a month refills the fund in five months. The quiz turns the second around: 900,000
 * ÷ 150,000 = 6 months, while 4 × 150,000 = 600,000 explains why four months fall short. There is
 * no `estimate` here, unlike in the other lessons, so code reading it must cope with its absence.
 * Quiz options are pairs whose order matters: the answer text first, then the feedback for it.
 * Swapping them still type-checks if both are strings, but shows the explanation as the choice.
 */
export const urgentOrNot: LessonContent = {
  number: '06',
  chapter: '03',
  competency: 'resilience.urgent-or-not',
  sources: ['ndsu-emergency-fund'],
  equations: [
    '5000000 - 850000 = 4150000',
    '850000 / 5 = 170000',
    '5000000 - 700000 = 4300000',
    '900000 / 150000 = 6',
    '4 * 150000 = 600000',
  ],
  correctIndexes: [0, 1, 2],
  vi: {
    title: 'Ba tin nhắn gấp, chuyện nào mới là khẩn cấp?',
    objective: 'Dùng ba câu hỏi ngắn để biết khi nào nên lấy quỹ khẩn cấp ra dùng, khi nào nên để nó yên.',
    body: `
      Tối thứ Bảy, điện thoại của Hạnh sáng lên ba lần. Cửa hàng quen giảm nửa giá đến nửa đêm. Bạn thân rủ đi Đà Lạt, phải đặt chỗ ngay. Em trai nhắn: xe chết máy, mai không đi làm được. Trong quỹ khẩn cấp, Hạnh có 5.000.000 đồng.

      Tin nào cũng có chữ “gấp”. Hạnh hỏi từng tin ba câu. Chuyện này có bất ngờ không? Có thật sự cần không? Có đợi được tới ngày lương về không?

      Giảm giá: không cần. Đà Lạt: vui, nhưng đợi được. Chiếc xe thì bất ngờ, cần, và không đợi được, vì không có xe thì em trai phải nghỉ làm. Hạnh gọi vào số của em để chắc là chính em nhắn, rồi mới chuyển 850.000 đồng ngay tối đó.
      Quỹ còn 4.150.000 đồng. Hạnh ngủ ngon. Từ kỳ lương tới, mỗi tháng Hạnh bù vào 170.000 đồng, năm tháng là đầy lại như cũ.

      Lúc đang cuống, khó mà nghĩ cho rõ. Nên Hạnh viết sẵn ba câu hỏi và dán sau ốp điện thoại. Đọc hết mất mười giây, vừa đủ để bình tĩnh lại. Đợt giảm giá nào cũng có hạn chót, nhưng đó là hạn chót của cửa hàng, không phải của Hạnh.`,
    calculation: '5.000.000 − 850.000 = 4.150.000 đồng còn lại; 850.000 ÷ 5 = 170.000 đồng bù mỗi tháng',
    myth: {
      statement: 'Đã gọi là quỹ khẩn cấp thì đừng bao giờ đụng vào.',
      explanation:
        'Quỹ có đó để dùng khi có chuyện bất ngờ, cần và không đợi được. Dùng xong thì bù lại từ từ.',
    },
    takeaways: [
      'Có bất ngờ không? Có cần không? Có đợi được không?',
      'Hạn chót của cửa hàng không phải chuyện khẩn cấp của bạn.',
      'Dùng quỹ xong, bù lại từng kỳ lương.',
    ],
    practice: {
      question:
        'Quỹ có 5.000.000 đồng. Cùng một hôm, tủ lạnh không chạy, sửa hết 700.000, và đôi giày bạn thích giảm còn 500.000. Lấy tiền quỹ cho chuyện nào?',
      steps: [
        'Tủ lạnh: bất ngờ, cần, đồ ăn không đợi được.',
        'Đôi giày: không cần ngay, và đợi được.',
        'Lấy 700.000 đồng: 5.000.000 − 700.000 = 4.300.000.',
      ],
      explanation: 'Chỉ cho tủ lạnh. Quỹ còn 4.300.000 đồng.',
    },
    quiz: [
      {
        question: 'Chuyện nào đáng lấy quỹ khẩn cấp ra dùng?',
        right: ['Mẹ phải nhập viện tối nay', 'Bất ngờ, cần, và không đợi được: đủ cả ba.'],
        wrong: [
          ['Vé máy bay giảm giá đến nửa đêm', 'Hạn chót nửa đêm là của hãng bay, không phải của bạn.'],
          ['Còn hai tuần nữa là Tết', 'Tết thì biết trước cả năm, nên có phần riêng.'],
        ],
      },
      {
        question: 'Quỹ vừa chi 900.000 đồng. Mỗi tháng bù 150.000 thì bao lâu đầy lại?',
        right: ['6 tháng', '900.000 chia cho 150.000 là 6.'],
        wrong: [
          ['4 tháng', 'Bốn tháng mới bù được 600.000 đồng.'],
          ['15 tháng', '15 tháng thì bạn bù tới 2.250.000 đồng, quá số cần.'],
        ],
      },
      {
        question: 'Máy giặt không chạy nữa. Gần nhà có chỗ giặt thuê, năm ngày nữa lương về. Bạn làm gì?',
        right: ['Giặt ngoài vài hôm, lương về thì sửa', 'Cần thì có cần, nhưng đợi được năm ngày.'],
        wrong: [
          ['Lấy tiền quỹ, gọi thợ ngay tối nay', 'Có chỗ giặt thuê thì chuyện này đợi được tới ngày lương.'],
          ['Mua trả góp một máy mới', 'Trả góp là nợ cả năm, chỉ vì một lần phải sửa máy.'],
        ],
      },
    ],
    action:
      'Viết ba câu hỏi của Hạnh lên giấy và để cạnh thẻ ngân hàng. Lần tới gặp chữ “gấp”, đọc lại trước khi trả tiền.',
  },
  en: {
    title: 'Three urgent messages: which one is an emergency?',
    objective:
      'Use three short questions to decide when to open your emergency fund and when to leave it alone.',
    body: `
      Saturday evening, and Hạnh’s phone lights up three times. Her favorite shop: half price until midnight. Her best friend: Đà Lạt next week, we have to book now. Her little brother: my motorbike has died, I can’t get to work tomorrow. In her emergency fund, Hạnh has 5,000,000 đồng.

      All three say “urgent”. So she puts three questions to each. Is it a surprise? Do we really need it? Can it wait until payday?

      The sale: not needed. Đà Lạt: lovely, but it can wait. The bike is a surprise, it is needed, and it can’t wait, because without it her brother can’t go to work. She calls his number first, to be sure it is really him, and sends 850,000 đồng that same evening.
      The fund is down to 4,150,000, and Hạnh sleeps well. From next payday she puts back 170,000 đồng a month. In five months it is as full as before.

      In a panic it is hard to think straight. That is why Hạnh has written the three questions down and keeps them behind her phone case. Reading them takes ten seconds, just long enough to calm down. Every sale has a deadline, but that is the shop’s deadline, not hers.`,
    calculation:
      '5,000,000 − 850,000 = 4,150,000 đồng left; 850,000 ÷ 5 = 170,000 đồng to put back each month',
    myth: {
      statement: 'An emergency fund must never be touched.',
      explanation:
        'It is there to be used when something is a surprise, needed and can’t wait. Afterwards you fill it up again, bit by bit.',
    },
    takeaways: [
      'Is it a surprise? Is it needed? Can it wait?',
      'A shop’s deadline is not your emergency.',
      'After using the fund, put a little back each payday.',
    ],
    practice: {
      question:
        'The fund holds 5,000,000 đồng. On one day the fridge breaks down, which costs 700,000 to repair, and the shoes you like drop to 500,000. What do you open the fund for?',
      steps: [
        'The fridge: a surprise, needed, and food can’t wait.',
        'The shoes: not needed right now, and they can wait.',
        'Take out 700,000 đồng: 5,000,000 − 700,000 = 4,300,000.',
      ],
      explanation: 'Only for the fridge. The fund still holds 4,300,000 đồng.',
    },
    quiz: [
      {
        question: 'Which of these is worth opening the emergency fund for?',
        right: [
          'Your mother has to go to the hospital tonight',
          'A surprise, needed, and it can’t wait: all three.',
        ],
        wrong: [
          ['Flights are cheap until midnight', 'The midnight deadline is the airline’s, not yours.'],
          ['Tết is two weeks away', 'You know about Tết all year, so it has money of its own.'],
        ],
      },
      {
        question: 'You took 900,000 đồng from the fund and put back 150,000 a month. When is it full again?',
        right: ['After 6 months', '900,000 divided by 150,000 is 6.'],
        wrong: [
          ['After 4 months', 'Four months put back only 600,000 đồng.'],
          ['After 15 months', 'In 15 months you would have put back 2,250,000 đồng.'],
        ],
      },
      {
        question:
          'The washing machine is broken, there is a laundromat around the corner, and payday is in five days. What now?',
        right: ['Use the laundromat and repair it on payday', 'It is needed, but it can wait five days.'],
        wrong: [
          [
            'Open the fund and call someone tonight',
            'With a laundromat around the corner, it can wait until payday.',
          ],
          [
            'Buy a new one in installments',
            'Installments mean a year of debt, for a repair that takes a day.',
          ],
        ],
      },
    ],
    action:
      'Write Hạnh’s three questions on a slip of paper and keep it with your bank card. Read it before you pay for anything “urgent”.',
  },
};
