/*
 * Provides the lesson that turns a wallet balance into a daily allowance: subtract what falls due
 * before payday, then divide the rest by the days left. Both language versions run the same
 * example from the story through the calculation line and the practice steps, then test it in the
 * quiz with fresh numbers. The order of the two operations is the point, since dividing the full
 * balance first counts money that is already owed. A payment with an uncertain date is treated as
 * coming early, so that a mistake leaves money over instead of a gap.
 */
import type { LessonContent } from './lessonContent';

/**
 * Traced through: dues of 2,200,000 + 400,000 + 200,000 + 500,000 make 3,300,000; 4,600,000 minus
 * that leaves 1,300,000; over 20 days this is 65,000, the value in `estimate`, 13 steps of 5,000.
 * Buying the headphones gives (1,300,000 − 600,000) ÷ 20 = 35,000. In the quiz, (3,000,000 −
 * 2,100,000) ÷ 15 = 60,000 is right, and 3,000,000 ÷ 15 = 200,000 is the option that forgets the
 * dues. Equations use bare digits and ASCII operators, whereas display text groups thousands with
 * dots in `vi` and commas in `en`, so an amount must be searched for in all three spellings.
 */
export const untilPayday: LessonContent = {
  number: '07',
  chapter: '04',
  competency: 'forecast.until-payday',
  sources: ['umd-cash-flow', 'mn-spending-plan'],
  equations: [
    '2200000 + 400000 + 200000 + 500000 = 3300000',
    '4600000 - 3300000 = 1300000',
    '1300000 / 20 = 65000',
    '(1300000 - 600000) / 20 = 35000',
    '(3000000 - 2100000) / 15 = 60000',
    '3000000 / 15 = 200000',
    '3000000 - 2100000 = 900000',
  ],
  estimate: { answer: 65_000, step: 5_000 },
  correctIndexes: [1, 0, 2],
  vi: {
    title: 'Ví còn 4,6 triệu, mỗi ngày tiêu được bao nhiêu?',
    objective:
      'Trừ trước những khoản sắp phải trả, để biết mỗi ngày tiêu được bao nhiêu cho tới khi lương về.',
    body: `
      Ví báo 4.600.000 đồng. Khoa thấy mình khá giàu, bắt đầu ngó một chiếc tai nghe 600.000 đồng. Rồi Khoa mở lịch. Còn 20 ngày nữa lương mới về. Trước hôm đó phải trả tiền phòng 2.200.000 đồng, điện nước 400.000, trả góp 200.000, mừng cưới 500.000. Vậy là 3.300.000 đồng đã có chủ.

      Phần còn lại, 1.300.000 đồng, mới là của Khoa. Chia cho 20 ngày, mỗi ngày được 65.000 đồng để ăn và đổ xăng.
      Mua tai nghe thì sao? Mỗi ngày còn 35.000 đồng. Khoa đặt nó lại lên kệ, lần này thấy rất dễ.

      65.000 đồng một ngày vẫn sít sao. Nhưng Khoa biết điều đó khi còn 20 ngày để xoay: nấu cơm mang theo, đi chung xe với Nam, nhận thêm vài máy cần sửa.
      Có khoản chưa rõ ngày nào bị trừ. Khoa cứ tính như nó đến trước ngày lương. Nếu nó đến sau thì càng vui.

      Phép tính này mỗi tuần làm một lần là đủ. Khoa chọn tối Chủ nhật, trước khi mua đồ ăn cho cả tuần: lấy số dư, trừ khoản sắp trả, chia cho số ngày. Tuần sau con số sẽ khác, nên tuần sau Khoa lại tính.`,
    calculation: '(4.600.000 − 3.300.000) ÷ 20 = 65.000 đồng mỗi ngày',
    myth: {
      statement: 'Trong ví còn bao nhiêu là tiêu được bấy nhiêu.',
      explanation:
        'Số dư chưa biết đến tiền phòng tuần sau. Trừ hết những khoản sắp trả, phần còn lại mới là của bạn.',
    },
    takeaways: [
      'Lấy số dư trừ những khoản phải trả trước ngày lương.',
      'Chia phần còn lại cho số ngày.',
      'Chưa rõ ngày thì coi như khoản ấy đến sớm.',
    ],
    practice: {
      question:
        'Ví còn 4.600.000 đồng, sắp phải trả 3.300.000, và 20 ngày nữa mới có lương. Mỗi ngày Khoa tiêu được bao nhiêu?',
      steps: [
        'Cộng các khoản sắp trả: 2.200.000 + 400.000 + 200.000 + 500.000 = 3.300.000 đồng.',
        'Trừ khỏi số dư: 4.600.000 − 3.300.000 = 1.300.000 đồng.',
        'Chia cho 20 ngày: 65.000 đồng.',
      ],
      explanation: 'Phần thật sự của Khoa là 1.300.000 đồng cho 20 ngày.',
    },
    quiz: [
      {
        question:
          'Bạn có 3.000.000 đồng, sắp phải trả 2.100.000, còn 15 ngày mới tới lương. Mỗi ngày tiêu được bao nhiêu?',
        right: ['60.000 đồng', '900.000 đồng chia cho 15 ngày.'],
        wrong: [
          ['20.000 đồng', '20.000 đồng thì ít quá: bạn có 900.000 đồng cho 15 ngày.'],
          ['200.000 đồng', '200.000 đồng là khi quên mất 2.100.000 đồng sắp phải trả.'],
        ],
      },
      {
        question:
          'Lương về ngày 10. Khoản trả góp bị trừ vào ngày 8 hoặc ngày 12, chưa rõ. Nên tính thế nào?',
        right: ['Cứ coi như bị trừ ngày 8', 'Nếu bị trừ sau ngày lương thì bạn chỉ có dư thêm.'],
        wrong: [
          ['Cứ coi như bị trừ ngày 12', 'Tính ngày 12 mà ngày 8 đã trừ thì ví hụt đúng khoản ấy.'],
          ['Không tính, vì chưa chắc', 'Ngày thì chưa chắc, nhưng tiền thì chắc chắn phải trả.'],
        ],
      },
      {
        question: 'Con số 4.600.000 đồng trong ví cho Khoa biết điều gì?',
        right: ['Hôm nay đang có bao nhiêu', 'Đúng vậy, và chỉ hôm nay thôi.'],
        wrong: [
          ['Được tiêu bao nhiêu', 'Không tiêu hết được, vì 3.300.000 đồng đã có chủ.'],
          ['Cuối tháng còn bao nhiêu', 'Muốn biết cuối tháng thì phải trừ cả những khoản sắp tới.'],
        ],
      },
    ],
    action:
      'Mở mục Hóa đơn trong TanDry, cộng các khoản đến hạn trước ngày lương và làm phép tính của Khoa cho riêng bạn.',
  },
  en: {
    title: '4.6 million in the wallet: how much is that a day?',
    objective:
      'Take off the payments that are on their way, and know what you can spend each day until payday.',
    body: `
      The wallet says 4,600,000 đồng. Khoa feels rather rich and starts eyeing a pair of headphones for 600,000. Then he opens the calendar. Payday is 20 days away. Before that come the rent, 2,200,000 đồng, utilities, 400,000, an installment, 200,000, and a wedding gift, 500,000. So 3,300,000 of it is already spoken for.

      His own part is 1,300,000 đồng. Over 20 days, that makes 65,000 a day for food and gas.
      And with the headphones? 35,000 a day. He puts them back on the shelf, and for once it is easy.

      65,000 đồng a day is still tight. But he knows it while there are 20 days to do something about it: cook and take lunch along, share a ride with Nam, repair a few more phones.
      One payment has no fixed date. Khoa treats it as if it came before payday. If it comes later, all the better.

      Once a week is often enough. Khoa does it on Sunday evening, before he buys food for the week: the balance, minus what is due, divided by the days. Next week the answer will be different, so next week he does it again.`,
    calculation: '(4,600,000 − 3,300,000) ÷ 20 = 65,000 đồng a day',
    myth: {
      statement: 'What is in my wallet is what I can spend.',
      explanation:
        'Your balance hasn’t heard of next week’s rent. Take off everything that is due before payday; what remains is yours.',
    },
    takeaways: [
      'Take what is due before payday off your balance.',
      'Divide the rest by the number of days.',
      'No fixed date? Assume that the payment comes early.',
    ],
    practice: {
      question:
        'The wallet holds 4,600,000 đồng, 3,300,000 is due soon, and payday is 20 days away. What can Khoa spend each day?',
      steps: [
        'Add up all that is due: 2,200,000 + 400,000 + 200,000 + 500,000 = 3,300,000 đồng.',
        'Take it off the balance: 4,600,000 − 3,300,000 = 1,300,000 đồng.',
        'Divide by 20 days: 65,000 đồng.',
      ],
      explanation: 'What is really his is 1,300,000 đồng, for 20 days.',
    },
    quiz: [
      {
        question:
          'You have 3,000,000 đồng, 2,100,000 is due soon, and payday is 15 days away. What can you spend each day?',
        right: ['60,000 đồng', '900,000 đồng divided by 15 days.'],
        wrong: [
          ['20,000 đồng', '20,000 is too little: you have 900,000 đồng for 15 days.'],
          ['200,000 đồng', '200,000 forgets the 2,100,000 đồng that is due.'],
        ],
      },
      {
        question:
          'Payday is the 10th. An installment goes out on the 8th or the 12th, you aren’t sure. How do you plan?',
        right: ['As if it went out on the 8th', 'If it comes after payday, you simply have more.'],
        wrong: [
          [
            'As if it went out on the 12th',
            'Count on the 12th, and if it goes out on the 8th you are short by that amount.',
          ],
          ['Leave it out, as it isn’t certain', 'The day isn’t certain. The payment is.'],
        ],
      },
      {
        question: 'What does the 4,600,000 đồng in his wallet tell Khoa?',
        right: ['What he has today', 'Today, yes, and no further.'],
        wrong: [
          ['What he may spend', 'He can’t spend it all: 3,300,000 đồng is already spoken for.'],
          [
            'What he will have at the end of the month',
            'To know the end of the month, he has to take off what is still to come.',
          ],
        ],
      },
    ],
    action: 'Open Bills in TanDry, add up what is due before payday and do Khoa’s sum with your own numbers.',
  },
};
