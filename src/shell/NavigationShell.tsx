import { usePathname, useRouter } from 'expo-router';
import { Platform, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import { dockVisibleOn } from '@/src/design/dockSpacing';
import { figmaShadow } from '@/src/design/figmaShadow';
import { useKeyboardHeight } from '@/src/design/keyboard';
import { mobileLayout } from '@/src/design/legacyTokens';
import type { MobileColors } from '@/src/design/palettes';
import { figmaRadii } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { defaultGuestName } from '@/src/ledger/guestFinance';
import { useAuth } from '@/src/session/useAuth';
import { useProfile } from '@/src/sync/ProfileProvider';
import { CaptureButton, captureReach, DockTab } from './DockButtons';
import { useTabPrefetch } from './useTabPrefetch';

const { dockInset, dockHeight, dockBottom } = mobileLayout;

/** The floating dock: the way between the main pages, with the camera in the middle. */
export function NavigationShell() {
  const path = usePathname().replace(/\/$/, '') || '/';
  const { session, localMode } = useAuth();
  const keyboardShown = useKeyboardHeight() > 0;
  const owner = session?.user.id ?? (localMode ? 'device' : null);
  useTabPrefetch(owner, path);
  return owner && !keyboardShown && dockVisibleOn(path) ? <Dock path={path} /> : null;
}

function Dock({ path }: { path: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('dock');
  const { bottom } = useSafeAreaInsets();
  const { profile } = useProfile();
  const router = useRouter();

  const given = profile?.displayName.trim().split(/\s+/).at(-1) || 'TanDry';
  const name = given === defaultGuestName ? t('you') : given;
  const onBudgets = path === '/budgets';
  const tab = (page: '/' | '/transactions' | '/planning' | '/profile', label: string) => ({
    label,
    selected: path === page || (onBudgets && page === '/planning'),
    onPress: () => {
      if (path === page) return;
      if (!router.canDismiss()) return router.navigate(page);
      // Down to the first set of tab pages: a list that was opened from elsewhere lies in a second one above it.
      router.dismissAll();
      // Both in one step, a browser would put the page in place of the one where the person began, and lose that.
      if (Platform.OS === 'web') setTimeout(() => router.navigate(page));
      else router.navigate(page);
    },
  });
  const below = Math.max(dockBottom, bottom);
  return (
    <View style={[styles.place, { paddingBottom: below }]}>
      <View style={[styles.fade, { bottom: below + dockHeight / 2 }]} />
      <View style={[styles.ground, { height: below + dockHeight / 2 }]} />
      <View accessibilityRole="tablist" style={styles.dock}>
        <View style={styles.paper} />
        <DockTab {...tab('/', t('home'))} icon="home-outline" />
        <DockTab {...tab('/transactions', t('spending'))} icon="wallet-outline" />
        <CaptureButton label={t('capture')} onPress={() => router.navigate('/capture')} />
        <DockTab {...tab('/planning', t('plans'))} icon="bullseye-arrow" />
        <DockTab {...tab('/profile', name)} initial={[...name][0]?.toUpperCase()} />
      </View>
    </View>
  );
}

const fadeTo = (color: string) =>
  ({
    [Platform.OS === 'web' ? 'backgroundImage' : 'experimental_backgroundImage']:
      `linear-gradient(to top, ${color}, ${color}00)`,
  }) as ViewStyle;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    place: {
      position: 'absolute',
      left: 0,
      right: 0,
      bottom: 0,
      alignItems: 'center',
      paddingHorizontal: dockInset,
      pointerEvents: 'box-none',
    },
    // In a wide window a page is wider than the dock, and would end beside it as if it were cut.
    fade: {
      position: 'absolute',
      left: 0,
      right: 0,
      height: dockHeight / 2,
      ...fadeTo(colors.canvas),
      pointerEvents: 'none',
    },
    // What scrolls behind the dock doesn't come out again below it.
    ground: {
      position: 'absolute',
      left: 0,
      right: 0,
      bottom: 0,
      backgroundColor: colors.canvas,
      pointerEvents: 'none',
    },
    // As high as the button that rises above the paper: a phone feels no touch outside of the parent.
    dock: {
      flexDirection: 'row',
      alignItems: 'flex-end',
      width: '100%',
      maxWidth: 600,
      height: dockHeight + captureReach,
      paddingHorizontal: 8,
      pointerEvents: 'box-none',
    },
    paper: {
      position: 'absolute',
      left: 0,
      right: 0,
      bottom: 0,
      height: dockHeight,
      borderRadius: figmaRadii.dock,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
      ...figmaShadow('dock'),
    },
  });
