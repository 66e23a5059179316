import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { deleteAccountUrl, privacyPolicyUrl } from '@/src/config/webSite';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { openWebPage } from '@/src/platform/webPages';
import { useAuth } from '@/src/session/useAuth';
import { InstalledVersion } from '@/src/shell/updates/InstalledVersion';
import { useProfileTexts } from './useProfileTexts';

/** Buttons to sign out and to delete the account, links to the privacy policy and to support, and the app's version. */
export function ProfileFooter({ busy, onSignOut }: { busy: boolean; onSignOut: () => void }) {
  const { styles } = useMobileStyles(makeStyles);
  const profileTexts = useProfileTexts();
  const router = useRouter();
  const { localMode } = useAuth();
  return (
    <View style={styles.footer}>
      <FigmaButton
        variant="text"
        size="medium"
        label={localMode ? profileTexts.leaveLocal : profileTexts.signOut}
        disabled={busy}
        onPress={onSignOut}
      />
      {localMode ? null : (
        <FigmaButton
          variant="text"
          size="medium"
          label={profileTexts.deleteAccount}
          disabled={busy}
          onPress={() => router.navigate(routes.deleteAccount)}
          style={!busy && styles.faded}
        />
      )}
      <View style={styles.links}>
        <PageLink label={profileTexts.privacy} url={privacyPolicyUrl} />
        <TandryText aria-hidden style={styles.dot}>
          ·
        </TandryText>
        <PageLink label={profileTexts.support} url={deleteAccountUrl} />
      </View>
      <InstalledVersion />
    </View>
  );
}

function PageLink({ label, url }: { label: string; url: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      accessibilityRole="link"
      onPress={() => void openWebPage(url).catch(() => {})}
      style={styles.link}
    >
      <TandryText style={styles.linkLabel}>{label}</TandryText>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    footer: { alignItems: 'center', gap: 4 },
    faded: { opacity: 0.8 },
    links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'center' },
    link: { justifyContent: 'center', paddingHorizontal: 8 },
    linkLabel: { ...figmaType.captionStrong, color: colors.link },
    dot: { ...figmaType.captionStrong, color: colors.muted },
  });
