import { useNavigationContainerRef, useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { type ReactNode, useEffect } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { LoadingScreen } from '@/src/design/LoadingScreen';
import { useTranslation } from '@/src/i18n/translator';
import { useCancelRemindersOnOwnerChange } from '@/src/reminders/useCancelRemindersOnOwnerChange';
import { CreatePasswordScreen } from '@/src/session/screens/CreatePasswordScreen';
import { useAuth } from '@/src/session/useAuth';
import { MaintenanceGate } from './announcements/MaintenanceGate';
import { AnalyticsConsentProvider } from './gates/AnalyticsConsentProvider';
import { bootstrapIntentGate } from './gates/bootstrapIntentGate';
import { DeviceLockProvider } from './gates/DeviceLockProvider';
import { MobileAccessBoundary } from './gates/MobileAccessBoundary';
import { OwnerCacheBoundary } from './gates/OwnerCacheBoundary';
import { NavigationShell } from './NavigationShell';
import { ProviderTree } from './ProviderTree';
import { ScreenStack } from './ScreenStack';
import { AppUpdateGate } from './updates/AppUpdateGate';
import { AppUpdateProvider } from './updates/AppUpdateProvider';

/** Shows a loading screen, the form for a new password, or the app. */
export function SessionReadyTree() {
  const { t } = useTranslation('common');
  const { loading, passwordSetupRequired, passwordResetRequired } = useAuth();
  useCancelRemindersOnOwnerChange();
  useHomeUrlWhileBlocked();
  if (loading) return <LoadingScreen label={t('Đang khôi phục phiên TanDry')} />;
  if (passwordSetupRequired || passwordResetRequired) {
    return (
      <MaintenanceGate>
        <AppStatusBar />
        <CreatePasswordScreen purpose={passwordSetupRequired ? 'signup' : 'reset'} />
      </MaintenanceGate>
    );
  }
  return (
    <MaintenanceGate>
      <MobileAccessBoundary>
        <DeviceLockProvider>
          <OwnerCacheBoundary>
            <SessionProviders>
              <AppUpdateProvider>
                <AppStatusBar />
                <AppScreens />
                <NavigationShell />
                <AppUpdateGate />
              </AppUpdateProvider>
            </SessionProviders>
          </OwnerCacheBoundary>
        </DeviceLockProvider>
      </MobileAccessBoundary>
    </MaintenanceGate>
  );
}

/** While a message covers the whole app, the browser shows the address of the home page. */
function useHomeUrlWhileBlocked() {
  const navigation = useNavigationContainerRef();
  const { setParams } = useRouter();
  useEffect(
    () =>
      navigation.addListener('state', () => {
        const rootRoute = navigation.getRootState()?.routes[0];
        if (rootRoute && !rootRoute.state && !rootRoute.params) setParams({ screen: '(tabs)' });
      }),
    [navigation, setParams],
  );
}

/** Loads the data of the current user, and provides it to all screens. */
function SessionProviders({ children }: { children: ReactNode }) {
  const { session, localMode } = useAuth();
  const userId = session?.user.id;
  // Opens a link that the app has received while it was starting.
  useEffect(() => bootstrapIntentGate.ready(), []);
  return (
    <AnalyticsConsentProvider key={userId ?? 'guest'}>
      <ProviderTree key={userId ?? (localMode ? 'device-guest' : 'anonymous')}>{children}</ProviderTree>
    </AnalyticsConsentProvider>
  );
}

function AppStatusBar() {
  const { theme } = useAppTheme();
  return <StatusBar style={theme === 'light' ? 'dark' : 'light'} />;
}

function AppScreens() {
  const { colors } = useAppTheme();
  return (
    <ScreenStack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: colors.canvas } }} />
  );
}
