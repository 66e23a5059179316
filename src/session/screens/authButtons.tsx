import type { ComponentProps } from 'react';
import { StyleSheet } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** What can be pressed on the sign-in screens. Labels are keys of the sign-in texts. */

export function AuthButton({ label, ...props }: ComponentProps<typeof FigmaButton>) {
  const { t } = useTranslation('auth');
  return <FigmaButton {...props} label={t(label)} fullWidth />;
}

interface AuthLinkProps {
  label: string;
  onPress: () => void;
  /** For a way into the app. */
  chevron?: boolean;
  disabled?: boolean;
}

export function AuthLink({ label, onPress, chevron = false, disabled = false }: AuthLinkProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  return (
    <AccessiblePressable
      accessibilityRole="link"
      disabled={disabled}
      hitSlop={8}
      onPress={onPress}
      style={styles.link}
    >
      <TandryText style={styles.linkLabel}>{t(label)}</TandryText>
      {chevron ? <AppIcon name="chevron-right" size={18} color={colors.primary} /> : null}
    </AccessiblePressable>
  );
}

let lastTurn = 0;

/**
 * A question with the way to its answer, for the foot of a page. The page that it leads to has one at the same place,
 * which must not get the second tap of a double tap.
 */
export function AuthFooterPrompt({
  prompt,
  action,
  onPress,
}: {
  prompt: string;
  action: string;
  onPress: () => void;
}) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  const turn = () => {
    const now = Date.now();
    if (now - lastTurn > 500) onPress();
    lastTurn = now;
  };
  return (
    <AccessiblePressable
      accessibilityRole="link"
      accessibilityLabel={`${t(prompt)} ${t(action)}`}
      hitSlop={8}
      onPress={turn}
      style={styles.link}
    >
      <TandryText style={styles.prompt}>{t(prompt)}</TandryText>
      <TandryText style={styles.linkLabel}>{t(action)}</TandryText>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    link: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      justifyContent: 'center',
      alignSelf: 'center',
      columnGap: 4,
      minHeight: 32,
    },
    linkLabel: { ...figmaType.captionStrong, color: colors.primary, textAlign: 'center' },
    prompt: { ...figmaType.captionStrong, color: colors.muted },
  });
