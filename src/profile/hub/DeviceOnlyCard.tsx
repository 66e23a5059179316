/*
 * Shows a card that tells people without an account about their data on this device and leads them
 * to the login screen. The title, the first paragraph and the button label come from the profile
 * texts, while the second paragraph is a message shared with `useSignOut`.
 */
import { useRouter } from 'expo-router';
import { StyleSheet } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { PaperCard } from '@/src/design/managementComponents';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { useProfileTexts } from './useProfileTexts';
import { deviceDataStaysMessage } from './useSignOut';

/** Invites users in device-only mode to create an account. */
export function DeviceOnlyCard() {
  const { styles } = useMobileStyles(makeStyles);
  // Needed only for the shared message, which is translated here. A change to its wording in
  // `useSignOut` also changes this card.
  const { t } = useTranslation('profile');
  const profileTexts = useProfileTexts();
  // The button uses `replace`, so the login screen takes the place of this one in the history.
  const router = useRouter();
  return (
    <PaperCard style={styles.card}>
      <TandryText accessibilityRole="header" style={styles.title}>
        {profileTexts.localTitle}
      </TandryText>
      <TandryText style={styles.body}>{profileTexts.localBody}</TandryText>
      <TandryText style={styles.body}>{t(deviceDataStaysMessage)}</TandryText>
      <FigmaButton
        fullWidth
        label={profileTexts.localCta}
        onPress={() => router.replace(routes.login)}
        style={styles.action}
      />
    </PaperCard>
  );
}

/**
 * The gap of 6 and the button's own margin of 8 add up to 14 above the button, which sets it apart
 * from the paragraphs.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 6, paddingVertical: 16, paddingHorizontal: 16 },
    title: { ...figmaType.titleSection, color: colors.text },
    body: { ...figmaType.bodySmall, color: colors.muted },
    action: { marginTop: 8 },
  });
