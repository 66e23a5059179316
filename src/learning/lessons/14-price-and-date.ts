/*
 * Turns a wish into a monthly saving amount by taking what is still needed and dividing it by the
 * months left, then shows what can give way when the result is too high. One exported constant
 * carries shared numbers and two language versions that follow the same story line by line. The
 * first half of the equations backs the laptop story, the rest backs the quiz about a trip. The
 * story depends on a mismatch between the amount needed and the amount available, so its figures
 * can't be changed one at a time.
 */
import type { LessonContent } from './lessonContent';

/**
 * The gap is 15,000,000 − 3,000,000 = 12,000,000, and over ten months that asks for 1,200,000 a
 * month, the value in estimate.answer. Only 800,000 is left over, 400,000 too little, which is
 * what makes the adjustments necessary. Moving the date gives 12,000,000 / 800,000 = 15 months.
 * Lowering the price gives (11,000,000 − 3,000,000) / 10 = 800,000, exactly the spare amount,
 * which is why the text can say the used laptop fits. The 3,000,000 already saved must be
 * subtracted in both cases; without it the cheaper laptop would need 1,100,000 a month.
 */
export const priceAndDate: LessonContent = {
  number: '14',
  chapter: '07',
  competency: 'goals.price-and-date',
  sources: ['missouri-goals', 'sec-small-savings'],
  equations: [
    '15000000 - 3000000 = 12000000',
    '12000000 / 10 = 1200000',
    '12000000 / 800000 = 15',
    '(11000000 - 3000000) / 10 = 800000',
    '3600000 / 6 = 600000',
    '6 * 360000 = 2160000',
    '3600000 / 900000 = 4',
  ],
  estimate: { answer: 1_200_000, step: 50_000 },
  correctIndexes: [1, 1, 0],
  vi: {
    title: 'Điều bạn muốn tốn bao nhiêu, bao giờ cần?',
    objective: 'Biến một mong muốn thành số tiền cần để dành mỗi tháng, và biết chỉnh khi con số quá sức.',
    body: `
      Khoa là thợ sửa điện thoại. Trên tường phòng Khoa dán tờ giấy: “Mua laptop để học thiết kế”. Tờ giấy đã tròn một tuổi. Laptop thì chưa thấy đâu.
      Tối nọ, Khoa viết thêm hai thứ: giá 15.000.000 đồng, và ngày khai giảng, còn mười tháng nữa. Mong muốn bỗng thành một phép tính.

      Trong 15.000.000 đồng, Khoa đã có 3.000.000, vậy còn thiếu 12.000.000. Chia cho mười tháng, mỗi tháng cần 1.200.000 đồng.
      Nhưng mỗi tháng Khoa chỉ dư ra được 800.000 đồng. May là Khoa biết sớm, khi còn mười tháng để chỉnh.

      Có ba chỗ để chỉnh. Ngày: với 800.000 đồng mỗi tháng, Khoa cần 15 tháng. Giá: một máy cũ còn tốt giá 11.000.000 đồng thì vừa đúng mười tháng. Hoặc số tiền mỗi tháng: nhận sửa thêm điện thoại cuối tuần.
      Khoa chọn máy cũ, vì lớp học không dời ngày cho ai cả. Tờ giấy trên tường có thêm mười ô vuông. Mỗi kỳ lương để dành xong, Khoa gạch một ô.

      Mục tiêu nào cũng chỉ cần chừng đó: một cái giá, một ngày, một phép chia. Nếu con số mỗi tháng làm bạn nhăn mặt, cứ chỉnh ngay hôm nay. Trên giấy, chỉnh bao nhiêu lần cũng được.`,
    calculation: '(15.000.000 − 3.000.000) ÷ 10 = 1.200.000 đồng mỗi tháng',
    myth: {
      statement: 'Cứ để dành đi, rồi sẽ có lúc đủ.',
      explanation:
        '“Có lúc” thì không chia ra tháng được. Có giá và có ngày, bạn mới biết tháng này mình đã đi đủ bước chưa.',
    },
    takeaways: [
      'Mục tiêu là một cái giá và một ngày.',
      'Lấy phần còn thiếu chia cho số tháng còn lại.',
      'Quá sức thì chỉnh giá, ngày hoặc số tiền mỗi tháng.',
    ],
    practice: {
      question:
        'Laptop giá 15.000.000 đồng. Khoa đã có 3.000.000 đồng và còn mười tháng. Mỗi tháng cần để dành bao nhiêu?',
      steps: [
        'Tìm phần còn thiếu: 15.000.000 − 3.000.000 = 12.000.000 đồng.',
        'Chia cho số tháng: 12.000.000 ÷ 10 = 1.200.000 đồng.',
        'So với số thật sự dư ra mỗi tháng, rồi chỉnh nếu cần.',
      ],
      explanation: 'Còn thiếu 12.000.000 đồng, chia cho mười tháng.',
    },
    quiz: [
      {
        question: '“Năm nay mình sẽ tiết kiệm nhiều hơn.” Câu này còn thiếu gì để thành mục tiêu?',
        right: ['Một số tiền và một ngày', 'Có hai thứ đó, bạn chia ra được từng tháng.'],
        wrong: [
          ['Một cuốn sổ đẹp', 'Sổ đẹp đến mấy cũng cần một con số để ghi.'],
          ['Một lời hứa với bạn thân', 'Bạn thân sẽ nhắc, nhưng nhắc bao nhiêu tiền?'],
        ],
      },
      {
        question: 'Chuyến đi Huế hết 3.600.000 đồng, còn sáu tháng nữa. Mỗi tháng để dành bao nhiêu?',
        right: ['600.000 đồng', '3.600.000 chia cho 6 là 600.000.'],
        wrong: [
          ['360.000 đồng', 'Mỗi tháng 360.000 thì sáu tháng mới được 2.160.000 đồng.'],
          ['900.000 đồng', 'Mỗi tháng 900.000 thì bốn tháng đã đủ.'],
        ],
      },
      {
        question: 'Mục tiêu cần 1.000.000 đồng mỗi tháng, bạn chỉ dư 500.000. Cách nào cứu được mục tiêu?',
        right: ['Lùi ngày hoặc chọn món rẻ hơn', 'Thêm tháng hay bớt giá đều làm con số vừa sức lại.'],
        wrong: [
          ['Giữ nguyên và cố hy vọng', 'Giữ nguyên thì mỗi tháng vẫn hụt 500.000 đồng.'],
          ['Vay phần thiếu mỗi tháng', 'Vay thì phải trả, mà cũng từ 500.000 đồng bạn dư.'],
        ],
      },
    ],
    action:
      'Chọn một điều bạn muốn, viết giá và ngày lên giấy rồi chia cho số tháng còn lại. Chưa cần để dành đồng nào.',
  },
  en: {
    title: 'What does your wish cost, and by when?',
    objective:
      'Turn a wish into an amount to put aside each month, and know what to change when it is too much.',
    body: `
      Khoa repairs phones. There is a note on his wall: “Buy a laptop, learn design.” The note has just turned one. There is still no laptop.
      One evening he adds two things: the price, 15,000,000 đồng, and the day the course starts, ten months from now. The wish has become a sum.

      Of the 15,000,000 đồng he already has 3,000,000, so he needs another 12,000,000. Over ten months, that makes 1,200,000 a month.
      But only 800,000 is left over each month. It’s a good thing he knows now, with ten months to change something.

      There are three things to change. The date: at 800,000 đồng a month he needs 15 months. The price: a decent used laptop costs 11,000,000, and that fits ten months exactly. Or the monthly amount: he could repair a few more phones on weekends.
      Khoa goes for the used one, because the course won’t wait for him. The note on the wall gets ten little boxes. Each payday, once the money is put aside, he checks one off.

      No goal needs more than that: a price, a date and a little division. If the monthly amount makes you wince, change it today. On paper you can change it as often as you like.`,
    calculation: '(15,000,000 − 3,000,000) ÷ 10 = 1,200,000 đồng a month',
    myth: {
      statement: 'Just keep saving, and one day there will be enough.',
      explanation:
        '“One day” can’t be divided into months. With a price and a date, you know whether this month’s step was big enough.',
    },
    takeaways: [
      'A goal is a price and a date.',
      'Divide what you still need by the months that are left.',
      'Too much? Change the price, the date or the monthly amount.',
    ],
    practice: {
      question:
        'A laptop costs 15,000,000 đồng. Khoa has 3,000,000 and ten months. How much does he need to put aside each month?',
      steps: [
        'Find what he still needs: 15,000,000 − 3,000,000 = 12,000,000 đồng.',
        'Divide by the months: 12,000,000 ÷ 10 = 1,200,000 đồng.',
        'Compare with what is really left over each month, and adjust.',
      ],
      explanation: 'He still needs 12,000,000 đồng, spread over ten months.',
    },
    quiz: [
      {
        question: '“This year I’m going to save more.” What does it take to make that a goal?',
        right: ['An amount and a date', 'With those two you can split it into months.'],
        wrong: [
          ['A beautiful notebook', 'Even the prettiest page needs a number on it.'],
          ['A promise to your best friend', 'Your friend will remind you, but of how much?'],
        ],
      },
      {
        question:
          'A trip to Huế costs 3,600,000 đồng and is six months away. How much do you put aside each month?',
        right: ['600,000 đồng', '3,600,000 divided by 6 is 600,000.'],
        wrong: [
          ['360,000 đồng', '360,000 a month makes only 2,160,000 đồng in six months.'],
          ['900,000 đồng', '900,000 a month would get you there in four.'],
        ],
      },
      {
        question:
          'A goal asks for 1,000,000 đồng a month, but you can spare 500,000. What can save the goal?',
        right: [
          'A later date or a cheaper choice',
          'More months or a lower price bring the amount back within reach.',
        ],
        wrong: [
          ['Leaving it as it is and hoping', 'Hoping still leaves you 500,000 đồng short each month.'],
          ['Borrowing the rest each month', 'A loan has to be paid back, out of the same 500,000 đồng.'],
        ],
      },
    ],
    action:
      'Pick one wish, write down its price and its date, and divide by the months that are left. You don’t have to save anything yet.',
  },
};
