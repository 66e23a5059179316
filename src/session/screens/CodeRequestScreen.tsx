import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { privacyPolicyUrl, termsUrl } from '@/src/config/webSite';
import { routes } from '@/src/design/routes';
import { openWebPage } from '@/src/platform/webPages';
import { signInUnavailableMessage } from '../authMessages';
import { validateEmail } from '../credentials';
import { emailDelivery } from '../emailCodeDelivery';
import { phoneFlow, type VerificationPurpose } from '../phoneFlows';
import {
  invalidLocalPhoneMessage,
  sanitizeLocalPhoneInput,
  vietnamPhonePrefix,
  vietnamPhoneToE164,
} from '../phoneNumbers';
import { type SignupMethod, shownSignupMethod, useSignupMethods } from '../signupMethods';
import { useAuth } from '../useAuth';
import { AuthCard, AuthFieldRow } from './AuthFieldRow';
import { AuthHero } from './AuthHero';
import { AuthPage } from './AuthPage';
import { AuthButton, AuthFooterPrompt } from './authButtons';
import { AuthError, AuthHint } from './authNotices';
import { ConsentCheckbox } from './ConsentCheckbox';
import { MethodChips } from './MethodChips';
import { requestCode } from './requestCode';
import { useLasting } from './useTakesLongerThan';

const words = {
  signup: {
    title: ['Tài khoản', 'mới'],
    email: 'Đăng ký bằng email.',
    phone: 'Đăng ký bằng số điện thoại.',
    prompt: 'Đã có tài khoản?',
  },
  reset: {
    title: ['Quên', 'mật khẩu'],
    email: 'Nhập email đã đăng ký để nhận mã 6 số.',
    phone: 'Nhập số điện thoại đã đăng ký để nhận mã 6 số qua SMS.',
    prompt: 'Nhớ mật khẩu?',
  },
};

const methodLabels = { email: 'Email', phone: 'Số điện thoại' };

export const RegisterScreen = () => <CodeRequestScreen purpose="signup" />;
export const ForgotPasswordScreen = () => <CodeRequestScreen purpose="reset" />;

/** Takes an address or a number, has a code sent there, and moves on to the screen for the code. */
function CodeRequestScreen({ purpose }: { purpose: VerificationPurpose }) {
  const { configured, sendEmailCode, sendPasswordResetCode } = useAuth();
  const router = useRouter();
  const { methods } = useSignupMethods();
  const [chosen, setChosen] = useState<SignupMethod>('email');
  const method = shownSignupMethod(chosen, methods);
  if (method !== chosen) setChosen(method);

  const [email, setEmail] = useState('');
  const [phone, setPhone] = useState('');
  const [consent, setConsent] = useState(false);
  const [invalid, setInvalid] = useState(false);
  const [busy, setBusy] = useState(false);
  const [message, setMessage] = useState(configured ? null : signInUnavailableMessage);
  const slow = useLasting(busy, 5000);

  /** What was asked for during this visit. Whoever goes elsewhere meanwhile is not called back. */
  const request = useRef<{ method: SignupMethod; answered: boolean } | null>(null);
  useFocusEffect(
    useCallback(
      () => () => {
        if (request.current?.method === 'phone' && !request.current.answered) phoneFlow(purpose).reset();
        request.current = null;
        setBusy(false);
      },
      [purpose],
    ),
  );

  function readDestination() {
    const issue = method === 'email' ? validateEmail(email) : null;
    const destination = method === 'email' ? email.trim().toLowerCase() : vietnamPhoneToE164(phone);
    if (destination && !issue) return destination;
    setInvalid(true);
    setMessage(issue ?? invalidLocalPhoneMessage);
    return null;
  }

  async function submit() {
    if (request.current || !configured) return;
    const destination = readDestination();
    if (!destination) return;
    if (purpose === 'signup' && !consent) {
      setMessage('Hãy đồng ý với Điều khoản và Chính sách quyền riêng tư để tiếp tục.');
      return;
    }

    const own = { method, answered: false };
    request.current = own;
    setInvalid(false);
    setBusy(true);
    const answer = await requestCode(purpose, method, destination);
    if (request.current !== own) return;
    own.answered = true;
    setBusy(false);
    if (answer.type === 'granted' || answer.type === 'sent-before') {
      const send = purpose === 'reset' ? sendPasswordResetCode : sendEmailCode;
      if (method === 'email' && answer.type === 'granted') emailDelivery(purpose).start(destination, send);
      router.push(routes.verifyCode(method, destination, purpose === 'reset' ? purpose : undefined));
      return;
    }
    request.current = null;
    if (answer.type === 'refused') {
      setInvalid(answer.blamesField);
      setMessage(answer.message);
    }
  }

  const field = { invalid, editable: !busy, onSubmitEditing: submit };
  return (
    <AuthPage
      footer={
        <AuthFooterPrompt
          prompt={words[purpose].prompt}
          action="Đăng nhập"
          onPress={() => router.dismissTo(routes.login)}
        />
      }
    >
      <AuthHero title={words[purpose].title} subtitle={words[purpose][method]} />
      {methods.length > 1 ? (
        <MethodChips
          options={methods.map((value) => ({ value, label: methodLabels[value] }))}
          value={method}
          disabled={busy}
          onChange={(next) => {
            setChosen(next);
            setInvalid(false);
          }}
        />
      ) : null}
      <AuthCard>
        {method === 'phone' ? (
          <AuthFieldRow
            {...field}
            key="phone"
            label="Số điện thoại"
            phonePrefix={vietnamPhonePrefix}
            placeholder="912 345 678"
            value={phone}
            onChangeText={(text) => {
              setPhone(sanitizeLocalPhoneInput(text));
              setInvalid(false);
            }}
            keyboardType="phone-pad"
            autoComplete="tel-national"
            textContentType="telephoneNumber"
          />
        ) : (
          <AuthFieldRow
            {...field}
            key="email"
            label="Email"
            icon="email-outline"
            placeholder="ban@example.com"
            value={email}
            onChangeText={(text) => {
              setEmail(text);
              setInvalid(false);
            }}
            keyboardType="email-address"
            autoCapitalize="none"
            autoCorrect={false}
            autoComplete="email"
            textContentType="emailAddress"
          />
        )}
      </AuthCard>
      <AuthError onDismiss={() => setMessage(null)}>{message}</AuthError>
      {purpose === 'signup' ? (
        <ConsentCheckbox
          checked={consent}
          onChange={setConsent}
          onOpenTerms={() => openPage(termsUrl)}
          onOpenPrivacy={() => openPage(privacyPolicyUrl)}
          disabled={busy}
        />
      ) : null}
      <AuthButton label="Gửi mã xác thực" busy={busy} disabled={!configured} onPress={submit} />
      {busy && method === 'phone' ? (
        <AuthHint icon="message-text-outline">
          {slow ? 'Đang xác minh thiết bị trước khi gửi SMS…' : 'Đang gửi mã…'}
        </AuthHint>
      ) : null}
    </AuthPage>
  );
}

const openPage = (address: string) => {
  openWebPage(address).catch(() => {});
};
