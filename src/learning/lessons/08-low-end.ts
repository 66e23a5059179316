/*
 * Defines the lesson on reading month-end money as a range instead of a single number. The high
 * end is the expected balance if nothing goes wrong, and the low end is that balance minus each
 * possible extra cost, as if all of them came at once. Optional purchases are then compared with
 * the low end, so a choice still holds in the worst case listed. Story, practice and quiz share
 * this rule in both languages, and the closing advice is that real past bills narrow the range
 * because less has to be guessed.
 */
import type { LessonContent } from './lessonContent';

/**
 * Extras of 200,000 + 300,000 + 150,000 = 650,000 pull the expected 900,000 down to 250,000, which
 * is `estimate.answer`, 25 steps of 10,000. A 400,000 ticket then misses by 150,000, while a
 * 200,000 one leaves 50,000. In the quiz, 1,200,000 − 350,000 − 250,000 = 600,000, and the wrong
 * 850,000 comes from subtracting the repair alone. Each `body` is a template literal, so its
 * opening newline, line indentation and blank lines are part of the string; re-indenting the
 * source changes the text, and a display that keeps whitespace would show it.
 */
export const lowEnd: LessonContent = {
  number: '08',
  chapter: '04',
  competency: 'forecast.low-end',
  sources: ['umd-cash-flow'],
  equations: [
    '200000 + 300000 + 150000 = 650000',
    '900000 - 650000 = 250000',
    '400000 - 250000 = 150000',
    '250000 - 200000 = 50000',
    '1200000 - 350000 - 250000 = 600000',
    '350000 - 100000 = 250000',
  ],
  estimate: { answer: 250_000, step: 10_000 },
  correctIndexes: [0, 2, 1],
  vi: {
    title: 'Cuối tháng có thể mưa: xem tiền như xem thời tiết',
    objective:
      'Ước tính cuối tháng còn từ bao nhiêu đến bao nhiêu, rồi nhìn mức thấp nhất để quyết định có mua hay không.',
    body: `
      Dự báo thời tiết hiếm khi hứa chắc. Nó nói: chiều mai có thể mưa. Bạn nghe và mang theo áo mưa. Tiền cuối tháng cũng nên xem kiểu đó.
      Vy nhẩm cuối tháng này còn khoảng 900.000 đồng. Trâm rủ đi nghe ca nhạc, vé 400.000. Vy định gật đầu.

      Nhưng 900.000 là con số của một tháng trời đẹp. Vy hỏi thêm: khoản nào có thể đắt hơn? Tiền điện mùa nóng, thêm 200.000 đồng. Xe cũ có thể phải sửa, 300.000. Sinh nhật chị Hạnh, 150.000.
      Nếu cả ba cùng tới, Vy chỉ còn 250.000 đồng. Vậy cuối tháng của Vy là một khoảng, từ 250.000 đến 900.000 đồng.

      Gặp tháng tốt, Vy mua được tấm vé 400.000 đồng. Gặp tháng xấu nhất, Vy hụt 150.000. Với những thứ không bắt buộc, Vy tính theo mức thấp nhất.
      Vy nhắn lại cho Trâm: “Mình lấy vé đứng 200.000 nhé?” Gặp tháng xấu nhất, Vy vẫn còn 50.000 đồng và một buổi tối vui.

      Từ 250.000 đến 900.000 đồng là một khoảng rộng, vì Vy phải đoán nhiều. Xem lại ba tin nhắn báo tiền điện của chị chủ nhà là khoảng ấy hẹp lại ngay. Thêm vài tháng ghi chép đều, Vy càng ít phải đoán.`,
    calculation: '900.000 − 200.000 − 300.000 − 150.000 = 250.000 đồng ở mức thấp nhất',
    myth: {
      statement: 'Dự báo mà không ra một con số chính xác thì vô dụng.',
      explanation:
        'Một khoảng sát thực tế có ích hơn một con số đẹp. Nó cho bạn biết tháng xấu nhất trông ra sao trước khi bạn trả tiền.',
    },
    takeaways: [
      'Tiền cuối tháng là một khoảng, hiếm khi đúng một con số.',
      'Món không bắt buộc thì tính theo mức thấp nhất.',
      'Hóa đơn cũ giúp khoảng ấy hẹp lại.',
    ],
    practice: {
      question:
        'Vy nghĩ cuối tháng còn 900.000 đồng. Nếu tiền điện tăng, xe phải sửa và có sinh nhật, Vy còn bao nhiêu?',
      steps: [
        'Ghi những khoản có thể tới: điện 200.000 đồng, sửa xe 300.000, quà 150.000.',
        'Cộng lại: 650.000 đồng.',
        'Trừ khỏi con số đẹp: 900.000 − 650.000 = 250.000 đồng.',
      ],
      explanation: 'Ba khoản ấy cộng lại là 650.000 đồng.',
    },
    quiz: [
      {
        question: 'Cuối tháng bạn còn từ 100.000 đến 700.000 đồng. Món nào mua hôm nay mà không phải lo?',
        right: ['Quyển sách 90.000 đồng', 'Tháng xấu nhất bạn vẫn trả được.'],
        wrong: [
          ['Áo khoác 350.000 đồng', 'Mua áo khoác mà gặp tháng xấu thì bạn hụt 250.000 đồng.'],
          ['Đôi giày 700.000 đồng', 'Đôi giày chỉ vừa túi tiền khi mọi thứ đều suôn sẻ.'],
        ],
      },
      {
        question:
          'Nam đoán còn 1.200.000 đồng. Sửa xe có thể tốn 350.000, khám bệnh 250.000. Mức thấp nhất là bao nhiêu?',
        right: ['600.000 đồng', 'Trừ cả hai khoản có thể phát sinh.'],
        wrong: [
          ['1.200.000 đồng', '1.200.000 đồng là mức cao nhất, khi không có gì xảy ra.'],
          ['850.000 đồng', '850.000 đồng là mới trừ tiền sửa xe, chưa trừ khám bệnh.'],
        ],
      },
      {
        question: 'Làm sao để khoảng dự báo của bạn hẹp lại?',
        right: ['Xem ba hóa đơn gần nhất', 'Có số thật của mấy tháng trước, bạn đỡ phải đoán.'],
        wrong: [
          ['Chọn con số mình thích', 'Hóa đơn tiền điện không biết bạn thích số nào.'],
          ['Thôi không dự báo nữa', 'Không xem dự báo thì trời vẫn mưa.'],
        ],
      },
    ],
    action:
      'Khi TanDry đã có dự báo cuối tháng của bạn, hãy nhìn số nhỏ hơn trong khoảng. Món bạn định mua có còn vừa không?',
  },
  en: {
    title: 'Rain is possible: read your money like the weather',
    objective:
      'Swap a single month-end number for a range, and let its low end decide about the things you want.',
    body: `
      Weather forecasts rarely promise. They say: rain is possible tomorrow afternoon. So you take a raincoat. The end of the month is best read the same way.
      Vy figures that about 900,000 đồng will be left this month. Trâm asks her along to a concert, 400,000 a ticket. Vy is about to say yes.

      But 900,000 belongs to a month of sunshine. What could cost more? Electricity in the heat: another 200,000 đồng. Her old bike may need a repair: 300,000. Hạnh’s birthday: 150,000.
      If all three come, she is left with 250,000. So the end of her month is a range, from 250,000 to 900,000 đồng.

      At the high end, a ticket for 400,000 fits. At the low end, it would leave her 150,000 short. For things she could do without, Vy goes by the low end.
      She writes back to Trâm: “How about standing, for 200,000?” Even if it pours, she has 50,000 đồng left and a good evening behind her.

      From 250,000 to 900,000 đồng is a wide range, because she is guessing a lot. Her landlady’s last three messages about the electricity would make it narrower. With a few more months of notes, there will be less to guess.`,
    calculation: '900,000 − 200,000 − 300,000 − 150,000 = 250,000 đồng at the low end',
    myth: {
      statement: 'A forecast without an exact number is useless.',
      explanation:
        'An honest range does more for you than a pretty number. It shows you the worst month before you pay for anything.',
    },
    takeaways: [
      'The end of the month is a range, hardly ever one number.',
      'For things you could do without, go by the low end.',
      'Old bills make the range narrower.',
    ],
    practice: {
      question:
        'Vy expects 900,000 đồng at the end of the month. What will be left if the power bill goes up, her bike needs a repair and there is a birthday?',
      steps: [
        'Write down what may come: electricity 200,000 đồng, a repair 300,000, a present 150,000.',
        'Add it up: 650,000 đồng.',
        'Take it off the sunny number: 900,000 − 650,000 = 250,000 đồng.',
      ],
      explanation: 'Those three add up to 650,000 đồng.',
    },
    quiz: [
      {
        question:
          'You will have between 100,000 and 700,000 đồng left this month. What can you buy today without a worry?',
        right: ['A book for 90,000 đồng', 'You can pay for it even in the worst month.'],
        wrong: [
          ['A jacket for 350,000 đồng', 'With the jacket, a bad month would leave you 250,000 đồng short.'],
          ['Shoes for 700,000 đồng', 'The shoes fit only if everything goes well.'],
        ],
      },
      {
        question:
          'Nam expects 1,200,000 đồng. Repairs may take 350,000 and a doctor 250,000. What is his low end?',
        right: ['600,000 đồng', 'Both possible costs come off.'],
        wrong: [
          ['1,200,000 đồng', '1,200,000 is the high end, if nothing happens at all.'],
          ['850,000 đồng', '850,000 takes off the repairs but not the doctor.'],
        ],
      },
      {
        question: 'What makes your range narrower?',
        right: ['Looking at the last three bills', 'Last month’s real numbers save you a lot of guessing.'],
        wrong: [
          ['Picking the number you like best', 'Your electricity bill doesn’t know which one you like.'],
          ['No longer making forecasts', 'It rains whether you read the forecast or not.'],
        ],
      },
    ],
    action:
      'Once TanDry has a month-end forecast for you, look at the smaller number in its range. Does the thing you want still fit?',
  },
};
