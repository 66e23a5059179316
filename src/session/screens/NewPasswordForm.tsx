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
 * Whose password it is: of a signed-in person who has none yet, of one who forgot it, or of the account behind a
 * number that was just proven.
 */
export type PasswordOwner = 'session' | 'recovery' | 'phone';

interface NewPasswordFormProps {
  owner: PasswordOwner;
  purpose: VerificationPurpose;
}

export function NewPasswordForm({ owner, purpose }: NewPasswordFormProps) {
  const { session, completePasswordSetup, updatePassword, signOut } = useAuth();
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const confirmationField = useRef<TextInput>(null);
  const [message, setMessage] = useState<string | null>(null);
  const [mismatched, setMismatched] = useState(false);
  const [needsNewCode, setNeedsNewCode] = useState(false);
  const { busy, run } = useSingleAction<'save' | 'leave'>();
  const unfinishedSignup =
    owner === 'session' && session?.user.user_metadata[passwordSetupMetadataKey] === true;

  const keep = {
    session: completePasswordSetup,
    recovery: updatePassword,
    phone: phoneFlow(purpose).complete,
  }[owner];

  const save = () => {
    const issue = newPasswordIssue(password, confirmation);
    setMismatched(issue === passwordMismatchMessage);
    setMessage(issue);
    if (issue) return;
    run('save', async () => {
      try {
        await keep(password);
      } catch (error) {
        setMessage(saveErrorMessage(owner, purpose, error));
        setNeedsNewCode(owner === 'phone' && phoneFlowRestartsFromPhone(error));
      }
    });
  };

  const leave = () =>
    run('leave', async () => {
      try {
        if (owner === 'phone') {
          phoneFlow(purpose).reset();
        } else if (unfinishedSignup) {
          const cancel = tandryApi?.emailSignupCancel ?? null;
          await cancelPendingEmailSignup({ accessToken: session.access_token, cancel, signOut });
        } else {
          await signOut();
        }
      } catch (error) {
        setMessage(authErrorMessage(error));
      }
    });

  const row = {
    editable: busy === null,
    autoComplete: 'new-password',
    textContentType: 'newPassword',
  } as const;
  return (
    <AuthPage
      footer={
        <>
          {needsNewCode ? (
            <AuthButton label="Gửi lại mã" disabled={busy !== null} onPress={leave} />
          ) : (
            <AuthButton
              label={purpose === 'reset' ? 'Đặt lại mật khẩu' : 'Hoàn tất'}
              busy={busy === 'save'}
              disabled={busy !== null}
              onPress={save}
            />
          )}
          <AuthLink
            label={leaveLabel(owner, purpose, unfinishedSignup)}
            disabled={busy !== null}
            onPress={leave}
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
          {...row}
          label="Mật khẩu mới"
          value={password}
          onChangeText={(text) => {
            setPassword(text);
            setMismatched(false);
          }}
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => confirmationField.current?.focus()}
        />
        <ReceiptDivider />
        <AuthPasswordRow
          {...row}
          ref={confirmationField}
          label="Nhập lại mật khẩu"
          value={confirmation}
          invalid={mismatched}
          onChangeText={(text) => {
            setConfirmation(text);
            setMismatched(false);
          }}
          onSubmitEditing={save}
        />
      </AuthCard>
      <AuthError onDismiss={() => setMessage(null)}>{message}</AuthError>
      {busy === 'save' ? <AuthNote>{savingWords(owner, purpose)}</AuthNote> : null}
      <PasswordRuleList password={password} />
    </AuthPage>
  );
}

function saveErrorMessage(owner: PasswordOwner, purpose: VerificationPurpose, error: unknown) {
  if (owner !== 'phone') return authErrorMessage(error);
  return purpose === 'reset' ? phoneResetErrorMessage(error) : phoneSignupCompleteErrorMessage(error);
}

function savingWords(owner: PasswordOwner, purpose: VerificationPurpose) {
  if (purpose === 'reset') return 'Đang đặt lại mật khẩu…';
  return owner === 'phone' ? 'Đang tạo tài khoản…' : 'Đang lưu mật khẩu…';
}

function leaveLabel(owner: PasswordOwner, purpose: VerificationPurpose, unfinishedSignup: boolean) {
  if (owner === 'session' && !unfinishedSignup) return 'Đăng xuất';
  return purpose === 'reset' ? 'Quay lại' : 'Hủy đăng ký';
}
