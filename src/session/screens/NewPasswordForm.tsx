/*
 * Asks for a new password twice, checks it on the device and saves it in the way that fits `mode`.
 * The mode also decides what leaving the form does, while `purpose` selects the phone flow and
 * much of the wording. Saving and leaving share one `busy` value, which locks the fields and
 * buttons while either runs. The form does not navigate after a save; its parent chooses the next
 * page from the auth and flow state.
 */
import { useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { ReceiptDivider } from '@/src/design/ReceiptSheet';
import { useSingleAction } from '@/src/design/useSingleAction';
import {
  authErrorMessage,
  phoneFlowRestartsFromPhone,
  phoneResetErrorMessage,
  phoneSignupCompleteErrorMessage,
} from '../authMessages';
import { cancelPendingEmailSignup } from '../emailCodeDelivery';
import { newPasswordIssue, passwordMismatchMessage } from '../passwordRules';
import { passwordSetupMetadataKey } from '../passwordSetup';
import { phoneFlow, type VerificationPurpose } from '../phoneFlows';
import { tandryApi } from '../tandryApi';
import { useAuth } from '../useAuth';
import { AuthCard, AuthPasswordRow } from './AuthFieldRow';
import { AuthHero } from './AuthHero';
import { AuthPage } from './AuthPage';
import { AuthButton, AuthLink } from './authButtons';
import { AuthError, AuthNote } from './authNotices';
import { PasswordRuleList } from './PasswordRuleList';

/**
 * Why the user sets a password: the account has none ("session"), the user has forgotten it ("recovery"), or the user
 * has verified a phone number ("phone").
 */
export type PasswordMode = 'session' | 'recovery' | 'phone';

interface NewPasswordFormProps {
  mode: PasswordMode;
  purpose: VerificationPurpose;
}

export function NewPasswordForm({ mode, purpose }: NewPasswordFormProps) {
  const { session, completePasswordSetup, updatePassword, signOut } = useAuth();
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const confirmationField = useRef<TextInput>(null);
  const [message, setMessage] = useState<string | null>(null);
  // Marks only the confirmation field; other input errors appear in the message alone.
  const [isMismatched, setMismatched] = useState(false);
  // Turns true when a phone save fails and the flow must start again. The save button then gives
  // way to "Gửi lại mã", which leaves the form instead of saving.
  const [needsNewCode, setNeedsNewCode] = useState(false);
  const { busy, run } = useSingleAction<'save' | 'leave'>();
  // Only the exact value `true` counts, not a missing key or another truthy value. A true result
  // also proves that `session` exists, which `leaveForm` needs for the access token.
  const isUnfinishedSignup =
    mode === 'session' && session?.user.user_metadata[passwordSetupMetadataKey] === true;

  // Each function takes the password as its only argument, so `save` need not know the mode.
  // `complete` is taken off its object here, so it must work without `this`.
  const savePassword = {
    session: completePasswordSetup,
    recovery: updatePassword,
    phone: phoneFlow(purpose).complete,
  }[mode];

  const save = () => {
    const inputError = newPasswordIssue(password, confirmation);
    // The mismatch is recognised by its text, so `newPasswordIssue` must return this same
    // constant. For example, "Pho-Bo-2026!" and "Pho-bo-2026!" differ in one letter and mark the
    // second field.
    setMismatched(inputError === passwordMismatchMessage);
    // Valid input gives null, which also clears the message of the last attempt.
    setMessage(inputError);
    if (inputError) return;
    run('save', async () => {
      try {
        await savePassword(password);
      } catch (error) {
        setMessage(getSaveErrorMessage(mode, purpose, error));
        // The other modes have no code to request again, so they keep the save button after a
        // failure.
        setNeedsNewCode(mode === 'phone' && phoneFlowRestartsFromPhone(error));
      }
    });
  };

  const leaveForm = () =>
    run('leave', async () => {
      try {
        if (mode === 'phone') {
          // The parent watches this flow, so resetting it is enough to leave the form; there is no
          // sign-out on this path.
          phoneFlow(purpose).reset();
        } else if (isUnfinishedSignup) {
          // `tandryApi` can be null, and `cancel` is then null as well. `signOut` is passed along
          // because cancelling must also end the session.
          const cancel = tandryApi?.emailSignupCancel ?? null;
          await cancelPendingEmailSignup({ accessToken: session.access_token, cancel, signOut });
        } else {
          await signOut();
        }
      } catch (error) {
        setMessage(authErrorMessage(error));
      }
    });

  // Both rows spread these props, so they lock together during a save and also while the user is
  // leaving.
  const passwordRowProps = {
    editable: busy === null,
    autoComplete: 'new-password',
    textContentType: 'newPassword',
  } as const;
  return (
    <AuthPage
      footer={
        <>
          {needsNewCode ? (
            <AuthButton label="Gửi lại mã" disabled={busy !== null} onPress={leaveForm} />
          ) : (
            <AuthButton
              label={purpose === 'reset' ? 'Đặt lại mật khẩu' : 'Hoàn tất'}
              busy={busy === 'save'}
              disabled={busy !== null}
              onPress={save}
            />
          )}
          <AuthLink
            label={getLeaveButtonLabel(mode, purpose, isUnfinishedSignup)}
            disabled={busy !== null}
            onPress={leaveForm}
          />
        </>
      }
    >
      <AuthHero
        title={['Mật khẩu mới']}
        subtitle={
          purpose === 'reset' ? 'Đặt mật khẩu mới cho tài khoản của bạn.' : 'Đặt một mật khẩu bạn dễ nhớ.'
        }
      />
      <AuthCard>
        <AuthPasswordRow
          {...passwordRowProps}
          label="Mật khẩu mới"
          value={password}
          onChangeText={(text) => {
            setPassword(text);
            // The mark concerns the pair of entries, so a change in either field removes it.
            setMismatched(false);
          }}
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => confirmationField.current?.focus()}
        />
        <ReceiptDivider />
        <AuthPasswordRow
          {...passwordRowProps}
          ref={confirmationField}
          label="Nhập lại mật khẩu"
          value={confirmation}
          invalid={isMismatched}
          onChangeText={(text) => {
            setConfirmation(text);
            setMismatched(false);
          }}
          onSubmitEditing={save}
        />
      </AuthCard>
      <AuthError onDismiss={() => setMessage(null)}>{message}</AuthError>
      {busy === 'save' ? <AuthNote>{getSavingText(mode, purpose)}</AuthNote> : null}
      <PasswordRuleList password={password} />
    </AuthPage>
  );
}

function getSaveErrorMessage(mode: PasswordMode, purpose: VerificationPurpose, error: unknown) {
  // Only phone saves have their own error texts. In a reset, for example, a 404 becomes "Không tìm
  // thấy tài khoản dùng số này."
  if (mode !== 'phone') return authErrorMessage(error);
  return purpose === 'reset' ? phoneResetErrorMessage(error) : phoneSignupCompleteErrorMessage(error);
}

function getSavingText(mode: PasswordMode, purpose: VerificationPurpose) {
  // Checked first, because a reset by phone must not say that an account is being created.
  if (purpose === 'reset') return 'Đang đặt lại mật khẩu…';
  return mode === 'phone' ? 'Đang tạo tài khoản…' : 'Đang lưu mật khẩu…';
}

function getLeaveButtonLabel(mode: PasswordMode, purpose: VerificationPurpose, isUnfinishedSignup: boolean) {
  // Matches `leaveForm`: a session without the sign-up mark is only signed out, so the label must
  // not promise a cancellation.
  if (mode === 'session' && !isUnfinishedSignup) return 'Đăng xuất';
  return purpose === 'reset' ? 'Quay lại' : 'Hủy đăng ký';
}
