/*
 * Shows a bottom sheet that explains the usage statistics and asks the user to agree or decline.
 * The exported component owns the overlay and decides whether a request to close it is followed,
 * while the inner sheet draws the texts and buttons and remembers whether the last attempt to save
 * failed. A choice leaves through `onChoose`. Nothing here hides the sheet after a choice: the
 * parent does that by changing `visible`. If `onChoose` rejects, an error appears in the sheet and
 * the user can press a button again.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { privacyPolicyUrl } from '@/src/config/webSite';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaColors, figmaType, paperShape } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { Overlay } from '@/src/platform/Overlay';
import { openWebPage } from '@/src/platform/webPages';

interface AnalyticsConsentPromptProps {
  visible: boolean;
  /** True if the user must decide now. The dialog then has no button to close it. */
  requiresDecision: boolean;
  /** Whether the user allows usage statistics. */
  enabled: boolean;
  /**
   * Disables the decline, agree and close buttons. The link to the privacy policy still works.
   */
  busy: boolean;
  /**
   * Must reject if the choice couldn't be saved, because that is the only way the sheet learns
   * that it should show the error.
   */
  onChoose: (agreed: boolean) => Promise<void>;
  onClose: () => void;
}

export function AnalyticsConsentPrompt({ visible, ...props }: AnalyticsConsentPromptProps) {
  // The overlay can ask to be closed without a press on one of the sheet's buttons, for example
  // with the back button on Android. That request is dropped while a decision is required, so the
  // user can't get past the question without an answer.
  const close = () => {
    if (!props.requiresDecision) props.onClose();
  };
  return (
    <Overlay visible={visible} animation="slide" onRequestClose={close}>
      <ConsentSheet {...props} />
    </Overlay>
  );
}

const bullet = '•';
/**
 * Each entry is a translation key and also the React key of its row, so the entries must be
 * unique. Their order is the order on the screen.
 */
const bulletPointKeys = ['sent', 'neverSent', 'purpose', 'freeChoice'];

function ConsentSheet(props: Omit<AnalyticsConsentPromptProps, 'visible'>) {
  const { requiresDecision, enabled, busy, onChoose, onClose } = props;
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('analyticsConsent');
  // The sheet touches the lower edge of the screen, so its bottom padding is the larger of 20 and
  // this inset. An inset of 34 gives 34, and an inset of 0 gives 20.
  const { bottom } = useSafeAreaInsets();
  const [failed, setFailed] = useState(false);
  // Clears the old error first, so that it isn't shown while a new attempt is running. The buttons
  // don't wait for the promise, so a failed save has to be caught here or it would become an
  // unhandled rejection.
  const choose = (agreed: boolean) => {
    setFailed(false);
    onChoose(agreed).catch(() => setFailed(true));
  };
  return (
    <View style={styles.screen}>
      <View aria-modal style={[styles.sheet, { paddingBottom: Math.max(20, bottom) }]}>
        <ScrollView style={styles.body} contentContainerStyle={styles.content}>
          <TandryText accessibilityRole="header" style={styles.title}>
            {t('title')}
          </TandryText>
          <TandryText style={styles.text}>{t('intro')}</TandryText>
          {bulletPointKeys.map((point) => (
            <View key={point} style={styles.point}>
              <TandryText aria-hidden style={styles.bullet}>
                {bullet}
              </TandryText>
              <TandryText style={styles.pointText}>{t(point)}</TandryText>
            </View>
          ))}
          <AccessiblePressable
            accessibilityRole="link"
            onPress={() => void openWebPage(privacyPolicyUrl).catch(() => {})}
            style={styles.policy}
          >
            <TandryText style={styles.link}>{t('policy')}</TandryText>
          </AccessiblePressable>
          {requiresDecision ? null : (
            <TandryText style={styles.text}>{t(enabled ? 'sharing' : 'notSharing')}</TandryText>
          )}
          {failed ? (
            <TandryText accessibilityRole="alert" style={styles.error}>
              {t('saveFailed')}
            </TandryText>
          ) : null}
        </ScrollView>
        <View style={styles.buttons}>
          <FigmaButton
            variant="outline"
            label={t('decline')}
            disabled={busy}
            onPress={() => choose(false)}
            style={styles.button}
          />
          <FigmaButton
            label={t('agree')}
            disabled={busy}
            onPress={() => choose(true)}
            style={styles.button}
          />
        </View>
        {requiresDecision ? null : (
          <FigmaButton variant="text" label={t('close')} disabled={busy} onPress={onClose} />
        )}
      </View>
    </View>
  );
}

/**
 * The body doesn't grow, so a short text gives a low sheet. A long text reaches the limit of 92%
 * and then scrolls, while the buttons stay in view because they are outside the scroll view. The
 * two digits added to the backdrop color make it translucent, which requires the token to be a hex
 * color with six digits.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, justifyContent: 'flex-end', backgroundColor: `${figmaColors.text}73` },
    sheet: {
      maxHeight: '92%',
      gap: 8,
      paddingHorizontal: 20,
      borderTopLeftRadius: paperShape.sheet,
      borderTopRightRadius: paperShape.sheet,
      backgroundColor: colors.surface,
    },
    body: { flexGrow: 0 },
    content: { gap: 12, paddingTop: 24, paddingBottom: 8 },
    title: { ...figmaType.display, color: colors.text },
    text: { ...figmaType.bodySmall, fontSize: 14, lineHeight: 21, color: colors.text },
    point: { flexDirection: 'row', gap: 10 },
    bullet: { ...figmaType.bodyStrong, color: colors.primary },
    pointText: { ...figmaType.bodySmall, flex: 1, fontSize: 14, lineHeight: 21, color: colors.muted },
    policy: { alignSelf: 'flex-start', justifyContent: 'center' },
    link: { ...figmaType.bodyStrong, color: colors.link, textDecorationLine: 'underline' },
    error: { ...figmaType.bodySmall, color: colors.expense },
    buttons: { flexDirection: 'row', gap: 12 },
    button: { flex: 1 },
  });
