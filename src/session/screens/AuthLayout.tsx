import { Redirect, Stack } from 'expo-router';
import { useEffect } from 'react';
import { routes } from '@/src/design/routes';
import { prefetchSignupMethods } from '../signupMethods';
import { useAuth } from '../useAuth';

/** Contains all sign-in screens. Users who are already signed in see the home page instead. */
export function AuthLayout() {
  const { loading, session, recovery, passwordSetupRequired } = useAuth();
  useEffect(prefetchSignupMethods, []);
  if (!loading && session && !recovery && !passwordSetupRequired) return <Redirect href={routes.home} />;
  return <Stack screenOptions={{ headerShown: false }} />;
}
