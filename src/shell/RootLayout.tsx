import { Stack } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { AppAppearanceProvider, useAppTheme } from '@/src/design/appearance';
import { loadAppFonts } from '@/src/design/fonts';
import { holdSplash } from '@/src/platform/device';
import { AuthProvider } from '@/src/session/AuthProvider';
import { useAuth } from '@/src/session/useAuth';
import { GuestFinanceProvider } from '@/src/sync/GuestFinanceProvider';

holdSplash();

export function RootLayout() {
  return (
    <FontGate>
      <SafeAreaProvider>
        <AppAppearanceProvider>
          <AuthProvider>
            <SessionReadyTree />
          </AuthProvider>
        </AppAppearanceProvider>
      </SafeAreaProvider>
    </FontGate>
  );
}

/** Text waits for its faces, but a face that cannot be loaded doesn't keep anybody out. */
function FontGate({ children }: { children: ReactNode }) {
  const [settled, setSettled] = useState(false);
  useEffect(() => {
    loadAppFonts()
      .catch(() => {})
      .then(() => setSettled(true));
  }, []);
  return settled ? children : null;
}

function SessionReadyTree() {
  const { colors, theme } = useAppTheme();
  const { loading, session, localMode } = useAuth();
  if (loading) return null;
  const owner = session?.user.id ?? (localMode ? 'device-guest' : 'anonymous');
  return (
    <GuestFinanceProvider key={owner}>
      <StatusBar style={theme === 'light' ? 'dark' : 'light'} />
      <Stack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: colors.canvas } }} />
    </GuestFinanceProvider>
  );
}
