import { Redirect, Stack } from 'expo-router';
import { useEffect } from 'react';
import { routes } from '@/src/design/routes';
import { prefetchSignupMethods } from '../signupMethods';
import { useAuth } from '../useAuth';

/** Layout of the sign-in screens. Redirects signed-in users to the home screen, unless they must choose a password. */
export function AuthLayout() {
  const { loading, session, recovery, passwordSetupRequired } = useAuth();
  useEffect(prefetchSignupMethods, []);
  if (!loading && session && !recovery && !passwordSetupRequired) return <Redirect href={routes.home} />;
  return <Stack screenOptions={{ headerShown: false }} />;
}
