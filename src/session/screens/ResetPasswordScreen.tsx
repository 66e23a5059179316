/*
 * Takes a new password twice and saves it for a user who is in password recovery. The auth context
 * controls access: without `recovery`, the screen redirects and draws no form. Nothing navigates
 * after a save, so the user leaves through that same redirect once `recovery` is no longer set.
 */
import { Redirect } from 'expo-router';
import { useState } from 'react';
import { routes } from '@/src/design/routes';
import { useSingleAction } from '@/src/design/useSingleAction';
import { authErrorMessage } from '../authMessages';
import { newPasswordIssue } from '../passwordRules';
import { useAuth } from '../useAuth';
import { AuthField, AuthMessage, AuthScreen } from './AuthScreen';
import { AuthButton } from './authButtons';

/** Lets users who have forgotten their password choose a new one. */
export function ResetPasswordScreen() {
  const { session, recovery, updatePassword } = useAuth();
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const [message, setMessage] = useState<string | null>(null);
  const { busy, run } = useSingleAction<'save'>();

  const save = () => {
    const inputError = newPasswordIssue(password, confirmation);
    // Null for valid input, so this also removes the last error.
    setMessage(inputError);
    if (inputError) return;
    run('save', async () => {
      try {
        await updatePassword(password);
      } catch (error) {
        // The fields keep their text, so the user can try again.
        setMessage(authErrorMessage(error));
      }
    });
  };

  // Stays below the hooks, because returning before them would change their order between renders.
  if (!recovery) return <Redirect href={session ? routes.home : routes.login} />;
  // Both fields are locked while the save runs.
  const fieldProps = { secureTextEntry: true, autoCapitalize: 'none', editable: busy === null } as const;
  return (
    <AuthScreen
      title="Đặt mật khẩu mới"
      subtitle="Dùng ít nhất 12 ký tự, gồm chữ hoa, chữ thường, chữ số và ký tự đặc biệt."
    >
      <AuthField
        {...fieldProps}
        placeholder="Mật khẩu mới"
        autoComplete="new-password"
        value={password}
        onChangeText={setPassword}
      />
      <AuthField
        {...fieldProps}
        placeholder="Nhập lại mật khẩu"
        value={confirmation}
        onChangeText={setConfirmation}
        onSubmitEditing={save}
      />
      {message ? <AuthMessage>{message}</AuthMessage> : null}
      <AuthButton label="Cập nhật mật khẩu" busy={busy === 'save'} onPress={save} />
    </AuthScreen>
  );
}
