/*
 * Provides a simple sign-in layout with a heading, a picture and a card, plus a field and an error
 * text to put into the card. The parts take translation keys and translate them themselves, so
 * callers pass the key and not a finished text. Colors come from one style factory that all three
 * share.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput, type TandryTextInputProps } from '@/src/design/TandryTextInput';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** The layout of the screen that opens after the user presses a link in an email. */
export function AuthScreen({
  title,
  subtitle,
  children,
}: {
  /**
   * Used as a translation key, like subtitle.
   */
  title: string;
  subtitle: string;
  children: ReactNode;
}) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  return (
    <SafeAreaView style={styles.screen}>
      <TandryScrollView contentContainerStyle={styles.column}>
        <View style={styles.hero}>
          <View style={styles.texts}>
            <TandryText style={styles.wordmark}>TanDry</TandryText>
            <TandryText accessibilityRole="header" style={styles.title}>
              {t(title)}
            </TandryText>
            <TandryText style={styles.subtitle}>{t(subtitle)}</TandryText>
          </View>
          <PaperArt id="bloom" style={styles.art} />
        </View>
        <View style={styles.card}>{children}</View>
      </TandryScrollView>
    </SafeAreaView>
  );
}

/**
 * A field without a visible label. Its placeholder disappears on focus, so the accessibility label
 * has to carry the name from then on.
 */
export function AuthField({
  accessibilityLabel,
  placeholder,
  onFocus,
  onBlur,
  ...input
}: TandryTextInputProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  const [isFocused, setFocused] = useState(false);
  // A field that has just a placeholder is named after it. If both are missing, the label stays
  // undefined and t isn't called.
  const label = accessibilityLabel ?? placeholder;
  // The handlers and the style follow the spread, so they take the place of the same props in
  // input.
  return (
    <TandryTextInput
      {...input}
      accessibilityLabel={label && t(label)}
      placeholder={placeholder && !isFocused ? t(placeholder) : undefined}
      onFocus={(event) => {
        // The caller's onFocus was taken out of the props above, so it runs only because it is
        // called here.
        setFocused(true);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        setFocused(false);
        onBlur?.(event);
      }}
      style={styles.field}
    />
  );
}

/**
 * The content must be a single string, because it serves as the translation key. The alert role
 * and the live region let screen readers announce a message when it appears, without moving the
 * focus.
 */
export function AuthMessage({ children }: { children: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  return (
    <TandryText accessibilityRole="alert" accessibilityLiveRegion="polite" style={styles.message}>
      {t(children)}
    </TandryText>
  );
}

/**
 * The column grows to at least the height of the screen, which lets it center short content.
 * Taller content scrolls.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    column: { flexGrow: 1, justifyContent: 'center', gap: 24 },
    hero: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    texts: { flex: 1, gap: 8 },
    wordmark: { ...figmaType.overline, color: colors.primary },
    title: { ...figmaType.amountHero, color: colors.text },
    subtitle: { ...figmaType.bodySmall, color: colors.muted },
    art: { width: 120, height: 120 },
    card: {
      gap: 12,
      padding: 16,
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    field: { borderRadius: 14, backgroundColor: colors.surface },
    message: { ...figmaType.bodySmall, color: colors.expense },
  });
