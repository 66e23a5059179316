/*
 * Draws the lock screen with its message and the button that starts the authentication. It keeps
 * no state of its own: a press only calls `onUnlock`, and the progress and the result come back as
 * new values of `busy` and `error`.
 */
import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType, paperShape } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { LockError } from './useLockSession';

interface LockScreenProps {
  /**
   * Disables the button, so that a second authentication can't be started from here while one is
   * running.
   */
  busy: boolean;
  /**
   * A key of the "security" translations, or null if there is nothing to report. The element for
   * the error stays mounted with an empty text, because a live region announces changes to an
   * element that is already there.
   */
  error: LockError | null;
  onUnlock: () => void;
}

export function LockScreen({ busy, error, onUnlock }: LockScreenProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('security');
  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.column}>
        <View style={styles.card}>
          <View style={styles.textColumn}>
            <AppIcon name="lock-outline" size={28} color={colors.primary} />
            <TandryText accessibilityRole="header" style={styles.title}>
              {t('locked')}
            </TandryText>
            <TandryText style={styles.body}>{t('lockedBody')}</TandryText>
            <TandryText accessibilityLiveRegion="polite" style={styles.error}>
              {error ? t(error) : ''}
            </TandryText>
          </View>
          <PaperArt id="savings" style={styles.art} />
        </View>
        <FigmaButton
          fullWidth
          variant="secondary"
          label={t(busy ? 'authenticating' : 'unlock')}
          disabled={busy}
          onPress={onUnlock}
        />
      </View>
    </SafeAreaView>
  );
}

/**
 * The text column takes the width that the picture leaves. On a screen 390 wide, the card is 390 -
 * 48 = 342 wide, and the text gets 342 - 40 - 96 - 12 = 194.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, justifyContent: 'center', padding: 24, backgroundColor: colors.primary },
    column: { alignSelf: 'center', width: '100%', maxWidth: 480, gap: 24 },
    card: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      padding: 20,
      borderRadius: paperShape.card,
      backgroundColor: colors.paper,
    },
    textColumn: { flex: 1, gap: 6 },
    title: { ...figmaType.display, color: colors.text },
    body: { ...figmaType.bodySmall, color: colors.muted },
    error: { ...figmaType.bodySmall, color: colors.expense },
    art: { width: 96, height: 96 },
  });
