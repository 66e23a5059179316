/*
 * Holds the bilingual lesson on impersonation calls, whose rule is to end the call and then dial a
 * number found independently. The shared fields sit beside two language blocks that tell the same
 * scenes in the same order, so a reader switching language meets the same facts. The story shows
 * the pressure, the myth removes leaked personal data as proof of identity, and the practice turns
 * the response into ordered steps. The quiz then tests each idea separately: what the caller's
 * knowledge proves, which number to use and who may know the code.
 */
import type { LessonContent } from './lessonContent';

/**
 * Unlike lessons built around a sum, this one has no `estimate`, because its practice asks what to
 * do, and the 7,300,000 there is simply the balance that stays put. The two equations support only
 * `calculation`: 6,000,000 at 30,000 an hour is 200 hours, and dividing by 10 gives 20 days, so a
 * ten-hour working day is assumed though the prose never says so. Practice steps must keep their
 * order: hanging up comes before looking up the number, and the number must come from the card or
 * app, since redialling the last caller reaches the same person.
 */
export const callBackYourself: LessonContent = {
  number: '10',
  chapter: '05',
  competency: 'safety.call-back-yourself',
  sources: ['central-bank-scams', 'personal-data-law'],
  equations: ['6000000 / 30000 = 200', '200 / 10 = 20'],
  correctIndexes: [0, 1, 2],
  vi: {
    title: 'Cúp máy trước, rồi tự mình gọi lại',
    objective: 'Thoát khỏi cuộc gọi giả danh bằng một việc duy nhất: cúp máy và tự gọi lại đúng số.',
    body: `
      “Chị Vy phải không? Tôi là cán bộ điều tra.” Giọng trầm, đọc đúng tên, ngày sinh, cả địa chỉ phòng trọ. Ông ta nói một tài khoản mang tên Vy dính vào đường dây rửa tiền. Không được cúp máy. Không được kể cho ai.

      Tim Vy đập thình thịch, và người gọi cần đúng điều đó. Người đang sợ thì dễ làm theo. Ông ta bảo: chỉ cần chuyển 6.000.000 đồng sang “tài khoản an toàn”, rồi đọc mã vừa gửi tới máy là xong.
      Biết tên và địa chỉ của bạn thì chưa chứng minh được gì. Dữ liệu bị lộ được rao bán đầy trên mạng. Giọng nói, thậm chí khuôn mặt trong cuộc gọi video, giờ cũng có thể do máy tạo ra.

      Vy cúp máy. Chỉ vậy thôi. Rồi Vy tìm số của ngân hàng, in sau thẻ hoặc trong ứng dụng, tự gọi và hỏi. Tài khoản bình thường, không ai khóa gì cả. Nếu vẫn lo, sáng mai Vy có thể ra thẳng công an phường mà hỏi.
      Chuyện thật thì mười phút nữa vẫn còn đó. Chuyện giả chỉ sống được khi bạn còn nghe máy. Vì vậy, nghe câu “không được cúp máy” chính là lúc nên cúp.

      Mật khẩu, mã OTP, số thẻ, mã bảo mật trên thẻ, ảnh quét khuôn mặt: những thứ này chỉ để bạn tự dùng. Nhân viên ngân hàng thật không cần bạn đọc cho họ.`,
    calculation:
      'Vy làm một giờ được 30.000 đồng: 6.000.000 ÷ 30.000 = 200 giờ, tức là 20 ngày làm, giữ lại được nhờ mười phút gọi lại',
    myth: {
      statement: 'Họ đọc đúng số căn cước của tôi thì phải là người thật.',
      explanation:
        'Dữ liệu bị lộ thì ai mua cũng đọc được. Số đáng tin là số in sau thẻ hoặc trong ứng dụng ngân hàng.',
    },
    takeaways: [
      'Bị giục qua điện thoại thì cúp máy.',
      'Tự gọi số in sau thẻ hoặc trong ứng dụng ngân hàng.',
      'Không đọc mã OTP cho bất kỳ ai.',
    ],
    practice: {
      question:
        'Một người xưng là nhân viên ngân hàng gọi Khoa, nói thẻ sắp bị khóa và xin mã OTP. Tài khoản của Khoa có 7.300.000 đồng. Khoa làm gì?',
      steps: [
        'Cúp máy, không đọc mã nào.',
        'Tìm số in sau thẻ hoặc trong ứng dụng ngân hàng.',
        'Tự gọi số ấy và hỏi về tài khoản.',
      ],
      explanation: 'Cúp máy rồi tự gọi lại. Không có mã, 7.300.000 đồng vẫn nằm yên.',
    },
    quiz: [
      {
        question: 'Người gọi đọc đúng tên và số căn cước của bạn. Điều đó chứng minh gì?',
        right: ['Chưa chứng minh gì cả', 'Dữ liệu bị lộ thì ai mua cũng đọc được.'],
        wrong: [
          ['Họ là công an', 'Chức danh qua điện thoại thì ai cũng tự xưng được.'],
          ['Ngân hàng đã kiểm tra họ', 'Ngân hàng không bảo đảm cho người lạ gọi tới máy bạn.'],
        ],
      },
      {
        question: 'Muốn biết ngân hàng có thật sự tìm bạn không, bạn gọi số nào?',
        right: ['Số in sau thẻ hoặc trong ứng dụng', 'Số này do bạn tự tìm, không phải do người gọi đưa.'],
        wrong: [
          ['Số vừa gọi tới', 'Gọi lại số vừa gọi tới thì gặp đúng người ấy.'],
          ['Số trong tin nhắn vừa nhận', 'Tin nhắn cũng có thể mạo danh ngân hàng.'],
        ],
      },
      {
        question: 'Ai được biết mã OTP vừa gửi tới máy bạn?',
        right: ['Chỉ mình bạn', 'Ai có mã ấy là ký thay bạn được.'],
        wrong: [
          ['Nhân viên ngân hàng, nếu họ hỏi', 'Nhân viên thật không cần mã của bạn.'],
          ['Công an, nếu đang điều tra', 'Công an không cần mã ấy để điều tra.'],
        ],
      },
    ],
    action:
      'Tìm số của ngân hàng, in sau thẻ hoặc trong ứng dụng, và lưu vào danh bạ ngay bây giờ. Lúc đang hoảng, bạn sẽ không phải đi tìm.',
  },
  en: {
    title: 'Hang up first, then call back yourself',
    objective: 'Get out of a fake official’s call with one move: hang up, and call the real number yourself.',
    body: `
      “Is that Vy? I’m a police investigator.” A deep voice, and it knows her name, her birthday, even the address of her room. An account in her name is mixed up in money laundering, it says. She mustn’t hang up. She mustn’t tell anyone.

      Vy’s heart is pounding, which is just what the caller needs. Frightened people do as they are told. All she has to do, he says, is move 6,000,000 đồng to a “safe account” and read out the code that has just come in.
      Knowing your name and address proves nothing yet. Leaked data is on sale by the million. These days a voice can come out of a machine, and so can the face in a video call.

      Vy hangs up. That’s all. Then she finds the bank’s number, on the back of her card or in the app, calls it and asks. Her account is fine. Nobody has blocked anything. If she is still worried, she can walk into the local police station in the morning and ask.
      If the story is true, it will still be there in ten minutes. If it is false, it needs you on the line. So when you hear “don’t hang up”, hang up.

      Passwords, one-time codes, your card number, the security code on the card, a scan of your face: these are for you alone. Real bank staff don’t need you to read them out.`,
    calculation:
      'An hour leaves Vy 30,000 đồng: 6,000,000 ÷ 30,000 = 200 hours, or 20 days of work, saved by ten minutes on the phone',
    myth: {
      statement: 'They know my ID number, so they must be real.',
      explanation:
        'Anyone who buys leaked data can read it out. The number to trust is the one on your card or in your banking app.',
    },
    takeaways: [
      'When a caller rushes you, hang up.',
      'Call the number on your card or in your banking app.',
      'Never read a one-time code to anyone.',
    ],
    practice: {
      question:
        'A man who says he is from the bank tells Khoa that his card is about to be blocked, and asks for the one-time code. Khoa has 7,300,000 đồng in the account. What does he do?',
      steps: [
        'Hang up without reading out any code.',
        'Find the number on the back of the card or in the banking app.',
        'Call it and ask about the account.',
      ],
      explanation:
        'He hangs up and calls back himself. Without the code, the 7,300,000 đồng stays where it is.',
    },
    quiz: [
      {
        question: 'A caller knows your name and your ID number. What does that prove?',
        right: ['Nothing yet', 'Anyone who buys leaked data can read it out.'],
        wrong: [
          ['That they are from the police', 'On the phone, anyone can give themselves a rank.'],
          ['That your bank has checked them', 'Banks don’t vouch for strangers on the phone.'],
        ],
      },
      {
        question: 'You want to know whether your bank is really looking for you. Which number do you call?',
        right: [
          'The one on your card or in the app',
          'You found that number yourself; the caller didn’t give it to you.',
        ],
        wrong: [
          ['The one that has just called', 'The number that called leads straight back to the same person.'],
          ['The one in the message you just got', 'Messages can pretend to be from a bank, too.'],
        ],
      },
      {
        question: 'Who may know the one-time code on your phone?',
        right: ['Only you', 'Whoever has the code can sign in your place.'],
        wrong: [
          ['Bank staff, if they ask for it', 'Real staff don’t need your code.'],
          ['The police, during an investigation', 'No investigation needs that code.'],
        ],
      },
    ],
    action:
      'Find your bank’s number, on the back of your card or in the app, and save it in your contacts now. In a panic, you won’t have to look for it.',
  },
};
