/*
 * Signs the user in with a password or with Google, or starts a device-only mode. All three paths
 * go through `runSignIn`, so they share one `busy` value and one message, and the sign-in buttons
 * are disabled while an attempt runs. The identifier is checked before a password attempt, and a
 * mistake there ends the attempt before any request.
 */
import { useRouter } from 'expo-router';
import { useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { ReceiptDivider } from '@/src/design/ReceiptSheet';
import { routes } from '@/src/design/routes';
import { useSingleAction } from '@/src/design/useSingleAction';
import { authErrorMessage, signInUnavailableMessage } from '../authMessages';
import { hasAccentedInput, passwordLoginCredentials, vietnameseImeMessage } from '../credentials';
import { useAuth } from '../useAuth';
import { AuthCard, AuthFieldRow, AuthPasswordRow } from './AuthFieldRow';
import { AuthHero } from './AuthHero';
import { AuthPage } from './AuthPage';
import { AuthButton, AuthFooterPrompt, AuthLink } from './authButtons';
import { AuthError } from './authNotices';

/** The login screen. Users can also choose to use the app without an account. */
export function LoginScreen() {
  const { configured, enterLocalMode, signIn, signInWithGoogle } = useAuth();
  const router = useRouter();
  // Lets the keyboard's next key on the first field move the focus to the password.
  // `submitBehavior="submit"` stops the first field from losing focus by itself, so the keyboard
  // stays open during the move.
  const passwordField = useRef<TextInput>(null);
  const [identifier, setIdentifier] = useState('');
  const [password, setPassword] = useState('');
  const [invalid, setInvalid] = useState(false);
  // When `configured` is false, the notice shows from the first render. The initial value is used
  // once, so a dismissed notice does not come back on a re-render.
  const [message, setMessage] = useState(configured ? null : signInUnavailableMessage);
  // `busy` names the running action, so its own button can show progress while the others are only
  // disabled.
  const { busy, run } = useSingleAction<'password' | 'google' | 'guest'>();
  const isBusy = busy !== null;

  const runSignIn = (name: 'password' | 'google' | 'guest', action: () => Promise<void>) =>
    run(name, async () => {
      // Removes the last message first, so an old error does not stay beside a new attempt.
      setMessage(null);
      try {
        // Without `await`, a rejected promise would bypass the `catch` and the user would see no
        // message.
        await action();
      } catch (error) {
        setMessage(authErrorMessage(error));
      }
    });

  // The home page opens automatically after a successful sign-in.
  const signInWithPassword = () => {
    const inputError = getIdentifierError(identifier);
    setInvalid(inputError !== null);
    // An input error takes priority, and no request starts while `configured` is false.
    if (inputError) setMessage(inputError);
    else if (configured) runSignIn('password', () => signIn(identifier, password));
  };

  const startDeviceOnlyMode = () =>
    runSignIn('guest', async () => {
      await enterLocalMode();
      // Runs only after `enterLocalMode` succeeds; if it fails, the user stays here and sees the
      // error.
      router.dismissTo(routes.home);
    });

  return (
    <AuthPage
      footer={
        <>
          <AuthLink
            label="Dùng trên thiết bị, không cần tài khoản"
            chevron
            disabled={isBusy}
            onPress={startDeviceOnlyMode}
          />
          <AuthFooterPrompt
            prompt="Chưa có tài khoản?"
            action="Đăng ký"
            onPress={() => router.push(routes.register)}
          />
        </>
      }
    >
      <AuthHero title={['Chào mừng', 'trở lại']} subtitle="Đăng nhập để đồng bộ dữ liệu." />
      <AuthCard>
        <AuthFieldRow
          label="Email hoặc số điện thoại"
          icon="account-outline"
          value={identifier}
          onChangeText={(text) => {
            setIdentifier(text);
            // Typing removes the mark from the field, but the message stays until the user
            // dismisses it or another attempt replaces it.
            setInvalid(false);
          }}
          invalid={invalid}
          editable={!isBusy}
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="username"
          textContentType="username"
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => passwordField.current?.focus()}
        />
        <ReceiptDivider />
        <AuthPasswordRow
          ref={passwordField}
          label="Mật khẩu"
          value={password}
          onChangeText={setPassword}
          editable={!isBusy}
          autoComplete="current-password"
          textContentType="password"
          onSubmitEditing={signInWithPassword}
        />
      </AuthCard>
      <AuthError onDismiss={() => setMessage(null)}>{message}</AuthError>
      <AuthButton
        label="Đăng nhập"
        busy={busy === 'password'}
        disabled={isBusy}
        onPress={signInWithPassword}
      />
      <AuthLink label="Quên mật khẩu?" disabled={isBusy} onPress={() => router.push(routes.forgotPassword)} />
      <AuthButton
        label="Tiếp tục với Google"
        variant="outline"
        icon="google"
        busy={busy === 'google'}
        disabled={isBusy}
        onPress={() => configured && runSignIn('google', signInWithGoogle)}
      />
    </AuthPage>
  );
}

/**
 * Returns the text to show, or null if the identifier is usable.
 */
function getIdentifierError(identifier: string): string | null {
  // Comes first, so accented input gets its own message and not the one that the parser might
  // throw.
  if (hasAccentedInput(identifier)) return vietnameseImeMessage;
  try {
    // Called only to see whether it throws; the returned credentials are dropped.
    passwordLoginCredentials(identifier, '');
    return null;
  } catch (error) {
    return (error as Error).message;
  }
}
