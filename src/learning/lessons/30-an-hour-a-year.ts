/*
 * Holds one lesson as data in Vietnamese and English about a yearly look at one's own money: what
 * one has minus what one owes, compared with the year before. The example runs through the whole
 * lesson: three wallets add up to 11,500,000, a debt of 1,500,000 leaves 10,000,000, and last
 * year's figure was 100,000 below zero. The practice repeats this year's sum, and the first quiz
 * question tests the same subtraction with other numbers. As the settings outside vi and en apply
 * to both languages, the texts must keep equal amounts and the same order of questions.
 */
import type { LessonContent } from './lessonContent';

/**
 * Last year's result is negative, so one equation ends in -100000 and the next subtracts it:
 * 10,000,000 minus -100,000 is 10,100,000. Equations need the plain hyphen and digits without
 * separators, because Number() reads the right side; the longer minus sign and the grouped digits
 * used in the texts would give NaN there. The practice explanation states only what Vy has and
 * owes, so the 10,000,000 in the built answer comes from the estimate. The correctIndexes 0, 2, 1
 * show the right choice first, last and in the middle. The four source keys become links through
 * sourceUrl when the lesson is built.
 */
export const anHourAYear: LessonContent = {
  number: '30',
  chapter: '14',
  competency: 'planning.an-hour-a-year',
  sources: ['eu-four-areas', 'mas-planning-guide', 'missouri-goals', 'mn-spending-plan'],
  equations: [
    '6800000 + 3200000 + 1500000 = 11500000',
    '11500000 - 1500000 = 10000000',
    '2100000 - 2200000 = -100000',
    '10000000 - -100000 = 10100000',
    '9000000 - 4000000 = 5000000',
  ],
  estimate: { answer: 10_000_000, step: 500_000 },
  correctIndexes: [0, 2, 1],
  vi: {
    title: 'Mỗi năm một tiếng xem lại tiền của mình',
    objective:
      'Mỗi năm một lần, tính phần mình có trừ phần mình nợ, so với năm trước và chọn việc nên làm tiếp.',
    body: `
      Tròn một năm từ tháng lương đầu tiên, Vy pha ấm trà, tắt thông báo và mở cuốn sổ. Một tiếng thôi, mỗi năm một lần.
      Vy ghi những gì mình có: quỹ khẩn cấp 6.800.000 đồng, ví “Chuyện trong năm” 3.200.000, ví chi tiêu 1.500.000. Rồi ghi những gì mình nợ: chị Hạnh 1.500.000. Trừ nợ xong, còn 10.000.000 đồng.

      Năm ngoái, con số ấy là −100.000 đồng: có 2.100.000, nợ ba mẹ 2.200.000. Vy bấm máy tính: một năm, khá hơn 10.100.000 đồng. Vậy mà có những tháng Vy cứ tưởng mình chẳng đi tới đâu.
      Bạn bè của Vy có số khác, vì mỗi người bắt đầu ở một chỗ khác. Vy chỉ so với chính mình năm ngoái.

      Thời gian còn lại dành cho bốn câu hỏi. Hằng ngày: kế hoạch chi tiêu còn hợp với mình không? Sắp tới: mục tiêu nào cần giá mới hoặc ngày mới? Khi có chuyện: quỹ khẩn cấp và bảo hiểm đã đủ chưa? Quyền của mình: có hợp đồng, món nợ hay lời mời nào nên xem lại?
      Vy thấy tới bảy việc muốn sửa, và chỉ chọn hai: mỗi tháng để dành thêm 200.000 đồng, và trả xong chị Hạnh trước tháng Ba.

      Vy kẹp tấm vé ca nhạc năm ngoái vào trang vừa viết rồi gấp sổ lại. Trà vẫn còn ấm.`,
    calculation: '6.800.000 + 3.200.000 + 1.500.000 − 1.500.000 = 10.000.000 đồng',
    myth: {
      statement: 'Muốn biết mình ổn không thì nhìn bạn bè cùng tuổi.',
      explanation:
        'Bạn chỉ thấy điện thoại mới của họ, không thấy món nợ phía sau. Con số của chính bạn năm ngoái nói thật hơn.',
    },
    takeaways: [
      'Mỗi năm một lần: có bao nhiêu, nợ bao nhiêu.',
      'So với chính mình năm ngoái.',
      'Chọn một hai việc để làm, và ghi ngày.',
    ],
    practice: {
      question:
        'Ba ví của Vy có 6.800.000, 3.200.000 và 1.500.000 đồng. Vy nợ chị Hạnh 1.500.000. Trừ nợ còn bao nhiêu?',
      steps: [
        'Cộng quỹ khẩn cấp, ví “Chuyện trong năm” và ví chi tiêu: 11.500.000 đồng.',
        'Trừ những gì nợ: 11.500.000 − 1.500.000 = 10.000.000 đồng.',
        'So với dòng của năm trước.',
      ],
      explanation: 'Vy có 11.500.000 đồng và nợ 1.500.000.',
    },
    quiz: [
      {
        question: 'Nam có 9.000.000 đồng trong các ví và nợ 4.000.000. Trừ nợ xong, Nam còn bao nhiêu?',
        right: ['5.000.000 đồng', 'Phần có trừ phần nợ.'],
        wrong: [
          ['9.000.000 đồng', 'Trong số Nam có, 4.000.000 rồi phải trả lại.'],
          ['13.000.000 đồng', 'Nợ thì trừ đi, không cộng vào.'],
        ],
      },
      {
        question: 'Trừ nợ xong, Nam còn 5.000.000 đồng. Nam nên so con số này với ai?',
        right: ['Với chính mình năm ngoái', 'So như vậy mới thấy mình đã đi được bao xa.'],
        wrong: [
          ['Với người giỏi nhất nhóm', 'Nam không biết người ấy bắt đầu từ đâu, và nợ bao nhiêu.'],
          ['Với một con số trên mạng', 'Con số trên mạng không biết tiền phòng ở chỗ Nam.'],
        ],
      },
      {
        question: 'Sau bốn câu hỏi, Vy thấy bảy việc muốn sửa. Cách nào dễ thành nhất?',
        right: ['Chọn hai việc và ghi ngày', 'Hai việc làm xong hơn bảy việc làm dở.'],
        wrong: [
          ['Làm cả bảy từ ngày mai', 'Làm cả bảy một lúc thì tuần sau rất dễ buông hết.'],
          ['Để năm sau xem lại', 'Năm sau có khi bảy việc thành tám.'],
        ],
      },
    ],
    action:
      'Hẹn với chính mình một tiếng trong tháng này. Số dư các ví trong TanDry là nửa đầu, phần còn lại là những gì bạn nợ.',
  },
  en: {
    title: 'One hour a year with your own money',
    objective:
      'Once a year, take what you owe off what you have, compare it with last year and choose the next step.',
    body: `
      One year after her first payday, Vy makes a pot of tea, turns off her notifications and opens a notebook. One hour, once a year.
      She writes down what she has: emergency fund 6,800,000 đồng, “The year ahead” 3,200,000, spending money 1,500,000. Then what she owes: Hạnh, 1,500,000. One minus the other leaves 10,000,000 đồng.

      Last year, that number was −100,000 đồng: she had 2,100,000 and owed her parents 2,200,000. Vy gets out her calculator: 10,100,000 đồng better off in one year. And there were months when she thought that she wasn’t getting anywhere.
      Her friends have other numbers, because everyone starts from another place. Vy only compares hers with last year’s.

      The rest of the hour belongs to four questions. Day to day: does my spending plan still fit my life? Ahead: which goal needs a new price or a new date? If something happens: are my emergency fund and my insurance enough? My rights: is there a contract, a debt or an offer that I should look at again?
      She finds seven things to change and picks two: saving another 200,000 đồng a month, and paying Hạnh back before March.

      Vy slips last year’s concert ticket between the pages and closes the notebook. The tea is still warm.`,
    calculation: '6,800,000 + 3,200,000 + 1,500,000 − 1,500,000 = 10,000,000 đồng',
    myth: {
      statement: 'To know how you are doing, look at friends your age.',
      explanation:
        'You see their new phone, but not the debt behind it. Your own number from last year is more honest.',
    },
    takeaways: [
      'Once a year: what do I have, what do I owe?',
      'Compare yourself with yourself, a year ago.',
      'Choose one or two things to do, with a date.',
    ],
    practice: {
      question:
        'Vy has 6,800,000, 3,200,000 and 1,500,000 đồng in three wallets, and owes Hạnh 1,500,000. What is left after the debt?',
      steps: [
        'Add up the emergency fund, “The year ahead” and her spending money: 11,500,000 đồng.',
        'Take off what she owes: 11,500,000 − 1,500,000 = 10,000,000 đồng.',
        'Compare it with last year’s line.',
      ],
      explanation: 'Vy has 11,500,000 đồng and owes 1,500,000.',
    },
    quiz: [
      {
        question:
          'Nam has 9,000,000 đồng in his wallets and owes 4,000,000. How much is left after his debts?',
        right: ['5,000,000 đồng', 'What he has, minus what he owes.'],
        wrong: [
          ['9,000,000 đồng', 'Of what he has, 4,000,000 will go back to others.'],
          ['13,000,000 đồng', 'Debts are taken off, not added.'],
        ],
      },
      {
        question: 'After his debts, Nam has 5,000,000 đồng. With whom should he compare that?',
        right: ['With himself, a year ago', 'That shows him how far he has come.'],
        wrong: [
          [
            'With his most successful friend',
            'He doesn’t know where his friend started, or with what debts.',
          ],
          [
            'With a number from the internet',
            'A number from the internet doesn’t pay the rent where he lives.',
          ],
        ],
      },
      {
        question: 'After the four questions, Vy has seven things to change. What is most likely to work?',
        right: ['Choosing two, with a date for each', 'Two things done beat seven half done.'],
        wrong: [
          [
            'Starting all seven tomorrow',
            'Start seven at once, and by next week it is easy to drop them all.',
          ],
          ['Leaving them for next year', 'Next year there may be eight.'],
        ],
      },
    ],
    action:
      'Make a date with yourself for one hour this month. Your wallets in TanDry are the first half; what you owe is the other.',
  },
};
