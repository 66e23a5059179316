/*
 * Holds one bilingual lesson as plain data: how a two-step monthly income tax treats a raise. The
 * facts both languages share (cited claims, equations, an estimate and the quiz indexes) stand
 * once at the top, while vi and en carry the same story, practice task and quiz as separate text.
 * No text is computed from those facts, so a changed rate or deduction has to be edited in the
 * claims, the equations, the estimate and both languages together. The type-only import is erased
 * at build time, so the file runs no logic and merely has its shape checked by the compiler.
 */
import type { LessonContent } from './lessonContent';

/**
 * The story traces one salary: 28,500,000 − 15,500,000 leaves 13,000,000; the first 10,000,000 at
 * 5% gives 500,000 and the other 3,000,000 at 10% gives 300,000, so 800,000, which is also
 * estimate.answer. The 2,000,000 raise lifts the taxable part to 15,000,000, still below the
 * 30,000,000 where the second step ends, so 10% covers all of it. Equations also back wrong
 * options: 420000 is 5% of 8,400,000 with nothing deducted, while the right answer is zero because
 * the deduction exceeds the pay. The two bodies share four blank-line-separated blocks, but the
 * last has three lines in Vietnamese and two in English.
 */
export const onlyTheStep: LessonContent = {
  number: '21',
  chapter: '11',
  competency: 'tax.only-the-step',
  sources: ['tax-deductions', 'tax-brackets'],
  citedFigures: [
    {
      claim: 'For the tax year 2026, the deduction for the taxpayer is 15,500,000 đồng a month.',
      sourceId: 'tax-deductions',
      asOf: '2026-01-01',
    },
    {
      claim: 'For the tax year 2026, the deduction for each dependent is 6,200,000 đồng a month.',
      sourceId: 'tax-deductions',
      asOf: '2026-01-01',
    },
    {
      claim:
        'For wages of the tax year 2026, the first 10 million đồng of taxable income a month are taxed at 5%, the next 20 million at 10%.',
      sourceId: 'tax-brackets',
      asOf: '2026-01-01',
    },
  ],
  equations: [
    '28500000 - 15500000 = 13000000',
    '10000000 * 5 / 100 = 500000',
    '3000000 * 10 / 100 = 300000',
    '500000 + 300000 = 800000',
    '2000000 * 10 / 100 = 200000',
    '2000000 - 200000 = 1800000',
    '13000000 - 6200000 = 6800000',
    '6800000 * 5 / 100 = 340000',
    '800000 - 340000 = 460000',
    '500000 + 2000000 * 10 / 100 = 700000',
    '8400000 * 5 / 100 = 420000',
    '1000000 - 1000000 * 10 / 100 = 900000',
  ],
  estimate: { answer: 800_000, step: 50_000 },
  correctIndexes: [1, 0, 2],
  vi: {
    title: 'Tăng lương, lên bậc thuế, có bị thiệt gì không?',
    objective:
      'Hiểu rằng mỗi bậc thuế chỉ tính trên phần lương trong bậc đó, nên tăng lương luôn là tin vui.',
    body: `
      Thảo được mời làm trưởng nhóm, trừ bảo hiểm rồi mỗi tháng vẫn thêm 2.000.000 đồng, mà còn ngần ngừ: “Nghe nói lên bậc thuế là mất nhiều hơn được.” Chị kế toán lấy ra một tờ giấy.
      Hiện giờ, trừ bảo hiểm xong, lương của Thảo là 28.500.000 đồng. Thuế chỉ tính trên một phần của số này.

      Trước hết là phần được trừ. Từ năm 2026, mỗi người được trừ 15.500.000 đồng một tháng cho bản thân, thêm 6.200.000 cho mỗi người phụ thuộc. Lương sau bảo hiểm chưa tới mức được trừ thì chưa phải nộp thuế.
      Thảo chưa có người phụ thuộc. Vậy còn 13.000.000 đồng để tính thuế.
      Chị kế toán vẽ mấy cái ly xếp hàng. Tiền rót vào ly đầu trước, ly này chứa 10.000.000 đồng, thuế 5%. Đầy rồi mới tràn sang ly thứ hai, thuế 10%.

      Ly đầu: 500.000 đồng tiền thuế. Ly thứ hai mới có 3.000.000, thuế 300.000. Tổng cộng 800.000 đồng một tháng.
      Giờ rót thêm 2.000.000 đồng vừa được tăng. Tất cả chảy vào ly thứ hai, thuế 200.000 đồng. Thảo giữ 1.800.000. Ly đầu vẫn y nguyên. Thảo nhận lời ngay chiều đó.

      Nếu Thảo nuôi con nhỏ và đã đăng ký người phụ thuộc, phần tính thuế chỉ còn 6.800.000 đồng, thuế 340.000. Chỉ một tờ đăng ký mà mỗi tháng đỡ 460.000 đồng.
      Làm thời vụ, không có hợp đồng? Nơi trả tiền có thể giữ lại một phần làm thuế. Nếu bạn kiếm ít hơn mức được trừ của cả năm, hãy hỏi họ về bản cam kết để khỏi bị giữ, hoặc đầu năm sau làm quyết toán để lấy lại.
      Các con số này có thể thay đổi, nên hãy xem mức của năm bạn đang làm.`,
    calculation: '10.000.000 × 5% + 3.000.000 × 10% = 800.000 đồng tiền thuế một tháng',
    myth: {
      statement: 'Tăng lương mà lên bậc thuế thì nhận về ít hơn trước.',
      explanation:
        'Thuế suất mới chỉ tính trên phần lương nằm trong bậc mới. Phần lương cũ vẫn chịu thuế như cũ.',
    },
    takeaways: [
      'Trừ bảo hiểm và giảm trừ gia cảnh trước, rồi mới tính thuế.',
      'Mỗi bậc chỉ tính thuế phần tiền nằm trong bậc đó.',
      'Nuôi ai thì hỏi xem có đăng ký người phụ thuộc được không.',
    ],
    practice: {
      question: 'Trừ bảo hiểm xong, lương của Thảo là 28.500.000 đồng một tháng. Thuế thu nhập là bao nhiêu?',
      steps: [
        'Trừ phần của bản thân: 28.500.000 − 15.500.000 = 13.000.000 đồng.',
        'Bậc đầu 10.000.000 × 5% = 500.000 đồng, bậc hai 3.000.000 × 10% = 300.000.',
        'Cộng lại: 800.000 đồng.',
      ],
      explanation:
        'Được trừ 15.500.000 đồng, Thảo chỉ chịu thuế trên 13.000.000 còn lại, theo hai bậc 5% và 10%.',
    },
    quiz: [
      {
        question:
          'Phần tính thuế là 12.000.000 đồng: 10.000.000 đầu chịu 5%, phần còn lại chịu 10%. Thuế là bao nhiêu?',
        right: ['700.000 đồng', '500.000 ở bậc đầu, 200.000 ở bậc hai.'],
        wrong: [
          ['600.000 đồng', 'Bạn tính 5% cho tất cả, quên mất bậc hai.'],
          ['1.200.000 đồng', 'Mức 10% chỉ dành cho 2.000.000 đồng phía trên.'],
        ],
      },
      {
        question:
          'Lương Vy sau bảo hiểm là 8.400.000 đồng, được trừ 15.500.000. Thuế mỗi tháng là bao nhiêu?',
        right: ['0 đồng', 'Trừ xong không còn phần nào để tính thuế.'],
        wrong: [
          ['420.000 đồng', 'Bạn tính 5% của cả lương, chưa trừ gì.'],
          ['Tùy Vy làm ở đâu', 'Mức được trừ giống nhau ở mọi nơi.'],
        ],
      },
      {
        question: 'Thảo được tăng thêm 1.000.000 đồng, rơi trọn vào bậc 10%. Thảo nhận thêm bao nhiêu?',
        right: ['900.000 đồng', 'Nộp thuế 100.000, phần còn lại là của Thảo.'],
        wrong: [
          ['Nhận ít hơn trước', 'Phần lương cũ vẫn chịu thuế như cũ.'],
          ['1.000.000 đồng', 'Phần tăng thêm cũng chịu thuế 10%.'],
        ],
      },
    ],
    action:
      'Xem bảng lương gần nhất: dòng thuế là bao nhiêu? Khi ghi lương vào mục Chi tiêu của TanDry, dùng số thực nhận.',
  },
  en: {
    title: 'Does a raise leave you with less after tax?',
    objective:
      'See that income tax only touches the part of your pay inside each step, so a raise is good news every time.',
    body: `
      Thảo is offered a promotion with another 2,000,000 đồng a month after insurance, and hesitates: “I’ve heard that with the next tax rate you lose more than you get.” The accountant takes a sheet of paper.
      As it is, Thảo earns 28,500,000 đồng after insurance. Only a part of that is taxed.

      First come the deductions. Since 2026, everyone takes off 15,500,000 đồng a month for themselves, and another 6,200,000 for each dependent. If your pay after insurance is less than your deductions, you don’t pay income tax yet.
      Thảo has no dependents. That leaves 13,000,000 đồng to be taxed.
      The accountant draws a row of glasses. The money is poured into the first one, which holds 10,000,000 đồng, taxed at 5%. Only when it is full does the rest spill over into the second, taxed at 10%.

      First glass: 500,000 đồng of tax. The second holds just 3,000,000, which makes 300,000. Altogether, 800,000 a month.
      Now pour in the raise. Its 2,000,000 lands in the second glass, and tax takes 200,000 of it. Thảo keeps 1,800,000. In the first glass, not a drop has changed. She says yes that same afternoon.

      If Thảo were raising a child and had registered the child as a dependent, only 6,800,000 đồng would be taxed, and the tax would be 340,000. One form would save her 460,000 đồng a month.
      Odd jobs, no contract? Whoever pays you may keep back a part as tax. If you earn less than a whole year’s deductions, ask them for the form that stops this (bản cam kết), or claim it back early next year. These figures can change, so look up the ones for your year.`,
    calculation: '10,000,000 × 5% + 3,000,000 × 10% = 800,000 đồng of tax a month',
    myth: {
      statement: 'A raise into a higher tax step leaves you with less than before.',
      explanation:
        'The higher rate only touches the money inside the new step. The rest of your pay is taxed as it always was.',
    },
    takeaways: [
      'Insurance and deductions come off first, then comes the tax.',
      'Each rate applies only to the money inside its step.',
      'If you support someone, ask whether they can be registered as your dependent.',
    ],
    practice: {
      question: 'After insurance, Thảo earns 28,500,000 đồng a month. How much of that goes into income tax?',
      steps: [
        'Take off her own deduction: 28,500,000 − 15,500,000 = 13,000,000 đồng.',
        'First step 10,000,000 × 5% = 500,000 đồng, second step 3,000,000 × 10% = 300,000.',
        'Together: 800,000 đồng.',
      ],
      explanation:
        'After a deduction of 15,500,000 đồng, only 13,000,000 is taxed, in two steps of 5% and 10%.',
    },
    quiz: [
      {
        question:
          'You have 12,000,000 đồng to be taxed: 10,000,000 at 5%, the rest at 10%. How much is the tax?',
        right: ['700,000 đồng', '500,000 in the first step, 200,000 in the second.'],
        wrong: [
          ['600,000 đồng', 'You took 5% of everything, without the second step.'],
          ['1,200,000 đồng', 'The 10% is only for the 2,000,000 đồng on top.'],
        ],
      },
      {
        question:
          'After insurance Vy earns 8,400,000 đồng. She may deduct 15,500,000. What is her monthly tax?',
        right: ['Nothing', 'After the deduction there is nothing left to tax.'],
        wrong: [
          ['420,000 đồng', 'You took 5% of all her pay, with nothing deducted.'],
          ['It depends on where she works', 'The deduction is the same everywhere.'],
        ],
      },
      {
        question:
          'Thảo gets another 1,000,000 đồng, all of it in the 10% step. How much more does she take home?',
        right: ['900,000 đồng', 'Tax takes 100,000, and the rest is hers.'],
        wrong: [
          ['She takes home less than before', 'Her old pay is taxed exactly as it was.'],
          ['1,000,000 đồng', 'The raise is taxed as well, at 10%.'],
        ],
      },
    ],
    action:
      'Look at your last payslip: how much is the tax? When you enter your pay under Spending in TanDry, use the amount you really receive.',
  },
};
