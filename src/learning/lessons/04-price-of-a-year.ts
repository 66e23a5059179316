/*
 * Shows, in two parallel languages, how small renewing charges look once they are priced by the
 * year. Five monthly prices feed the total in body, calculation, practice and estimate, and a
 * subset of them feeds the saving from cancelling. A changed price therefore reaches both results,
 * and the text of both languages along with the equations. The lesson is static data exported as
 * one object; the quiz answers carry their explanations beside them as pairs of answer first,
 * reason second, and that order has to hold in right and in each entry of wrong.
 */
import type { LessonContent } from './lessonContent';

/**
 * The five prices add up to 350,000 a month, and × 12 gives 4,200,000, the value of
 * estimate.answer. Cancelling movies, sit-ups and the game saves (79,000 + 99,000 + 64,000) × 12 =
 * 2,904,000; music and photos stay at 108,000 a month, or 1,296,000 a year, and the two yearly
 * parts add back to 4,200,000. The practice question quotes 49,000 to 99,000, the lowest and
 * highest of the five, so a new price may shift that range. The free trial month in the quiz
 * leaves eleven paid months: 11 × 90,000 = 990,000, not twelve times the price. body is a template
 * literal, so its line breaks and indentation are part of the string.
 */
export const priceOfAYear: LessonContent = {
  number: '04',
  chapter: '02',
  competency: 'budgeting.price-of-a-year',
  sources: ['ftc-subscriptions', 'mn-spending-plan', 'consumer-law'],
  equations: [
    '59000 + 79000 + 49000 + 99000 + 64000 = 350000',
    '350000 * 12 = 4200000',
    '79000 + 99000 + 64000 = 242000',
    '242000 * 12 = 2904000',
    '59000 + 49000 = 108000',
    '11 * 90000 = 990000',
  ],
  estimate: { answer: 4_200_000, step: 100_000 },
  correctIndexes: [2, 1, 0],
  vi: {
    title: 'Mỗi tháng vài chục ngàn, mỗi năm vài triệu',
    objective: 'Nhìn các khoản tự gia hạn theo giá của một năm, rồi chỉ giữ những thứ mình còn dùng.',
    body: `
      Bảy giờ sáng, ngân hàng nhắn: −99.000 đồng. Khoa dụi mắt. À, ứng dụng tập bụng. Lần cuối Khoa mở nó là trong tuần dùng thử, bảy tháng trước.
      Khoa không bị lừa. Hôm đăng ký, màn hình có ghi: hết bảy ngày, tiền sẽ tự trừ. Với kiểu dùng thử tự gia hạn, im lặng nghĩa là đồng ý.

      Khoa lục sao kê. Nhạc 59.000 đồng, phim 79.000, kho ảnh 49.000, tập bụng 99.000, trò chơi 64.000. Khoản nào cũng cỡ một hai ly cà phê.
      Nhưng cộng lại là 350.000 đồng một tháng. Nhân mười hai, thành 4.200.000 đồng một năm. Khoản tự gia hạn thì nên xem giá theo năm.

      Với từng ứng dụng, Khoa tự hỏi: “Nếu hôm nay chưa có, mình có đăng ký không?” Nhạc: có. Kho ảnh: có. Ba cái kia: không.
      Bỏ ba ứng dụng ấy, mỗi năm đỡ được 2.904.000 đồng. Khoa chụp lại màn hình báo đã hủy, rồi tháng sau xem sao kê để chắc là không còn bị trừ tiền.

      Lần tới muốn dùng thử bảy ngày, Khoa đặt sẵn lời nhắc trước khi hết hạn hai ngày. Thích thì giữ. Không thích thì vẫn kịp hủy.`,
    calculation: '(59.000 + 79.000 + 49.000 + 99.000 + 64.000) × 12 = 4.200.000 đồng mỗi năm',
    myth: {
      statement: 'Vài chục ngàn một tháng thì không đáng để ý.',
      explanation:
        'Nhân với mười hai tháng, rồi cộng hết các ứng dụng. Của Khoa là 4.200.000 đồng một năm, bằng tiền về quê ăn Tết.',
    },
    takeaways: [
      'Xem khoản tự gia hạn theo giá của một năm.',
      'Hỏi: nếu chưa có, hôm nay mình có đăng ký không?',
      'Hủy xong, xem sao kê tháng sau.',
    ],
    practice: {
      question: 'Khoa có 5 ứng dụng tự gia hạn, mỗi tháng từ 49.000 đến 99.000 đồng. Cả năm hết bao nhiêu?',
      steps: [
        'Cộng một tháng: 59.000 + 79.000 + 49.000 + 99.000 + 64.000 = 350.000 đồng.',
        'Nhân với mười hai: 350.000 × 12 = 4.200.000 đồng.',
        'Đánh dấu những khoản hôm nay bạn sẽ không đăng ký lại.',
      ],
      explanation: 'Cộng cả 5 khoản, mỗi tháng hết 350.000 đồng. Nhân với mười hai.',
    },
    quiz: [
      {
        question:
          'Một ứng dụng miễn phí tháng đầu, sau đó 90.000 đồng mỗi tháng. Bạn quên hủy. Hết năm đầu, bạn trả bao nhiêu?',
        right: ['990.000 đồng', 'Tháng đầu miễn phí, mười một tháng sau thì không.'],
        wrong: [
          ['0 đồng', 'Im lặng là đồng ý: hết tháng đầu, tiền tự trừ.'],
          ['90.000 đồng', 'Tiền bị trừ mỗi tháng, không phải một lần.'],
        ],
      },
      {
        question: 'Để quyết định giữ hay bỏ một ứng dụng, nên tự hỏi điều gì?',
        right: ['Hôm nay mình còn muốn đăng ký nó hay không', 'Câu này nhắm vào số tiền bạn sắp trả.'],
        wrong: [
          ['Mình đã trả cho nó bao nhiêu tiền', 'Giữ hay bỏ thì tiền đã trả cũng không quay lại.'],
          ['Giá một tháng đắt hay rẻ', 'Tính theo tháng thì khoản nào trông cũng rẻ.'],
        ],
      },
      {
        question: 'Khoa đã bấm hủy. Làm sao biết chắc là không còn bị trừ tiền?',
        right: ['Sao kê tháng sau không còn khoản ấy', 'Tiền có bị trừ hay không, sao kê nói thật nhất.'],
        wrong: [
          ['Ứng dụng đã bị xóa khỏi máy', 'Xóa khỏi máy không có nghĩa là đã hủy đăng ký.'],
          ['Ứng dụng gửi lời tạm biệt', 'Lời tạm biệt dễ thương, nhưng hãy xem sao kê.'],
        ],
      },
    ],
    action:
      'Xem mục Chi tiêu tháng trước trong TanDry, tìm một khoản tự gia hạn và nhân nó với mười hai. Giữ hay bỏ là tùy bạn.',
  },
  en: {
    title: 'Small change each month, millions each year',
    objective: 'See renewing payments at the price of a whole year, and keep only the ones you still use.',
    body: `
      Seven in the morning, a message from the bank: −99,000 đồng. Khoa rubs his eyes. Ah, the sit-up app. He last opened it in the trial week, seven months ago.
      Nobody tricked him. When he signed up, the screen said that the money would go out by itself after seven days. With a trial that renews itself, silence means yes.

      Khoa goes through his statement. Music 59,000 đồng, movies 79,000, photo storage 49,000, sit-ups 99,000, a game 64,000. Each is about a coffee or two.
      Together they make 350,000 a month. Times twelve, that is 4,200,000 đồng a year. Whatever renews itself is best seen at its yearly price.

      For each app he asks himself: “If I didn’t have it, would I sign up today?” Music: yes. Photos: yes. The other three: no.
      Dropping those three saves him 2,904,000 đồng a year. Khoa takes a screenshot of each cancellation, and next month he checks the statement to be sure that he is no longer charged.

      The next time he tries something for seven days, he sets a reminder for two days before the end. If he likes it, he keeps it. If not, there is still time to cancel.`,
    calculation: '(59,000 + 79,000 + 49,000 + 99,000 + 64,000) × 12 = 4,200,000 đồng a year',
    myth: {
      statement: 'Small change like that isn’t worth a thought.',
      explanation:
        'Multiply by twelve months and add up all the apps. For Khoa that makes 4,200,000 đồng a year: the price of going home for Tết.',
    },
    takeaways: [
      'Look at renewing payments at the price of a year.',
      'Ask: if I didn’t have it, would I sign up today?',
      'After cancelling, check next month’s statement.',
    ],
    practice: {
      question:
        'Khoa has five apps that renew themselves, each for 49,000 to 99,000 đồng a month. What do they take in a year?',
      steps: [
        'Add up one month: 59,000 + 79,000 + 49,000 + 99,000 + 64,000 = 350,000 đồng.',
        'Multiply by twelve: 350,000 × 12 = 4,200,000 đồng.',
        'Mark the ones that you wouldn’t sign up for again today.',
      ],
      explanation: 'The five come to 350,000 đồng a month, times twelve.',
    },
    quiz: [
      {
        question:
          'An app is free for a month and then costs 90,000 đồng a month. You forget to cancel. What have you paid after a year?',
        right: ['990,000 đồng', 'The first month is free, the other eleven aren’t.'],
        wrong: [
          ['Nothing', 'Silence means yes: after the first month the money goes out.'],
          ['90,000 đồng', 'The money goes out every month, not once.'],
        ],
      },
      {
        question: 'To decide whether to keep an app, what do you ask yourself?',
        right: ['Whether I would sign up for it today', 'It asks about the money you are about to pay.'],
        wrong: [
          [
            'How much I have paid for it so far',
            'What you have paid is gone, whether you keep the app or not.',
          ],
          ['Whether it is expensive for one month', 'By the month, everything looks cheap.'],
        ],
      },
      {
        question: 'Khoa has pressed Cancel. How can he be sure that he won’t be charged again?',
        right: [
          'The payment is missing from next month’s statement',
          'A statement shows what really left the account.',
        ],
        wrong: [
          ['The app is gone from his phone', 'Deleting an app doesn’t mean that you have cancelled.'],
          ['The app sends a goodbye', 'A goodbye is sweet, but check the statement.'],
        ],
      },
    ],
    action:
      'Look through last month under Spending in TanDry, find a payment that renews itself and multiply it by twelve. Keeping it is up to you.',
  },
};
