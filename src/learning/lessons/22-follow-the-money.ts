/*
 * Supplies a lesson on judging an investment offer by the account that would receive the money,
 * again as one typed constant without logic. The arithmetic shows how implausible the promised
 * profit is, and the story then turns to the recipient, which the practice steps repeat in the
 * same order: work out the promise, look at who is paid, stop. Vietnamese and English run in
 * parallel, and the quiz questions must stay in the same order in both, because a single
 * correctIndexes list serves the two. Money is written with dots in Vietnamese, commas in English
 * and bare digits in the equations.
 */
import type { LessonContent } from './lessonContent';

export const followTheMoney: LessonContent = {
  number: '22',
  chapter: '14',
  competency: 'investing.follow-the-money',
  sources: ['stock-group-warning', 'dfpi-red-flags', 'central-bank-scams'],
  citedFigures: [
    {
      claim:
        'On June 28, 2022, the State Securities Commission warned about groups on social networks that promise very high profit on certain shares.',
      sourceId: 'stock-group-warning',
      asOf: '2022-06-28',
    },
  ],
  equations: [
    '10000000 * 3 / 100 = 300000',
    '300000 * 30 = 9000000',
    '5000000 * 2 / 100 = 100000',
    '20000000 * 1 / 100 = 200000',
    '20000000 * 1 / 100 * 30 = 6000000',
    '800 - 1 = 799',
  ],
  correctIndexes: [1, 2, 1],
  vi: {
    title: 'Nhóm đầu tư hứa lời to: tiền đi vào túi ai?',
    objective: 'Kiểm tra một lời mời đầu tư bằng cách nhìn xem tiền của bạn sẽ chuyển tới tài khoản nào.',
    body: `
      Nhóm chat “Cổ phiếu tăng mỗi ngày” có 800 người. Sáng nào Thầy Phong cũng gửi ảnh chụp tiền lời, cả nhóm thả tim. Thịnh được mời vào “nhóm VIP”: chuyển 10.000.000 đồng cho trợ lý của thầy, mỗi ngày lời 3%, đừng kể ai.

      Thịnh bấm máy tính: 3% của 10.000.000 là 300.000 đồng một ngày, một tháng 9.000.000. Ai làm được như vậy thì cần gì mười triệu của Thịnh?
      Ảnh tiền lời thì ghép mấy phút là xong. 799 người kia cũng có thể là người của thầy. Thịnh thôi đọc những lời khen và chỉ xem một điều: tiền sẽ vào tài khoản của ai?

      “Chuyển cho chị Lê Thị H.” Đến đây Thịnh dừng. Cổ phiếu được mua bán qua công ty chứng khoán có giấy phép, nơi chính Thịnh mở tài khoản. Không có bước nào cần chuyển tiền cho một cá nhân hay một công ty lạ.
      Ủy ban Chứng khoán Nhà nước đã nhiều lần cảnh báo về những hội nhóm kiểu này. Tên thầy và tên nhóm thay đổi luôn, nhưng tiền vẫn chảy về túi riêng của ai đó.

      Có ba câu nữa đáng để bạn dừng lại: “cam kết có lời”, “đừng nói với ai”, “chỉ hôm nay thôi”. Gặp một câu là đủ. Muốn rời nhóm thì cứ rời, không cần xin phép hay giải thích với ai.`,
    calculation: '10.000.000 × 3% × 30 = 9.000.000 đồng “tiền lời” mỗi tháng, đẹp tới mức khó tin',
    myth: {
      statement: 'Cả trăm người trong nhóm đều có lời, vậy chắc là an toàn.',
      explanation:
        'Lời khen và ảnh chụp rất dễ làm giả. Tên người nhận tiền khó che hơn, nên hãy nhìn vào đó.',
    },
    takeaways: [
      'Xem tiền sẽ vào tài khoản của ai.',
      'Mua cổ phiếu thì qua công ty có giấy phép, tài khoản tên bạn.',
      'Cam kết có lời, giữ bí mật, hối thúc: dừng.',
    ],
    practice: {
      question:
        'Một “cô giáo” trên mạng hứa lời 2% mỗi ngày cho 5.000.000 đồng, rồi gửi số tài khoản của một người lạ. Bạn kiểm tra thế nào?',
      steps: [
        'Tính lời hứa: 5.000.000 × 2% = 100.000 đồng mỗi ngày.',
        'Xem người nhận: một cá nhân, không phải công ty có giấy phép.',
        'Dừng lại và rời nhóm.',
      ],
      explanation: 'Tiền đi vào túi một người lạ, nên câu trả lời là không.',
    },
    quiz: [
      {
        question: 'Trong một lời mời mua cổ phiếu, điều gì nên làm bạn dừng ngay?',
        right: ['Phải chuyển tiền cho một cá nhân', 'Mua cổ phiếu không có bước nào như vậy.'],
        wrong: [
          ['Giá cổ phiếu tuần này giảm', 'Giá lên xuống là chuyện thường.'],
          ['Công ty chứng khoán hỏi giấy tờ', 'Nơi có giấy phép cần biết khách của mình là ai.'],
        ],
      },
      {
        question: 'Một nhóm hứa lời 1% mỗi ngày cho 20.000.000 đồng. Tính tròn 30 ngày là bao nhiêu?',
        right: ['6.000.000 đồng, khó mà tin', 'Mỗi ngày 200.000 đồng, nhân với 30.'],
        wrong: [
          ['200.000 đồng, nghe vừa phải', 'Bạn mới tính tiền lời một ngày.'],
          ['600.000 đồng, cũng tạm', 'Bạn tính thiếu một số 0: 200.000 nhân 30 là 6.000.000.'],
        ],
      },
      {
        question: 'Thầy dặn: “Đừng kể với gia đình, họ không hiểu đâu.” Vì sao câu này đáng lo?',
        right: ['Thầy sợ có người hỏi lại', 'Một câu hỏi của mẹ có thể cứu cả khoản tiền.'],
        wrong: [
          ['Gia đình sẽ đòi chia lời', 'Chưa có đồng lời nào để chia.'],
          ['Không đáng lo, đó là riêng tư', 'Riêng tư là do bạn chọn, không phải do thầy dặn.'],
        ],
      },
    ],
    action:
      'Mở lại một lời mời đầu tư bạn từng nhận và tìm xem tiền sẽ vào tài khoản của ai. Chỉ nhìn thôi, đừng trả lời.',
  },
  en: {
    title: 'Big profits in a group chat: whose pocket gets the money?',
    objective:
      'Test an invitation to invest by looking at one thing: the account that your money would go to.',
    body: `
      The chat group “Shares that rise every day” has 800 members. Each morning Master Phong posts a picture of his profits, and everyone sends hearts. Thịnh is invited to the “VIP room”: 10,000,000 đồng to the master’s assistant, 3% profit a day, and not a word to anyone.

      Thịnh gets out his calculator. 3% of 10,000,000 is 300,000 đồng a day, or 9,000,000 a month. If somebody can do that, what do they need his ten million for?
      A picture of profits takes a few minutes to fake. The other 799 members may all belong to the master. So Thịnh stops reading the praise and looks at one thing only: whose account will the money go to?

      “Please transfer to Ms. Lê Thị H.” This is where Thịnh stops. Shares are bought and sold through a licensed securities company, where he has an account in his own name. At no point does money go to a private person or to a company he doesn’t know.
      The State Securities Commission has warned about groups like this one again and again. The masters and the groups keep changing their names, but the money still ends up in somebody’s own pocket.

      Three more phrases are worth stopping for: “guaranteed profit”, “don’t tell anyone”, “only today”. One of them is enough. You need no permission to leave a group, and you owe nobody an explanation.`,
    calculation: '10,000,000 × 3% × 30 = 9,000,000 đồng of “profit” a month, too good to be true',
    myth: {
      statement: 'With hundreds of winners in the group, it must be safe.',
      explanation:
        'Praise and pictures are easy to fake. The name on the receiving account is harder to hide, so look there.',
    },
    takeaways: [
      'Look at whose account the money would go to.',
      'Buy shares through a licensed company, in an account of your own.',
      'Guaranteed, secret or urgent: stop.',
    ],
    practice: {
      question:
        'A “teacher” online promises 2% a day on 5,000,000 đồng and sends you a stranger’s account number. How do you check it?',
      steps: [
        'Work out the promise: 5,000,000 × 2% = 100,000 đồng a day.',
        'Look at who gets the money: a person, not a licensed company.',
        'Stop, and leave the group.',
      ],
      explanation: 'The money would go into a stranger’s pocket, so the answer is no.',
    },
    quiz: [
      {
        question: 'You are invited to buy shares. What should make you stop at once?',
        right: ['Having to send money to a private person', 'You never need to do that to buy shares.'],
        wrong: [
          ['A share price that fell this week', 'Prices go up and down; that’s normal.'],
          ['A securities company that asks for my ID', 'A licensed company has to know who its clients are.'],
        ],
      },
      {
        question:
          'A group promises 1% a day on 20,000,000 đồng. How much is that in 30 days, without compounding?',
        right: ['6,000,000 đồng, which is hard to believe', '200,000 đồng a day, times 30.'],
        wrong: [
          ['200,000 đồng, which sounds modest', 'You worked out a single day.'],
          ['600,000 đồng, not too bad', 'You lost a zero: 200,000 times 30 is 6,000,000.'],
        ],
      },
      {
        question: 'The master says: “Don’t tell your family, they won’t understand.” Why is that a worry?',
        right: [
          'He is afraid that someone will ask questions',
          'One question from your mother may save all of it.',
        ],
        wrong: [
          ['The family will want a share', 'There isn’t any profit to share.'],
          ['It isn’t, money is a private matter', 'What stays private is for you to choose, not for him.'],
        ],
      },
    ],
    action:
      'Go back to an investment invitation you once received and find out whose account the money would go to. Just look; don’t reply.',
  },
};
