/*
 * Teaches compound growth through one sum left untouched from age 22 to 64, told in Vietnamese and
 * English over a single shared set of figures. The lesson replaces yearly compounding with a
 * simpler rule, one doubling every 14 years, and the story, practice and quiz numbers follow from
 * it. Changing the starting sum, an age or the doubling period therefore ripples through the
 * equations, the estimate and both translations. The object is static data: no code here derives
 * one number from another, so agreement between them has to be kept by hand.
 */
import type { LessonContent } from './lessonContent';

/**
 * At 5% a year, 14 years multiply money by about 1.98, hence "about" in the story; compounding 10
 * million yearly for 42 years gives roughly 77.6 million, not exactly 80. The practice question
 * avoids that gap by stating the doubling as a given: 42 ÷ 14 = 3, so 10 becomes 20, 40, then 80
 * million. Waiting until 36 leaves two doublings, 40 million, and 20 million is needed then to
 * reach 80. In the quiz, 5 million reaches 20 over 28 years; the wrong 15 comes from adding 5
 * twice instead of doubling. The estimate is 40 steps of 2 million.
 */
export const timeDoubles: LessonContent = {
  number: '26',
  chapter: '13',
  competency: 'saving.time-doubles',
  sources: ['sec-small-savings'],
  equations: [
    '10000000 * 2 * 2 * 2 = 80000000',
    '36 - 22 = 14',
    '22 + 3 * 14 = 64',
    '80000000 - 40000000 = 40000000',
    '10000000 * 2 * 2 = 40000000',
    '5000000 * 2 * 2 = 20000000',
    '64 - 22 = 42',
    '20000000 * 2 * 2 = 80000000',
  ],
  estimate: { answer: 80_000_000, step: 2_000_000 },
  correctIndexes: [2, 0, 1],
  vi: {
    title: 'Mười triệu của bà ngoại, để yên bốn mươi hai năm',
    objective:
      'Thấy vì sao tiền lãi để yên sinh thêm lãi, và vì sao bắt đầu sớm quý hơn bắt đầu với nhiều tiền.',
    body: `
      Ngày Ngọc có việc làm, bà ngoại dúi vào tay một phong bì 10.000.000 đồng: “Cất đi con, đừng đụng tới.” Ngọc 22 tuổi. Ngọc thử tưởng tượng mình nghe lời bà.
      Giả sử tiền sinh lãi 5% một năm, và tiền lãi cũng nằm lại đó. Sang năm, chính tiền lãi cũng có lãi. Cứ thế, khoản tiền gấp đôi sau chừng 14 năm.

      Vậy thì 36 tuổi có chừng 20 triệu. 50 tuổi, 40 triệu. 64 tuổi, chừng 80 triệu đồng. Suốt thời gian ấy Ngọc không góp thêm đồng nào.
      Nhìn kỹ lần gấp đôi cuối cùng. 14 năm đầu, khoản tiền lớn thêm 10 triệu. 14 năm cuối, nó lớn thêm 40 triệu, bằng tất cả những gì gom được trước đó.

      Giờ giả sử Ngọc đợi tới 36 tuổi mới cất 10 triệu. Năm 64 tuổi, Ngọc có 40 triệu. Chậm 14 năm là mất đúng lần gấp đôi lớn nhất. Muốn đuổi kịp, lúc 36 tuổi Ngọc phải cất hẳn 20 triệu.
      Nhưng nói cho đúng, giá cả cũng tăng. 80 triệu đồng khi đó mua được ít hơn 80 triệu hôm nay nhiều. Tiền sinh lãi trước hết là để đuổi kịp giá chợ.

      Phần việc của Ngọc rất nhẹ: cứ để yên. Nếu năm nào cũng rút lãi ra tiêu, thì đến 64 tuổi trong phong bì vẫn là 10 triệu.`,
    calculation: '10 triệu × 2 × 2 × 2 = 80 triệu đồng sau ba lần gấp đôi (lãi giả định 5% một năm)',
    myth: {
      statement: 'Còn trẻ, tiền ít, để dành sau này cũng vậy.',
      explanation:
        'Bắt đầu muộn thì mất lần gấp đôi cuối cùng, cũng là lần lớn nhất. Khoản nhỏ bắt đầu sớm có thêm thời gian để lớn.',
    },
    takeaways: [
      'Lãi để yên thì sinh thêm lãi.',
      'Lần gấp đôi cuối cùng lớn nhất.',
      'Người trẻ có ít tiền, nhưng có nhiều thời gian.',
    ],
    practice: {
      question:
        'Ngọc 22 tuổi cất 10.000.000 đồng. Giả sử cứ 14 năm khoản tiền gấp đôi. Đến năm 64 tuổi, Ngọc có bao nhiêu?',
      steps: [
        'Đếm số năm: 64 − 22 = 42.',
        'Đếm số lần gấp đôi: 42 ÷ 14 = 3.',
        'Gấp đôi ba lần: 10 triệu thành 20, 20 thành 40, 40 thành 80 triệu đồng.',
      ],
      explanation: '42 năm là ba lần gấp đôi: 20, 40, rồi 80 triệu. Ngọc không góp thêm đồng nào.',
    },
    quiz: [
      {
        question: '5.000.000 đồng, cứ 14 năm gấp đôi. Sau 28 năm là bao nhiêu?',
        right: ['20.000.000 đồng', 'Hai lần gấp đôi: 10 triệu, rồi 20 triệu.'],
        wrong: [
          ['10.000.000 đồng', 'Bạn mới tính 14 năm đầu.'],
          ['15.000.000 đồng', 'Lần thứ hai gấp đôi cả 10 triệu, không chỉ 5 triệu đầu.'],
        ],
      },
      {
        question: 'Vì sao lần gấp đôi cuối cùng lớn nhất?',
        right: [
          'Lúc đó có nhiều tiền sinh lãi nhất',
          'Gấp đôi 40 triệu thì được nhiều hơn gấp đôi 10 triệu.',
        ],
        wrong: [
          ['Người lớn tuổi được lãi cao hơn', 'Trong ví dụ, lãi suất năm nào cũng như nhau.'],
          ['Ngọc góp thêm tiền về cuối', 'Ngọc không góp thêm đồng nào.'],
        ],
      },
      {
        question: 'Nếu năm nào Ngọc cũng rút hết tiền lãi ra tiêu, năm 64 tuổi còn bao nhiêu?',
        right: ['10.000.000 đồng', 'Tiền gốc vẫn vậy, vì không có lãi nào nằm lại.'],
        wrong: [
          ['0 đồng', 'Ngọc chỉ rút tiền lãi, tiền gốc còn nguyên.'],
          ['80.000.000 đồng', 'Muốn có 80 triệu thì tiền lãi phải ở lại.'],
        ],
      },
    ],
    action:
      'Lấy tuổi của bạn, cộng thêm 14 cho đến khi qua 60. Đếm xem một khoản để dành hôm nay còn được mấy lần gấp đôi.',
  },
  en: {
    title: 'Grandma’s ten million, 42 years untouched',
    objective:
      'See how interest that stays put earns interest itself, and why starting early beats starting big.',
    body: `
      When Ngọc got her job, her grandmother pressed an envelope into her hand, 10,000,000 đồng: “Put it away, dear, and don’t touch it.” Ngọc is 22. She tries to imagine doing as she was told.
      Let’s say the money earns 5% a year, and the interest stays with it. Next year, the interest earns interest, too. At that pace, the money doubles about every 14 years.

      So at 36, there is about 20 million. At 50, 40 million. At 64, about 80 million đồng. In all that time, Ngọc hasn’t added a thing.
      Look at the last doubling. In the first 14 years the money grew by 10 million. In the last 14 it grew by 40 million, as much as everything that was there before.

      Now suppose she waits until 36 before she puts the 10 million away. At 64 she has 40. Those 14 years of waiting have cost her the biggest doubling of all. To catch up, she would need 20 million at 36.
      To be fair, prices rise as well. By then, 80 million đồng will buy much less than it does today. First of all, interest helps your money keep up with prices at the market.

      Ngọc’s own part in this story is easy: leave it alone. If she took out the interest and spent it every year, there would still be 10 million in the envelope at 64.`,
    calculation: '10 million × 2 × 2 × 2 = 80 million đồng after three doublings (at an invented 5% a year)',
    myth: {
      statement: 'I’m young and have little, so saving can wait.',
      explanation:
        'Start late and you lose the last doubling, which is the biggest. A small sum that starts early has more time to grow.',
    },
    takeaways: [
      'Interest that stays put earns interest.',
      'The last doubling is the biggest.',
      'There is one thing young people have plenty of: time.',
    ],
    practice: {
      question:
        'At 22, Ngọc puts 10,000,000 đồng away. Let’s say it doubles every 14 years. How much does she have at 64?',
      steps: [
        'Count the years: 64 − 22 = 42.',
        'Count the doublings: 42 ÷ 14 = 3.',
        'Double three times: 10 million becomes 20, 20 becomes 40, 40 becomes 80 million đồng.',
      ],
      explanation: '42 years is three doublings: 20, 40, then 80 million. Ngọc never adds a thing.',
    },
    quiz: [
      {
        question: '5,000,000 đồng doubles every 14 years. How much is that after 28 years?',
        right: ['20,000,000 đồng', 'Two doublings: 10 million, then 20 million.'],
        wrong: [
          ['10,000,000 đồng', 'You counted only the first 14 years.'],
          ['15,000,000 đồng', 'The second time all 10 million doubles, not just the first 5.'],
        ],
      },
      {
        question: 'Why is the last doubling the biggest?',
        right: ['By then, the most money is earning', 'Doubling 40 million adds more than doubling 10.'],
        wrong: [
          ['Older people get more interest', 'In this example the rate is the same every year.'],
          ['Ngọc adds more towards the end', 'Ngọc doesn’t add anything at all.'],
        ],
      },
      {
        question: 'Suppose Ngọc takes out the interest each year and spends it. What is left at 64?',
        right: ['10,000,000 đồng', 'The envelope never grew, because no interest stayed in it.'],
        wrong: [
          ['Nothing', 'She only takes the interest. The 10 million stays.'],
          ['80,000,000 đồng', 'For 80 million, the interest has to stay.'],
        ],
      },
    ],
    action:
      'Take your age and add 14 until you pass 60. Count how many doublings something you save today still has ahead of it.',
  },
};
