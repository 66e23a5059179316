import { Redirect, Stack } from 'expo-router';
import { useEffect } from 'react';
import { routes } from '@/src/design/routes';
import { prefetchSignupMethods } from '../signupMethods';
import { useAuth } from '../useAuth';

/** Around the sign-in screens: whoever is signed in and done with their password goes home from any of them. */
export function AuthLayout() {
  const { loading, session, recovery, passwordSetupRequired } = useAuth();
  useEffect(prefetchSignupMethods, []);
  if (!loading && session && !recovery && !passwordSetupRequired) return <Redirect href={routes.home} />;
  return <Stack screenOptions={{ headerShown: false }} />;
}
