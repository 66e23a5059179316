import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import '@/src/backup/envelope/nativeBackupKey';
import { rollBackRestore } from '@/src/backup/device/restoreJournal';
import { deleteOldTemporaryFiles } from '@/src/backup/sharedFiles';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { loadAppFonts } from '@/src/design/fonts';
import { deleteUnencryptedPhotos } from '@/src/photos/deleteUnencryptedPhotos';
import { keepSplashVisible } from '@/src/platform/device';
import '@/src/platform/doubleTapGuard';
import { setForegroundPresentation } from '@/src/platform/notifications';
import { AuthProvider } from '@/src/session/AuthProvider';
import { AnnouncementsProvider } from './announcements/AnnouncementsProvider';
import { startHomeSummaryUpdates } from './home/homeSummaryStore';
import { prefetchStartupData } from './prefetchStartupData';
import { SessionReadyTree } from './SessionReadyTree';
import { StorageGate } from './StorageGate';

keepSplashVisible();
/** Resolves when the fonts are loaded or can't be loaded. */
const fontsPromise = loadAppFonts().catch(() => {});
void prefetchStartupData();
startHomeSummaryUpdates();
// Errors are ignored, because the app tries this again at its next start.
deleteOldTemporaryFiles().catch(() => {});
deleteUnencryptedPhotos().catch(() => {});
rollBackRestore().catch(() => {});
setForegroundPresentation({ showBanner: true, showInList: true, playSound: false, updateBadge: false });

/** The outermost component, which contains the whole app. */
export function RootLayout() {
  return (
    <FontGate>
      <SafeAreaProvider>
        <AppAppearanceProvider>
          <StorageGate>
            <AuthProvider>
              <AnnouncementsProvider>
                <SessionReadyTree />
              </AnnouncementsProvider>
            </AuthProvider>
          </StorageGate>
        </AppAppearanceProvider>
      </SafeAreaProvider>
    </FontGate>
  );
}

function FontGate({ children }: { children: ReactNode }) {
  const [isReady, setIsReady] = useState(false);
  useEffect(() => {
    fontsPromise.then(() => setIsReady(true));
  }, []);
  return isReady ? children : null;
}
