import { Redirect, useLocalSearchParams, useRouter } from 'expo-router';
import { useEffect } from 'react';
import { routes } from '@/src/design/routes';
import { createPasswordMode } from '../passwordSetup';
import { phoneFlow, usePhoneFlow, type VerificationPurpose } from '../phoneFlows';
import { useAuth } from '../useAuth';
import { AuthHero } from './AuthHero';
import { AuthPage } from './AuthPage';
import { AuthButton } from './authButtons';
import { NewPasswordForm, type PasswordOwner } from './NewPasswordForm';

export function CreatePasswordRoute() {
  const { purpose } = useLocalSearchParams<{ purpose?: string }>();
  return <CreatePasswordScreen purpose={purpose === 'reset' ? 'reset' : 'signup'} />;
}

/** The last step of signing up and of a forgotten password. */
export function CreatePasswordScreen({ purpose = 'signup' }: { purpose?: VerificationPurpose }) {
  const { session } = useAuth();
  const { step } = usePhoneFlow(purpose);
  const owner = usePasswordOwner(purpose);

  useEffect(() => {
    const flow = phoneFlow(purpose);
    return () => {
      if (flow.snapshot().step === 'completed') flow.reset();
    };
  }, [purpose]);

  if (owner === 'none') return session ? <Redirect href={routes.home} /> : <StartAgain purpose={purpose} />;
  if (purpose === 'reset' && step === 'completed') return <ResetDone />;
  return <NewPasswordForm owner={owner} purpose={purpose} />;
}

function usePasswordOwner(purpose: VerificationPurpose): PasswordOwner | 'none' {
  const { session, passwordResetRequired, passwordSetupRequired } = useAuth();
  const { step } = usePhoneFlow(purpose);
  if (purpose === 'reset' && passwordResetRequired) return 'recovery';
  return createPasswordMode({
    sessionRequiresSetup: purpose === 'signup' && passwordSetupRequired,
    hasSession: session !== null,
    phoneVerified: step === 'verified' || step === 'completed',
  });
}

/** Back to the number: the one typed there before is still there. */
function StartAgain({ purpose }: { purpose: VerificationPurpose }) {
  const router = useRouter();
  useEffect(() => {
    router.dismissTo(purpose === 'reset' ? routes.forgotPassword : routes.register);
  }, [purpose, router]);
  return null;
}

function ResetDone() {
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
