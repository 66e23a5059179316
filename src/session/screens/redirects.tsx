import { Redirect, useLocalSearchParams } from 'expo-router';
import { LoadingScreen } from '@/src/design/LoadingScreen';
import { routes } from '@/src/design/routes';
import { useTranslation } from '@/src/i18n/translator';
import { useAuth } from '../useAuth';

/** Screens that immediately open another screen. */

export function VerifyEmailScreen() {
  const { email } = useLocalSearchParams<{ email?: string }>();
  return <Redirect href={email ? routes.verifyCode('email', email) : routes.register} />;
}

/** Sign-in links open this screen. It waits until the user is signed in. */
export function AuthCallbackScreen() {
  const { t } = useTranslation('auth');
  const { loading, recovery, session } = useAuth();
  if (loading) return <LoadingScreen label={t('Đang xử lý đăng nhập')} />;
  if (recovery) return <Redirect href={routes.resetPassword} />;
  return <Redirect href={session ? routes.home : routes.login} />;
}
