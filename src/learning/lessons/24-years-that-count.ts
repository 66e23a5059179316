/*
 * Defines the lesson on how contribution years add up to a pension, from the payslip deduction to
 * checking the record for gaps. Shared facts come first and the two language versions follow, each
 * with a body, calculation, myth, takeaways, practice, quiz and action. Two threads of numbers run
 * through it: the cost of ten years without work, and the count of years against the minimum. That
 * minimum is written as a literal in the claim, equations, body and quiz, so a new threshold means
 * redoing the subtractions and the feedback in both languages.
 */
import type { LessonContent } from './lessonContent';

/**
 * Ten years without work cost 10 × 12 × 3,500,000 = 420,000,000; the practice steps reach the same
 * total as 120 × 3,500,000, and the estimate stores it as 21 steps of 20,000,000. Years from
 * different employers are added before comparing: 3 + 2 = 5, and 15 − 5 leaves 10. In the quiz, 15
 * − 6 = 9 is right, while 20 − 6 = 14 exists for the wrong option that applies the earlier 20-year
 * rule, so it must not be updated to 15. Three quiz entries, each with one right and two wrong
 * pairs of answer and feedback, go with the three indexes from 0 to 2.
 */
export const yearsThatCount: LessonContent = {
  number: '24',
  chapter: '13',
  competency: 'planning.years-that-count',
  sources: ['pension-years', 'mas-planning-guide'],
  citedFigures: [
    {
      claim: 'Since July 1, 2025, a pension takes at least 15 years of contributions to social insurance.',
      sourceId: 'pension-years',
      asOf: '2025-07-01',
    },
  ],
  equations: ['10 * 12 * 3500000 = 420000000', '3 + 2 = 5', '15 - 5 = 10', '15 - 6 = 9', '20 - 6 = 14'],
  estimate: { answer: 420_000_000, step: 20_000_000 },
  correctIndexes: [1, 0, 2],
  vi: {
    title: 'Lương hưu được gom từ những năm đi làm',
    objective: 'Hiểu dòng bảo hiểm xã hội trên bảng lương để làm gì, và đừng để sót năm nào.',
    body: `
      Bảng lương của Vy có một dòng bị trừ: bảo hiểm xã hội. “Bốn mươi năm nữa mới nghỉ hưu, sao bây giờ đã trừ rồi?” Vy than với bà ngoại qua điện thoại.
      Bà cười. Mười năm nay bà không đi làm, mà tháng nào cũng cần chừng 3.500.000 đồng. Vy nhân thử: mười năm là 420.000.000 đồng. Trong nhà chưa ai để dành được từng ấy. Bà sống thong thả nhờ lương hưu, ít thôi, nhưng tháng nào cũng về.

      Muốn có lương hưu thì cần hai điều: tới tuổi nghỉ hưu, và đóng đủ số năm. Từ ngày 1/7/2025, số năm ấy ít nhất là 15. Trước đó là 20 năm.

      Những năm đóng được cộng lại, dù bạn làm ở nhiều nơi. Hạnh đóng 3 năm ở công ty cũ, 2 năm ở chỗ mới, cộng lại là 5 năm. Để đủ 15, còn 10 năm nữa.
      Nam chạy xe giao hàng, không có hợp đồng nên không công ty nào đóng cùng. Nam vẫn có thể tự nguyện đóng, và những năm đó cũng được tính cho lương hưu.
      Nghỉ việc, nhiều người nghĩ tới chuyện rút bảo hiểm xã hội một lần. Rút rồi thì những năm đã đóng coi như mất. Mà cũng không phải ai cũng được rút: hãy hỏi cơ quan bảo hiểm xã hội trước khi tính đến số tiền ấy.

      Việc của người trẻ là đừng để sót năm nào. Mỗi năm một lần, xem hồ sơ bảo hiểm có ghi đủ những tháng bạn đã làm không. Thấy thiếu thì hỏi ngay, khi công ty cũ còn đó và bạn còn giữ hợp đồng.`,
    calculation: '10 × 12 × 3.500.000 = 420.000.000 đồng cho mười năm không đi làm',
    myth: {
      statement: 'Lương hưu là chuyện của người sắp già.',
      explanation:
        'Số năm đóng được tính từ công việc đầu tiên. Năm nào bị sót hôm nay thì mấy chục năm sau rất khó tìm lại.',
    },
    takeaways: [
      'Lương hưu cần đủ tuổi và đủ số năm đóng.',
      'Làm tự do vẫn có thể tự nguyện đóng.',
      'Mỗi năm kiểm tra hồ sơ bảo hiểm một lần.',
    ],
    practice: {
      question:
        'Bà ngoại Vy cần 3.500.000 đồng mỗi tháng. Nếu không có lương hưu, mười năm cần sẵn bao nhiêu?',
      steps: [
        'Đổi ra tháng: mười năm là 120 tháng.',
        'Nhân với mỗi tháng: 120 × 3.500.000 = 420.000.000 đồng.',
        'Nghĩ thêm: nhiều người sống sau tuổi nghỉ hưu lâu hơn mười năm.',
      ],
      explanation: 'Mười năm là 120 tháng, mỗi tháng 3.500.000 đồng.',
    },
    quiz: [
      {
        question: 'Thảo đã đóng bảo hiểm xã hội 6 năm. Theo mức từ ngày 1/7/2025, cần thêm ít nhất mấy năm?',
        right: ['9 năm', '15 năm trừ 6 năm đã đóng.'],
        wrong: [
          ['0 năm', 'Sáu năm là khởi đầu tốt, nhưng chưa đủ 15.'],
          ['14 năm', 'Bạn tính theo quy định cũ, phải đủ 20 năm.'],
        ],
      },
      {
        question: 'Nam làm tự do, không có hợp đồng lao động. Nam có thể có lương hưu không?',
        right: ['Có, nếu tự nguyện đóng đủ năm', 'Năm đóng tự nguyện cũng được tính.'],
        wrong: [
          ['Không, phải có công ty đóng', 'Người làm tự do vẫn đóng được.'],
          ['Có, ai già cũng được', 'Đủ tuổi thôi chưa được, còn phải đủ số năm đóng.'],
        ],
      },
      {
        question: 'Hồ sơ của Hạnh ghi thiếu một năm ở công ty cũ. Khi nào nên hỏi lại?',
        right: ['Ngay bây giờ', 'Công ty còn đó, hợp đồng còn giữ, nên dễ làm rõ.'],
        wrong: [
          ['Khi gần nghỉ hưu', 'Ba mươi năm nữa, công ty cũ có thể không còn.'],
          ['Không cần, chỉ một năm thôi', 'Biết đâu một năm ấy là năm còn thiếu để đủ 15.'],
        ],
      },
    ],
    action:
      'Viết ra những nơi bạn đã làm có hợp đồng và làm bao lâu. Khi rảnh, so với hồ sơ bảo hiểm xã hội của bạn.',
  },
  en: {
    title: 'A pension is collected one working year at a time',
    objective:
      'Know what the social insurance line on your payslip is collecting, and see that no year gets lost.',
    body: `
      There is a line on Vy’s payslip that takes money away: social insurance. “I’ll retire in forty years,” she complains to her grandmother on the phone. “Why on earth do they start now?”
      Her grandmother laughs. She hasn’t worked for ten years, and every month she needs about 3,500,000 đồng. Vy multiplies: over ten years, that is 420,000,000. Nobody in the family has ever saved that much. Her grandmother gets by on her pension. It isn’t large, but it comes every month.

      For a pension you need two things: to reach retirement age, and to have paid in for enough years. Since July 1, 2025, that has meant at least 15 years. Before, it was 20.

      The years add up, even if you earned them in different places. Hạnh paid in for three years at her old company and for two at the new one. That makes five. To reach 15, there are ten to go.
      Nam makes deliveries without a contract, so no company pays in with him. He can still do so voluntarily, and those years count toward a pension, too.
      Between jobs, many people think of taking their social insurance out in one go. If you do, the years you paid in are as good as lost. And not everyone may do it: ask the social insurance office before you count on that money.

      While you are young, your part is to lose none of those years. Once a year, check that your insurance record shows all the months you have worked. If some are missing, ask now, while the old company still exists and you still have the contract.`,
    calculation: '10 × 12 × 3,500,000 = 420,000,000 đồng for ten years without work',
    myth: {
      statement: 'Pensions are for people who are nearly old.',
      explanation:
        'The years start to add up with your first job. One that goes missing today will be very hard to find decades from now.',
    },
    takeaways: [
      'A pension needs the right age and enough years of paying in.',
      'If you work for yourself, you can pay in voluntarily.',
      'Check your insurance record once a year.',
    ],
    practice: {
      question:
        'Vy’s grandmother needs 3,500,000 đồng a month. Without a pension, how much money would ten years take?',
      steps: [
        'Turn the years into months: ten years is 120 months.',
        'Multiply: 120 × 3,500,000 = 420,000,000 đồng.',
        'And many people live much longer than ten years after they retire.',
      ],
      explanation: 'Ten years is 120 months, at 3,500,000 đồng each.',
    },
    quiz: [
      {
        question:
          'Thảo has paid into social insurance for 6 years. Under the rule since July 1, 2025, how many more does she need at least?',
        right: ['9 years', '15 years, minus the 6 she has.'],
        wrong: [
          ['None', 'Six years is a good start, but not yet 15.'],
          ['14 years', 'You went by the old rule, which asked for 20 years.'],
        ],
      },
      {
        question: 'Nam works for himself, without a contract. Can he get a pension one day?',
        right: ['Yes, if he pays in for enough years himself', 'Voluntary years count as well.'],
        wrong: [
          ['No, a company has to pay in', 'People who work for themselves can pay in on their own.'],
          [
            'Yes, everyone does when they are old',
            'Age alone isn’t enough. You also need enough years of paying in.',
          ],
        ],
      },
      {
        question: 'Hạnh’s record lacks a year from her old company. When should she ask about it?',
        right: ['Now', 'The company exists and she has the contract, so it’s easy to clear up.'],
        wrong: [
          ['Shortly before she retires', 'In thirty years the old company may be gone.'],
          ['Never, it’s only one year', 'That one year may be the one missing from the 15.'],
        ],
      },
    ],
    action:
      'Write down where you have worked with a contract, and for how long. When you have time, compare it with your social insurance record.',
  },
};
