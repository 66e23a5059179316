import { type ReactNode, useEffect, useState } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import '@/src/backup/envelope/nativeBackupKey';
import { goBack } from '@/src/backup/device/restoreJournal';
import { removeOldCopies } from '@/src/backup/sharedFiles';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { loadAppFonts } from '@/src/design/fonts';
import { deleteUnencryptedPhotos } from '@/src/photos/deleteUnencryptedPhotos';
import { holdSplash } from '@/src/platform/device';
import '@/src/platform/doubleTapGuard';
import { setForegroundPresentation } from '@/src/platform/notifications';
import { AuthProvider } from '@/src/session/AuthProvider';
import { AnnouncementsProvider } from './announcements/AnnouncementsProvider';
import { keepHomeSummary } from './home/homeSummaryStore';
import { askAhead } from './prefetchStartupData';
import { SessionReadyTree } from './SessionReadyTree';
import { StorageGate } from './StorageGate';

holdSplash();
/** Under way before anything is drawn. A face that cannot be loaded doesn't keep anybody out. */
const fonts = loadAppFonts().catch(() => {});
void askAhead();
keepHomeSummary();
// What can't be deleted now is tried again at the next start.
removeOldCopies().catch(() => {});
deleteUnencryptedPhotos().catch(() => {});
goBack().catch(() => {});
setForegroundPresentation({ banner: true, list: true, sound: false, badge: false });

/** The outermost part of the app: every screen is drawn inside of it. */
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
  const [settled, setSettled] = useState(false);
  useEffect(() => {
    fonts.then(() => setSettled(true));
  }, []);
  return settled ? children : null;
}
