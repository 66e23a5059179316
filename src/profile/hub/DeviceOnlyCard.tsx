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
import { useHubCopy } from './useProfileTexts';
import { deviceDataStays } from './useSignOut';

/** Invites to an account, which begins empty: what is on the device does not move there. */
export function DeviceOnlyCard() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  const copy = useHubCopy();
  const router = useRouter();
  return (
    <PaperCard style={styles.card}>
      <TandryText accessibilityRole="header" style={styles.title}>
        {copy.localTitle}
      </TandryText>
      <TandryText style={styles.body}>{copy.localBody}</TandryText>
      <TandryText style={styles.body}>{t(deviceDataStays)}</TandryText>
      <FigmaButton
        fullWidth
        label={copy.localCta}
        onPress={() => router.replace(routes.login)}
        style={styles.action}
      />
    </PaperCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 6, paddingVertical: 16, paddingHorizontal: 16 },
    title: { ...figmaType.titleSection, color: colors.text },
    body: { ...figmaType.bodySmall, color: colors.muted },
    action: { marginTop: 8 },
  });
