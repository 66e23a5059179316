/*
 * Holds one bilingual lesson on proving a faulty online purchase, as a single constant with no
 * functions or mutable state. The figures, answer positions and source ids sit once at the top,
 * while the Vietnamese and English blocks beneath them each retell the same story in full. Both
 * blocks therefore depend on the same numbers, and changing an amount means changing the shared
 * fields and the prose of both languages together. Nothing is computed at load time: the sums in
 * the text are typed out by hand. The import is type-only, so it disappears at build time and just
 * lets the checker verify the object's shape.
 */
import type { LessonContent } from './lessonContent';

/**
 * The central sum is the price less the voucher at full face value: 890,000 − 150,000 = 740,000.
 * The second equation adds the voucher back to return to the price. The estimate's answer is that
 * same 740,000, an exact multiple of its step (37 × 20,000), so keep them divisible when changing
 * either. Equations use bare digits and ASCII operators, while the prose groups digits with dots
 * in Vietnamese and commas in English. The quiz has three questions of three options, matching
 * three indexes from 0 to 2; both languages share those indexes, so keep their questions in the
 * same order.
 */
export const keepTheProof: LessonContent = {
  number: '25',
  chapter: '12',
  competency: 'consumer.keep-the-proof',
  sources: ['consumer-law', 'ftc-bills-and-debt', 'central-bank-scams'],
  citedFigures: [
    {
      claim: 'The Law on Protection of Consumer Rights has been in force since July 1, 2024.',
      sourceId: 'consumer-law',
      asOf: '2024-07-01',
    },
  ],
  equations: ['890000 - 150000 = 740000', '740000 + 150000 = 890000'],
  estimate: { answer: 740_000, step: 20_000 },
  correctIndexes: [0, 2, 1],
  vi: {
    title: 'Hàng lỗi, shop tặng mã giảm giá, có nên nhận không?',
    objective: 'Giữ bằng chứng từ lúc đặt mua, để khi hàng có lỗi thì đòi được đúng điều mình muốn.',
    body: `
      Gói hàng tới lúc trưa. Trâm mở hộp: chiếc máy xay sinh tố 890.000 đồng, cối nứt một đường dài. Trâm nhắn cho shop và được trả lời: “Shop gửi bạn mã giảm 150.000 cho đơn sau nha.”
      Nghe dễ thương. Nhưng nếu nhận rồi thôi, Trâm vẫn lỗ 740.000 đồng và có một cái máy không xay được gì.

      Theo Luật Bảo vệ quyền lợi người tiêu dùng, người mua có quyền được thông tin rõ ràng, được khiếu nại, và được bồi thường khi quyền lợi bị xâm phạm. Mua qua mạng cũng vậy. Nhớ khiếu nại trước hạn ghi trong đơn hàng.
      Có quyền rồi, còn cần bằng chứng. May là Trâm quen tay quay video lúc mở hàng, và đã chụp lại trang bán hàng hôm đặt mua. Hai việc ấy chưa mất tới hai phút.

      Trâm viết cho shop, ngắn và rõ: “Cối nứt khi giao, video đính kèm. Tôi muốn đổi máy mới hoặc hoàn 890.000 đồng trước thứ Sáu.” Rồi Trâm gửi y như vậy vào mục khiếu nại của sàn, và chưa bấm “Đã nhận hàng”.
      Hôm sau có số lạ nhắn một đường dẫn “nhận hoàn tiền nhanh”. Trâm không bấm. Tiền hoàn thì cứ chờ trong chính ứng dụng đã mua.

      Thứ Năm, sàn hoàn tiền. Không phải lần nào cũng suôn sẻ thế. Nhưng một lời khiếu nại có hình, có số tiền và có ngày thì khó bị bỏ qua. Shop hứa gì qua điện thoại, bạn nhờ họ nhắn lại bằng chữ.`,
    calculation: '890.000 − 150.000 = 740.000 đồng lỗ nếu nhận mã giảm giá rồi thôi',
    myth: {
      statement: 'Mua qua mạng, hàng lỗi thì đành chịu.',
      explanation:
        'Luật bảo vệ cả người mua qua mạng. Thứ bạn cần có sẵn trong tay là ảnh, video và một yêu cầu rõ ràng.',
    },
    takeaways: [
      'Chụp trang bán hàng khi đặt, quay video khi mở.',
      'Nói rõ: lỗi gì, muốn gì, trước ngày nào.',
      'Nhận hoàn tiền trong ứng dụng đã mua, đừng bấm đường dẫn lạ.',
    ],
    practice: {
      question:
        'Máy xay 890.000 đồng giao tới bị nứt, shop tặng mã giảm 150.000 cho đơn sau. Nhận rồi thôi thì lỗ bao nhiêu?',
      steps: [
        'Giá trị mất đi: 890.000 đồng.',
        'Trừ món quà: 890.000 − 150.000 = 740.000 đồng.',
        'Mã ấy chỉ có ích nếu Trâm mua thêm ở đó.',
      ],
      explanation: 'Mã 150.000 đồng chưa bù được chiếc máy 890.000 đồng.',
    },
    quiz: [
      {
        question: 'Lời khiếu nại nào dễ được giải quyết nhất?',
        right: [
          'Cối nứt, có kèm video, mong shop đổi máy trước thứ Sáu',
          'Người đọc biết ngay lỗi gì và bạn muốn gì.',
        ],
        wrong: [
          ['Shop làm ăn chán quá!!!', 'Chê cho hả giận thì shop vẫn chưa biết phải làm gì.'],
          ['Đánh giá một sao rồi im lặng', 'Một sao không đổi được máy mới.'],
        ],
      },
      {
        question: 'Lúc nào chụp lại trang bán hàng là tốt nhất?',
        right: ['Khi đặt mua', 'Lúc đó trang còn nguyên những gì shop đã hứa.'],
        wrong: [
          ['Khi thấy hàng bị lỗi', 'Tới lúc thấy lỗi, trang có thể đã bị sửa hoặc gỡ xuống.'],
          ['Không cần, shop có lưu', 'Bản của shop thì shop giữ, bạn không có trong tay.'],
        ],
      },
      {
        question: 'Số lạ nhắn: “Bấm vào đây để nhận hoàn tiền nhanh.” Bạn làm gì?',
        right: ['Mở ứng dụng đã mua và xem ở đó', 'Tiền hoàn thật sẽ hiện trong đơn hàng của bạn.'],
        wrong: [
          ['Bấm thử xem sao', 'Đường dẫn lạ có thể dẫn tới trang lấy mật khẩu.'],
          ['Gửi số thẻ cho nhanh', 'Người lạ có số thẻ thì tiền của bạn dễ mất.'],
        ],
      },
    ],
    action:
      'Lần tới mua món gì có bảo hành, chụp hóa đơn và lưu cùng giao dịch ấy trong TanDry. Một tấm ảnh là đủ.',
  },
  en: {
    title: 'It arrived broken, and the shop offers you a voucher',
    objective:
      'Collect your proof from the moment you order, so that you can ask for what you want if it’s faulty.',
    body: `
      The package arrives at noon. Trâm opens the box: a blender for 890,000 đồng, with a long crack down the pitcher. She writes to the shop. The answer: “Here is a 150,000 voucher for your next order!”
      How sweet. But if she leaves it at that, she is still down 740,000 đồng and owns a blender that can’t blend.

      Under the Law on Protection of Consumer Rights, buyers have a right to clear information, to complain, and to compensation when their rights are broken. That goes for buying online, too. Complain by the deadline shown in your order.
      So much for the right; now for the proof. Luckily Trâm always films it when she opens a package, and she took a screenshot of the shop’s page on the day she ordered. That cost her less than two minutes.

      She writes to the shop, short and clear: “The pitcher was cracked on delivery, see video. I would like a new one or 890,000 đồng back by Friday.” Then she sends the same text through the marketplace’s complaints page, and leaves the “Order received” button alone.
      The next day an unknown number sends a link for a “fast refund”. Trâm doesn’t touch it. A refund can come the way the payment went, through the app where she bought it.

      On Thursday the marketplace pays her back. It doesn’t always go that smoothly. But a complaint with a picture, an amount and a date is hard to ignore. And if a shop promises you something on the phone, ask them to put it in a message.`,
    calculation: '890,000 − 150,000 = 740,000 đồng lost by taking the voucher and leaving it at that',
    myth: {
      statement: 'If you buy online and it’s faulty, that’s just bad luck.',
      explanation:
        'The law protects online buyers as well. What you need to have ready is a picture, a video and a clear request.',
    },
    takeaways: [
      'A screenshot when you order, a video when you open it.',
      'Say what is wrong, what you want, and by when.',
      'Get refunds through the app you bought in, not through a link.',
    ],
    practice: {
      question:
        'A blender for 890,000 đồng arrives cracked, and the shop offers a 150,000 voucher. If Trâm leaves it at that, what has she lost?',
      steps: [
        'The value that is gone: 890,000 đồng.',
        'Take off the present: 890,000 − 150,000 = 740,000 đồng.',
        'And the voucher only helps if she shops there again.',
      ],
      explanation: 'A 150,000 đồng voucher doesn’t make up for a blender of 890,000.',
    },
    quiz: [
      {
        question: 'Which complaint has the best chance?',
        right: [
          'Pitcher cracked, see video, new one by Friday please',
          'The reader sees what is wrong and what you want.',
        ],
        wrong: [
          ['Worst shop ever!!!', 'Letting off steam feels good, but doesn’t tell the shop what to do.'],
          ['One star and not another word', 'One star doesn’t bring a new blender.'],
        ],
      },
      {
        question: 'When is the best time for a screenshot of the shop’s page?',
        right: ['When you order', 'That’s when the page still says what the shop promised.'],
        wrong: [
          [
            'When something breaks',
            'By the time something breaks, the page may have been changed or taken down.',
          ],
          ['Never, the shop keeps a copy', 'The shop’s copy is on the shop’s side.'],
        ],
      },
      {
        question: 'An unknown number writes: “Tap here for your fast refund.” What do you do?',
        right: ['Open the app I bought in and look there', 'A real refund shows up with your order.'],
        wrong: [
          ['Tap it and see', 'A strange link may lead to a page that steals passwords.'],
          ['Send my card number to speed it up', 'A card number in strange hands is money on its way out.'],
        ],
      },
    ],
    action:
      'The next time you buy something with a warranty, take a photo of the receipt and keep it with the transaction in TanDry. One picture is enough.',
  },
};
