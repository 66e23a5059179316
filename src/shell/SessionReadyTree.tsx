import { useNavigationContainerRef, useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { type ReactNode, useEffect } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { LoadingScreen } from '@/src/design/LoadingScreen';
import { useTranslation } from '@/src/i18n/translator';
import { useSilenceAfterLeaving } from '@/src/reminders/useCancelRemindersOnOwnerChange';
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

/** What follows from who is there: wait, set a password, or the app behind its gates. */
export function SessionReadyTree() {
  const { t } = useTranslation('common');
  const { loading, passwordSetupRequired, passwordResetRequired } = useAuth();
  useSilenceAfterLeaving();
  useAddressOfHome();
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
            <ReadySessionProviders>
              <AppUpdateProvider>
                <AppStatusBar />
                <Screens />
                <NavigationShell />
                <AppUpdateGate />
              </AppUpdateProvider>
            </ReadySessionProviders>
          </OwnerCacheBoundary>
        </DeviceLockProvider>
      </MobileAccessBoundary>
    </MaintenanceGate>
  );
}

/**
 * When something takes the place of all screens, a browser would show the address of just any. Home is what comes next,
 * by a reload too.
 */
function useAddressOfHome() {
  const navigation = useNavigationContainerRef();
  const { setParams } = useRouter();
  useEffect(
    () =>
      navigation.addListener('state', () => {
        const root = navigation.getRootState()?.routes[0];
        if (root && !root.state && !root.params) setParams({ screen: '(tabs)' });
      }),
    [navigation, setParams],
  );
}

/** Everything that belongs to one owner. Another owner gets all of it anew. */
function ReadySessionProviders({ children }: { children: ReactNode }) {
  const { session, localMode } = useAuth();
  const user = session?.user.id;
  // Links that arrived while there was nothing to open them in.
  useEffect(() => bootstrapIntentGate.ready(), []);
  return (
    <AnalyticsConsentProvider key={user ?? 'guest'}>
      <ProviderTree key={user ?? (localMode ? 'device-guest' : 'anonymous')}>{children}</ProviderTree>
    </AnalyticsConsentProvider>
  );
}

function AppStatusBar() {
  const { theme } = useAppTheme();
  return <StatusBar style={theme === 'light' ? 'dark' : 'light'} />;
}

function Screens() {
  const { colors } = useAppTheme();
  return (
    <ScreenStack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: colors.canvas } }} />
  );
}
