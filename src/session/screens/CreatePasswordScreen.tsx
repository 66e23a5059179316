/*
 * Decides whether the password step shows a redirect, the form or a success page.
 * `usePasswordMode` combines the auth context with the progress of the phone flow, and the screen
 * acts on its result. The flow lives outside the component, so the screen resets a completed one
 * when it goes away.
 */
import { Redirect, useLocalSearchParams, useRouter } from 'expo-router';
import { useEffect } from 'react';
import { routes } from '@/src/design/routes';
import { createPasswordMode } from '../passwordSetup';
import { phoneFlow, usePhoneFlow, type VerificationPurpose } from '../phoneFlows';
import { useAuth } from '../useAuth';
import { AuthHero } from './AuthHero';
import { AuthPage } from './AuthPage';
import { AuthButton } from './authButtons';
import { NewPasswordForm, type PasswordMode } from './NewPasswordForm';

export function CreatePasswordRoute() {
  const { purpose } = useLocalSearchParams<{ purpose?: string }>();
  // A missing or unknown `purpose` counts as a sign-up.
  return <CreatePasswordScreen purpose={purpose === 'reset' ? 'reset' : 'signup'} />;
}

/** The last step of a sign-up or a password reset: the user chooses a password. */
export function CreatePasswordScreen({ purpose = 'signup' }: { purpose?: VerificationPurpose }) {
  const { session } = useAuth();
  const { step } = usePhoneFlow(purpose);
  const passwordMode = usePasswordMode(purpose);

  useEffect(() => {
    const phoneVerification = phoneFlow(purpose);
    return () => {
      // The step is read during cleanup, not when the effect starts, so a flow that finished in
      // the meantime is reset. A flow that is only verified keeps its step.
      if (phoneVerification.snapshot().step === 'completed') phoneVerification.reset();
    };
  }, [purpose]);

  if (passwordMode === 'none')
    return session ? <Redirect href={routes.home} /> : <RedirectToCodeRequest purpose={purpose} />;
  if (purpose === 'reset' && step === 'completed') return <PasswordResetSuccessPage />;
  return <NewPasswordForm mode={passwordMode} purpose={purpose} />;
}

function usePasswordMode(purpose: VerificationPurpose): PasswordMode | 'none' {
  const { session, passwordResetRequired, passwordSetupRequired } = useAuth();
  const { step } = usePhoneFlow(purpose);
  // Recovery comes before the phone check, but only for a reset, so a pending recovery does not
  // affect a sign-up.
  if (purpose === 'reset' && passwordResetRequired) return 'recovery';
  // "completed" counts as verified too, so finishing the flow does not change this input while the
  // success page is on screen.
  return createPasswordMode({
    sessionRequiresSetup: purpose === 'signup' && passwordSetupRequired,
    hasSession: session !== null,
    phoneVerified: step === 'verified' || step === 'completed',
  });
}

/** Returns to the screen where the user requests a code. */
function RedirectToCodeRequest({ purpose }: { purpose: VerificationPurpose }) {
  const router = useRouter();
  // Navigation is a side effect, so it waits until the render is done.
  useEffect(() => {
    router.dismissTo(purpose === 'reset' ? routes.forgotPassword : routes.register);
  }, [purpose, router]);
  return null;
}

function PasswordResetSuccessPage() {
  const router = useRouter();
  return (
    <AuthPage>
      <AuthHero
        title={['Mật khẩu mới']}
        subtitle="Đã đặt lại mật khẩu. Hãy đăng nhập bằng số điện thoại và mật khẩu mới."
      />
      <AuthButton label="Đăng nhập" onPress={() => router.dismissTo(routes.login)} />
    </AuthPage>
  );
}
