/*
 * Decides whether the navigation bar is shown, and draws it over the bottom of the page.
 * `NavigationShell` works out the path and the owner, and passes the path to `Dock` if there is an
 * owner, the keyboard is closed and the page allows the bar. `Dock` derives the highlighted tab
 * from that path, so it keeps no selection of its own.
 */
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
import { CameraButton, cameraButtonOverhang, DockTab } from './DockButtons';
import { useTabPrefetch } from './useTabPrefetch';

const { dockInset, dockHeight, dockBottom } = mobileLayout;

/** The navigation bar at the bottom, with buttons for the main pages and the camera. */
export function NavigationShell() {
  // `/transactions/` becomes `/transactions`. The home path `/` would become empty, so it is
  // restored.
  const path = usePathname().replace(/\/$/, '') || '/';
  const { session, localMode } = useAuth();
  const isKeyboardVisible = useKeyboardHeight() > 0;
  const owner = session?.user.id ?? (localMode ? 'device' : null);
  // Runs before the bar's visibility is decided, so the hook also learns of pages without the bar
  // and of a missing owner.
  useTabPrefetch(owner, path);
  return owner && !isKeyboardVisible && dockVisibleOn(path) ? <Dock path={path} /> : null;
}

function Dock({ path }: { path: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('dock');
  const { bottom } = useSafeAreaInsets();
  const { profile } = useProfile();
  const router = useRouter();

  // Takes the last word: ` Anna  Maria ` gives `Maria`. A blank name or a missing profile gives
  // `TanDry`.
  const givenName = profile?.displayName.trim().split(/\s+/).at(-1) || 'TanDry';
  const name = givenName === defaultGuestName ? t('you') : givenName;
  const isBudgetsPage = path === '/budgets';
  // Highlighting and pressing differ on `/budgets`: the plans tab is selected there, but a press
  // still opens `/planning`, because only an exact match of the path is ignored.
  const createTabProps = (page: '/' | '/transactions' | '/planning' | '/profile', label: string) => ({
    label,
    selected: path === page || (isBudgetsPage && page === '/planning'),
    onPress: () => {
      if (path === page) return;
      if (!router.canDismiss()) return router.navigate(page);
      // Closes all screens that cover the main pages.
      router.dismissAll();
      // In a browser, navigating immediately would remove the first page from the history.
      if (Platform.OS === 'web') setTimeout(() => router.navigate(page));
      else router.navigate(page);
    },
  });
  // The larger value is used, not the sum. With a safe area of 34 and a `dockBottom` of 10, the
  // padding would be 34.
  const bottomPadding = Math.max(dockBottom, bottom);
  // The solid area reaches from the screen's edge to the middle of the bar, and the fade continues
  // from there to the bar's top edge. Both come before the bar, so they are drawn beneath it.
  // Spreading the name into an array keeps a first character made of two UTF-16 units whole.
  return (
    <View style={[styles.container, { paddingBottom: bottomPadding }]}>
      <View style={[styles.fade, { bottom: bottomPadding + dockHeight / 2 }]} />
      <View style={[styles.solidBackground, { height: bottomPadding + dockHeight / 2 }]} />
      <View accessibilityRole="tablist" style={styles.dock}>
        <View style={styles.dockBackground} />
        <DockTab {...createTabProps('/', t('home'))} icon="home-outline" />
        <DockTab {...createTabProps('/transactions', t('spending'))} icon="wallet-outline" />
        <CameraButton label={t('capture')} onPress={() => router.navigate('/capture')} />
        <DockTab {...createTabProps('/planning', t('plans'))} icon="bullseye-arrow" />
        <DockTab {...createTabProps('/profile', name)} firstLetter={[...name][0]?.toUpperCase()} />
      </View>
    </View>
  );
}

/**
 * `color` must be a six-digit hex color, because two digits for the opacity are appended:
 * `#ffffff` becomes `#ffffff00`, which is fully transparent.
 */
const createFadingGradient = (color: string) =>
  ({
    [Platform.OS === 'web' ? 'backgroundImage' : 'experimental_backgroundImage']:
      `linear-gradient(to top, ${color}, ${color}00)`,
  }) as ViewStyle;

/**
 * The container lies over the page. With `box-none`, touches beside the buttons reach the page
 * below, while the buttons still receive theirs. The dock is taller than its background by the
 * camera button's overhang, so that strip is transparent.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    container: {
      position: 'absolute',
      left: 0,
      right: 0,
      bottom: 0,
      alignItems: 'center',
      paddingHorizontal: dockInset,
      pointerEvents: 'box-none',
    },
    // In a wide window, this gradient hides the page's content beside the navigation bar.
    fade: {
      position: 'absolute',
      left: 0,
      right: 0,
      height: dockHeight / 2,
      ...createFadingGradient(colors.canvas),
      pointerEvents: 'none',
    },
    // Hides the page's content behind the navigation bar.
    solidBackground: {
      position: 'absolute',
      left: 0,
      right: 0,
      bottom: 0,
      backgroundColor: colors.canvas,
      pointerEvents: 'none',
    },
    // The camera button must be completely inside this view, because phones ignore touches outside.
    dock: {
      flexDirection: 'row',
      alignItems: 'flex-end',
      width: '100%',
      maxWidth: 600,
      height: dockHeight + cameraButtonOverhang,
      paddingHorizontal: 8,
      pointerEvents: 'box-none',
    },
    dockBackground: {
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
