/*
 * Holds one lesson as data in Vietnamese and English about spreading investments over things that
 * do not fall together, with the employer counted as one of them. It compares two people who each
 * start with 12,000,000: one keeps it all in a single company, the other splits it into four
 * parts. When that company loses half its value, the first has 6,000,000 left and the second
 * 10,500,000. The practice and the calculation line reuse the second case. Amounts are written out
 * by hand in the equations, the estimate and both texts, so they have to be changed together.
 */
import type { LessonContent } from './lessonContent';

/**
 * The first four equations follow the two people: 12,000,000 halves to 6,000,000, while a quarter
 * of 3,000,000 loses 1,500,000 and leaves 10,500,000. The fifth is the second quiz question, where
 * one of five places is lost and 8,000,000 remains; the sixth gives the 5,000,000 offered there as
 * a wrong choice. The practice explanation names only the loss, so the estimate supplies the
 * 10,500,000 in the built answer. The correctIndexes 0, 1, 0 put the right choice first, then
 * between the two wrong ones, then first again. Both bodies break into four paragraphs of 2, 2, 2
 * and 1 cards.
 */
export const moreThanOnePlace: LessonContent = {
  number: '29',
  chapter: '14',
  competency: 'investing.more-than-one-place',
  sources: ['ciro-diversify', 'osc-investment-risk'],
  equations: [
    '12000000 / 2 = 6000000',
    '12000000 / 4 = 3000000',
    '3000000 / 2 = 1500000',
    '12000000 - 1500000 = 10500000',
    '10000000 - 10000000 / 5 = 8000000',
    '10000000 / 2 = 5000000',
  ],
  estimate: { answer: 10_500_000, step: 300_000 },
  correctIndexes: [0, 1, 0],
  vi: {
    title: 'Lương và đầu tư, đừng để chung một giỏ',
    objective:
      'Chia tiền đầu tư vào những nơi không cùng lên xuống, để một chuyện xui không lấy đi quá nhiều.',
    body: `
      Cả phòng của Thịnh đều mua cổ phiếu công ty mình. “Làm ở đây nên mình biết nó tốt mà.” Thịnh bỏ vào đó 12.000.000 đồng, toàn bộ số tiền Thịnh có để đầu tư.
      Công ty làm bàn ghế gỗ xuất khẩu. Tới mùa, khách nước ngoài đặt ít đi. Giá cổ phiếu còn một nửa, tiền của Thịnh còn 6.000.000 đồng. Cùng tuần đó, xưởng cắt tăng ca, lương cũng giảm theo.

      Ngọc ngồi bàn bên cũng có 12.000.000 đồng. Ngọc chia làm bốn phần, mỗi phần 3.000.000, vào bốn ngành khác nhau. Phần bỏ vào công ty gỗ cũng mất một nửa. Ba phần kia đứng yên, nên Ngọc còn 10.500.000.
      Hai người gặp cùng một chuyện xui. Thịnh để hết tiền ở đó, Ngọc chỉ để một phần tư.

      Mua nhiều món chưa chắc đã là chia ra. Bốn công ty gỗ cùng bán cho một nước thì dễ xuống cùng nhau. Trước khi thêm một món, hãy hỏi: chuyện gì làm món này xuống, và chuyện ấy có kéo theo các món kia không?
      Nơi trả lương cho bạn cũng là một món, và thường là món lớn nhất. Đặt thêm tiền đầu tư vào đó thì khi công ty khó khăn, bạn thiệt hai lần.

      Có những năm gần như mọi thứ cùng xuống, chia cách nào cũng đau. Chia ra rồi thì cũng khó trúng đậm nhờ một món. Đổi lại, không món nào đủ sức lấy đi tất cả.`,
    calculation: '12.000.000 − 3.000.000 ÷ 2 = 10.500.000 đồng còn lại khi đã chia bốn phần',
    myth: {
      statement: 'Nên bỏ tiền vào công ty mình làm, vì mình hiểu nó nhất.',
      explanation:
        'Bạn hiểu công ty, nhưng không giữ được giá cổ phiếu. Khi công ty khó khăn, lương và tiền đầu tư của bạn cùng gặp khó.',
    },
    takeaways: [
      'Chia tiền vào những nơi không cùng lên xuống.',
      'Nhiều món cùng một ngành vẫn như một món.',
      'Chỗ bạn làm việc cũng tính là một món.',
    ],
    practice: {
      question:
        'Ngọc chia 12.000.000 đồng vào bốn nơi bằng nhau. Một nơi mất một nửa giá trị, ba nơi kia đứng yên. Ngọc còn bao nhiêu?',
      steps: [
        'Mỗi nơi: 12.000.000 ÷ 4 = 3.000.000 đồng.',
        'Phần mất: 3.000.000 ÷ 2 = 1.500.000 đồng.',
        'Còn lại: 12.000.000 − 1.500.000 = 10.500.000 đồng.',
      ],
      explanation: 'Chỉ một phần tư số tiền bị giảm một nửa, tức là mất 1.500.000 đồng.',
    },
    quiz: [
      {
        question: 'Thịnh chia tiền vào ba công ty gỗ cùng bán hàng cho một nước. Vậy đã chia thật chưa?',
        right: ['Chưa, cả ba dễ cùng xuống', 'Một tin xấu từ nước ấy là cả ba cùng lao đao.'],
        wrong: [
          ['Rồi, vì có ba cái tên', 'Ba cái tên, nhưng chung một mối lo.'],
          ['Rồi, vì gỗ lúc nào cũng cần', 'Đồ gỗ thì vẫn cần, nhưng có năm người ta mua ít hẳn.'],
        ],
      },
      {
        question: '10.000.000 đồng chia đều vào năm nơi. Một nơi mất trắng. Còn bao nhiêu?',
        right: ['8.000.000 đồng', 'Mỗi nơi 2.000.000, chỉ mất một nơi.'],
        wrong: [
          ['5.000.000 đồng', 'Bạn trừ mất một nửa, mà chỉ một phần năm mất trắng.'],
          ['0 đồng', 'Bốn nơi kia vẫn còn nguyên.'],
        ],
      },
      {
        question: 'Vì sao dồn tiền vào cổ phiếu của nơi mình làm lại rủi ro hơn?',
        right: ['Lương và tiền đầu tư có thể cùng giảm', 'Một công ty khó khăn, bạn thiệt hai lần.'],
        wrong: [
          ['Nhân viên phải mua giá cao hơn', 'Giá không phải điều đáng lo ở đây.'],
          [
            'Vì công ty nào rồi cũng phá sản',
            'Phần lớn công ty vẫn ổn. Nhưng không ai biết trước công ty nào sẽ gặp khó.',
          ],
        ],
      },
    ],
    action:
      'Viết ra những nơi thu nhập và tiền của bạn đang phụ thuộc vào. Có nơi nào xuất hiện hai lần không?',
  },
  en: {
    title: 'Your pay and your investments: not in one basket',
    objective:
      'Spread what you invest over things that don’t fall together, so that one blow can’t take too much.',
    body: `
      Everyone in Thịnh’s office buys shares in their own company. “We work here, so we know it’s good.” Thịnh puts in 12,000,000 đồng, all the money he has to invest.
      The company makes wooden furniture for export. When the season comes, customers abroad order less. The shares lose half their value, and Thịnh is left with 6,000,000 đồng. In the same week, the workshop cuts overtime, and his pay drops, too.

      Ngọc, at the next desk, had 12,000,000 đồng, too. She put 3,000,000 into each of four different industries. Her share in the furniture company is down by half as well. The other three haven’t moved, so she still has 10,500,000.
      The same bad luck hit them both. It touched all of Thịnh’s money and a quarter of Ngọc’s.

      Owning many things isn’t always spreading. Four furniture makers that sell to one country will probably fall together. Before you add something, ask what would make it fall, and whether that would pull down the rest.
      The place that pays your wages is one of those things, usually the largest. If your investments stand there as well, bad times at work hit you twice.

      In some years nearly everything falls, and it hurts however you spread. Spreading also means that no single lucky pick will make you rich. In return, no single thing can take it all.`,
    calculation: '12,000,000 − 3,000,000 ÷ 2 = 10,500,000 đồng left when it is split four ways',
    myth: {
      statement: 'Invest in the company you work for; you know it best.',
      explanation:
        'Knowing a company doesn’t hold up its shares. When it struggles, your pay and your investment struggle together.',
    },
    takeaways: [
      'Spread your money over things that don’t fall together.',
      'Many things from one industry are still one thing.',
      'The place where you work is one of them.',
    ],
    practice: {
      question:
        'Ngọc splits 12,000,000 đồng equally over four places. One loses half its value, the others don’t move. How much does she have?',
      steps: [
        'Each place: 12,000,000 ÷ 4 = 3,000,000 đồng.',
        'The loss: 3,000,000 ÷ 2 = 1,500,000 đồng.',
        'What is left: 12,000,000 − 1,500,000 = 10,500,000 đồng.',
      ],
      explanation: 'Only a quarter of the money lost half its value, which is 1,500,000 đồng.',
    },
    quiz: [
      {
        question:
          'Thịnh splits his money over three furniture makers that all sell to one country. Has he really spread it?',
        right: ['No, all three may fall together', 'One piece of bad news from that country hits them all.'],
        wrong: [
          ['Yes, there are three names', 'Three names, but one and the same worry.'],
          [
            'Yes, people always need furniture',
            'People do need furniture, but in some years they buy far less.',
          ],
        ],
      },
      {
        question:
          '10,000,000 đồng is split equally over five places. One of them loses everything. How much is left?',
        right: ['8,000,000 đồng', '2,000,000 in each place, and only one is lost.'],
        wrong: [
          ['5,000,000 đồng', 'You took off half, but only a fifth is lost.'],
          ['Nothing', 'The other four are untouched.'],
        ],
      },
      {
        question: 'Why is it riskier to put everything into shares of the place where you work?',
        right: ['Pay and investment can drop together', 'One company in trouble hits you twice.'],
        wrong: [
          ['Staff have to pay a higher price', 'The price isn’t the worry here.'],
          [
            'Every company goes bankrupt in the end',
            'Most companies do fine. But nobody knows beforehand which ones won’t.',
          ],
        ],
      },
    ],
    action: 'Write down what your income and your money depend on. Does anything appear twice?',
  },
};
