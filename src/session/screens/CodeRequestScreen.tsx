/*
 * Takes an email address or a phone number and requests a verification code for it, either to sign
 * up or to reset a password. A submission is validated, passed to requestCode and then leads to
 * the code page or to a message. The runningRequest ref ties these steps together: it blocks a
 * second submission, and leaving the screen empties it so that a late reply is dropped.
 */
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
import { useTakesLongerThan } from './useTakesLongerThan';

/**
 * The email and phone keys must match the SignupMethod values, because the subtitle is looked up
 * by purpose and method.
 */
const screenTexts = {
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

/** Asks for an email address or a phone number, and sends a code to it. */
function CodeRequestScreen({ purpose }: { purpose: VerificationPurpose }) {
  const { configured, sendEmailCode, sendPasswordResetCode } = useAuth();
  const router = useRouter();
  const { methods } = useSignupMethods();
  const [chosenMethod, setChosenMethod] = useState<SignupMethod>('email');
  const method = shownSignupMethod(chosenMethod, methods);
  // Setting state during render makes React render again at once, before the screen shows a method
  // that isn't offered. The condition ends this as soon as both values agree.
  if (method !== chosenMethod) setChosenMethod(method);

  const [email, setEmail] = useState('');
  const [phone, setPhone] = useState('');
  const [consent, setConsent] = useState(false);
  const [invalid, setInvalid] = useState(false);
  const [busy, setBusy] = useState(false);
  const [message, setMessage] = useState(configured ? null : signInUnavailableMessage);
  const isSlow = useTakesLongerThan(busy, 5000);

  /** The running request, or null after the user has left the screen. */
  const runningRequest = useRef<{ method: SignupMethod; hasReply: boolean } | null>(null);
  // The returned function is the cleanup, which runs when the screen loses focus or unmounts.
  useFocusEffect(
    useCallback(
      () => () => {
        // An unanswered phone request is abandoned, so its flow is reset. After a reply the flow
        // must survive, because opening the code page also takes the focus away from here.
        if (runningRequest.current?.method === 'phone' && !runningRequest.current.hasReply)
          phoneFlow(purpose).reset();
        runningRequest.current = null;
        setBusy(false);
      },
      [purpose],
    ),
  );

  function validateDestination() {
    const inputError = method === 'email' ? validateEmail(email) : null;
    const destination = method === 'email' ? email.trim().toLowerCase() : vietnamPhoneToE164(phone);
    if (destination && !inputError) return destination;
    setInvalid(true);
    setMessage(inputError ?? invalidLocalPhoneMessage);
    return null;
  }

  async function submitDestination() {
    // Checks the ref and not busy, because a second tap can arrive before the new state is
    // rendered.
    if (runningRequest.current || !configured) return;
    const destination = validateDestination();
    if (!destination) return;
    // Comes after the destination check, so a wrong address is reported before the missing
    // consent.
    if (purpose === 'signup' && !consent) {
      setMessage('Hãy đồng ý với Điều khoản và Chính sách quyền riêng tư để tiếp tục.');
      return;
    }

    // A new object for each submission, so that comparing references tells this request from a
    // later one.
    const newRequest = { method, hasReply: false };
    runningRequest.current = newRequest;
    setInvalid(false);
    setBusy(true);
    const result = await requestCode(purpose, method, destination);
    // The user has left, and may even have started another request. The cleanup has already
    // cleared busy, so nothing is left to do.
    if (runningRequest.current !== newRequest) return;
    newRequest.hasReply = true;
    setBusy(false);
    // With 'already-sent' the code page opens without sending another code.
    if (result.type === 'allowed' || result.type === 'already-sent') {
      const sendCode = purpose === 'reset' ? sendPasswordResetCode : sendEmailCode;
      // Only email codes are started here, and the page opens without waiting for the delivery.
      if (method === 'email' && result.type === 'allowed')
        emailDelivery(purpose).start(destination, sendCode);
      // The ref stays set on purpose-independent success until the focus is lost, which blocks
      // further taps while the next page opens.
      router.push(routes.verifyCode(method, destination, purpose === 'reset' ? purpose : undefined));
      return;
    }
    // Allows another attempt. Results other than 'rejected' end here without a message.
    runningRequest.current = null;
    if (result.type === 'rejected') {
      setInvalid(result.isFieldInvalid);
      setMessage(result.message);
    }
  }

  // The input is locked while busy, so the text on screen stays the one that was submitted.
  const fieldProps = { invalid, editable: !busy, onSubmitEditing: submitDestination };
  // The different keys make React create a new input when the method changes, instead of reusing
  // one with another keyboard. The typed texts survive the switch because both are kept in this
  // component.
  return (
    <AuthPage
      footer={
        <AuthFooterPrompt
          prompt={screenTexts[purpose].prompt}
          action="Đăng nhập"
          onPress={() => router.dismissTo(routes.login)}
        />
      }
    >
      <AuthHero title={screenTexts[purpose].title} subtitle={screenTexts[purpose][method]} />
      {methods.length > 1 ? (
        <MethodChips
          options={methods.map((value) => ({ value, label: methodLabels[value] }))}
          value={method}
          disabled={busy}
          onChange={(next) => {
            setChosenMethod(next);
            setInvalid(false);
          }}
        />
      ) : null}
      <AuthCard>
        {method === 'phone' ? (
          <AuthFieldRow
            {...fieldProps}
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
            {...fieldProps}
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
      <AuthButton label="Gửi mã xác thực" busy={busy} disabled={!configured} onPress={submitDestination} />
      {busy && method === 'phone' ? (
        <AuthHint icon="message-text-outline">
          {isSlow ? 'Đang xác minh thiết bị trước khi gửi SMS…' : 'Đang gửi mã…'}
        </AuthHint>
      ) : null}
    </AuthPage>
  );
}

/**
 * A page that fails to open is ignored, and the form stays as it is.
 */
const openPage = (url: string) => {
  openWebPage(url).catch(() => {});
};
