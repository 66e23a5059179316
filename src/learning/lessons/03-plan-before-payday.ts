/*
 * Teaches dividing a salary on paper before it arrives, with going out as a planned share of its
 * own. The amounts form a chain: fixed shares are added up, taken off the pay, and the remainder
 * is split over four weeks, so a change to one share moves each later result. The Vietnamese and
 * English blocks carry the same chain and the same quiz, and the shared fields above them apply to
 * both. The quiz's second question uses a separate salary, so its figures can change without
 * touching the story.
 */
import type { LessonContent } from './lessonContent';

/**
 * The shares 3,100,000 + 2,600,000 + 1,000,000 + 900,000 make 7,600,000; 8,400,000 minus that
 * leaves 800,000, or 200,000 for each of four weeks. estimate.answer is the monthly 800,000, not
 * the weekly amount. The 2,000,000 in the body is Vy's first guess for food and transportation and
 * belongs in no sum: using it would leave 1,400,000 instead. The last three equations back the
 * second quiz question, including its wrong answer 2,500,000, which is the pay less bills before
 * food is taken off. number and chapter are strings, which keeps their leading zero.
 */
export const planBeforePayday: LessonContent = {
  number: '03',
  chapter: '02',
  competency: 'budgeting.plan-before-payday',
  sources: ['mn-spending-plan'],
  equations: [
    '3100000 + 2600000 + 1000000 + 900000 = 7600000',
    '8400000 - 7600000 = 800000',
    '800000 / 4 = 200000',
    '7000000 - 4500000 - 1800000 = 700000',
    '7000000 - 4500000 = 2500000',
    '4500000 + 1800000 = 6300000',
  ],
  estimate: { answer: 800_000, step: 50_000 },
  correctIndexes: [2, 0, 1],
  vi: {
    title: 'Chia lương khi lương còn trên giấy',
    objective: 'Chia sẵn từng phần lương trước khi tiền về, kể cả phần để vui chơi.',
    body: `
      Hồi nhỏ, Vy hay nhìn mẹ chia tiền bán hàng vào mấy phong bì: tiền gạo, tiền điện, tiền học. Phong bì nào cạn thì chờ, không mượn của phong bì khác.
      Giờ Vy làm y như vậy với lương của mình. Vy chia trước khi lương về, vì trên giấy thì đổi ý không mất đồng nào.

      Lương 8.400.000 đồng. Tiền phòng, điện nước, điện thoại: 3.100.000. Ăn uống, đi lại: 2.600.000. Gửi mẹ: 1.000.000. Để dành: 900.000. Còn 800.000 đồng, tức là mỗi tuần 200.000 đồng để đi chơi.
      Nghe thì ít. Nhưng từ đó Vy uống trà sữa mà không áy náy, vì ly trà sữa đã có chỗ của nó.

      Bản chia đầu tiên thường sai. Vy đoán ăn uống, đi lại chừng 2.000.000 đồng. Ghi lại một tháng mới biết là 2.600.000. Phép cộng thì dễ, biết tiền đã đi đâu mới khó. Nên tháng đầu cứ ghi, đừng vội cắt. Sang tháng sau, chia theo con số thật.

      Lỡ chia xong mà thiếu? Chỉ có hai hướng: bớt một phần, hoặc kiếm thêm. Nhưng bạn được chọn lúc còn trên giấy, chứ đợi tới cuối tháng thì đâu còn gì để chọn.`,
    calculation: '8.400.000 − 3.100.000 − 2.600.000 − 1.000.000 − 900.000 = 800.000 đồng',
    myth: {
      statement: 'Lập kế hoạch chi tiêu là để cấm mình tiêu.',
      explanation:
        'Đi chơi cũng có phần trong kế hoạch. Phần ấy tiêu hết cũng không sao, vì nó sinh ra để tiêu.',
    },
    takeaways: [
      'Chia lương trên giấy, trước khi lương về.',
      'Tháng đầu ghi lại tiền đi đâu, tháng sau mới chỉnh.',
      'Dành hẳn một phần để vui chơi.',
    ],
    practice: {
      question:
        'Vy nhận 8.400.000 đồng. Trừ phòng trọ, hóa đơn, ăn uống, gửi mẹ và để dành, Vy còn bao nhiêu để đi chơi?',
      steps: [
        'Cộng các phần đã chia: 3.100.000 + 2.600.000 + 1.000.000 + 900.000 = 7.600.000 đồng.',
        'Trừ khỏi lương: 8.400.000 − 7.600.000 = 800.000 đồng.',
        'Chia cho bốn tuần: mỗi tuần 200.000 đồng.',
      ],
      explanation: 'Các phần kia cộng lại là 7.600.000 đồng. Mỗi tuần Vy có 200.000 đồng để vui.',
    },
    quiz: [
      {
        question:
          'Thứ Năm, Vy đã tiêu hết 200.000 đồng đi chơi của tuần. Thứ Sáu bạn rủ xem phim. Làm sao cho ổn?',
        right: ['Hẹn tuần sau, khi có phần mới', 'Phim vẫn còn đó, và không phần nào khác bị hụt.'],
        wrong: [
          ['Mượn tạm tiền điện', 'Mượn tiền điện thì đến ngày đóng lại thiếu.'],
          ['Bỏ luôn kế hoạch vì đã lỡ', 'Hết phần của một tuần không làm hỏng cả tháng.'],
        ],
      },
      {
        question:
          'Lương 7.000.000 đồng, hóa đơn 4.500.000, ăn uống đi lại 1.800.000. Còn bao nhiêu để chia tiếp?',
        right: ['700.000 đồng', 'Hai khoản kia cộng lại là 6.300.000 đồng.'],
        wrong: [
          ['1.800.000 đồng', '1.800.000 đồng là phần ăn uống, đi lại, đã chia rồi.'],
          ['2.500.000 đồng', '2.500.000 đồng là khi chưa trừ ăn uống, đi lại.'],
        ],
      },
      {
        question: 'Trong tháng đầu lập kế hoạch, việc nào có ích nhất?',
        right: ['Ghi lại tiền thật sự đi đâu', 'Có số thật thì lần chia sau mới đúng.'],
        wrong: [
          ['Cắt hết các khoản vui', 'Chưa biết tiền đi đâu thì rất dễ cắt nhầm chỗ.'],
          ['Chép kế hoạch của một người bạn', 'Bạn bè có tiền phòng và thói quen khác bạn.'],
        ],
      },
    ],
    action:
      'Trong TanDry, mở một túi ngân sách cho phần bạn hay tiêu quá tay nhất, với hạn mức bằng số thật của tháng trước.',
  },
  en: {
    title: 'Share out your pay while it is still on paper',
    objective: 'Give every part of your pay a job before it arrives, and make having fun one of the jobs.',
    body: `
      When Vy was little, she watched her mother sort the day’s takings into envelopes: rice, electricity, school. When an envelope was empty, it waited. Nobody borrowed from the next one.
      Vy now does the same with her pay, with one difference: she does it before the money arrives. On paper, changing your mind is free.

      Her pay is 8,400,000 đồng. Room, utilities and phone: 3,100,000. Food and transportation: 2,600,000. For her mother: 1,000,000. Savings: 900,000. That leaves 800,000, or 200,000 a week, for going out.
      It doesn’t sound like much. But now she can enjoy a milk tea without feeling guilty, because the milk tea has a place in the plan.

      First plans are usually wrong. Vy guessed 2,000,000 for food and transportation; a month of notes said 2,600,000. Adding up is easy; knowing where the money went is the hard part. So spend the first month writing things down, and don’t cut anything yet. Then share out the real numbers.

      And if it doesn’t add up? There are only two ways: spend less on something, or earn more. But you get to choose while it is still on paper, before the end of the month chooses for you.`,
    calculation: '8,400,000 − 3,100,000 − 2,600,000 − 1,000,000 − 900,000 = 800,000 đồng',
    myth: {
      statement: 'A spending plan is there to stop you from spending.',
      explanation:
        'Going out has its own share in the plan. You may spend all of it; that is what it is there for.',
    },
    takeaways: [
      'Share out your pay on paper, before it arrives.',
      'Write down the first month; adjust from the second.',
      'Keep a share just for having fun.',
    ],
    practice: {
      question:
        'Vy is paid 8,400,000 đồng. After her room, bills, food, something for her mother and savings, what is left for going out?',
      steps: [
        'Add up the parts that have a job: 3,100,000 + 2,600,000 + 1,000,000 + 900,000 = 7,600,000 đồng.',
        'Take them off the pay: 8,400,000 − 7,600,000 = 800,000 đồng.',
        'Divide by four weeks: 200,000 đồng a week.',
      ],
      explanation: 'The other parts add up to 7,600,000 đồng. That leaves 200,000 a week for fun.',
    },
    quiz: [
      {
        question:
          'It’s Thursday, and this week’s 200,000 đồng for going out is gone. On Friday friends ask Vy to the movies. What works best?',
        right: [
          'Going next week, with a fresh share',
          'The movie will still be playing, and nothing else runs short.',
        ],
        wrong: [
          [
            'Borrowing from the electricity money',
            'Take the electricity money, and you are short when the bill is due.',
          ],
          ['Dropping the plan, as it failed anyway', 'One empty share in one week doesn’t spoil a month.'],
        ],
      },
      {
        question:
          'Pay 7,000,000 đồng, bills 4,500,000, food and transportation 1,800,000. How much is left to share out?',
        right: ['700,000 đồng', 'The two parts add up to 6,300,000 đồng.'],
        wrong: [
          ['1,800,000 đồng', '1,800,000 is the share for food and transportation. It already has a job.'],
          ['2,500,000 đồng', '2,500,000 is what is left before food and transportation.'],
        ],
      },
      {
        question: 'What helps most in the first month of a plan?',
        right: ['Writing down where the money really goes', 'Real numbers make the next plan a good one.'],
        wrong: [
          [
            'Cutting everything that is fun',
            'Before you know where money goes, you may cut the wrong thing.',
          ],
          ['Copying a friend’s plan', 'Your friend’s rent and habits are not yours.'],
        ],
      },
    ],
    action:
      'In TanDry, open a budget pocket for the thing you most often overspend on, with last month’s real amount as its limit.',
  },
};
