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

/** Buttons and links of the sign-in screens. Their labels are translation keys. */

export function AuthButton({ label, ...props }: ComponentProps<typeof FigmaButton>) {
  const { t } = useTranslation('auth');
  return <FigmaButton {...props} label={t(label)} fullWidth />;
}

interface AuthLinkProps {
  label: string;
  onPress: () => void;
  /** If true, an arrow is shown after the label. */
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

let lastPressAt = 0;

/** A question with a link, such as "No account yet? Sign up". */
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
  const handlePress = () => {
    const now = Date.now();
    if (now - lastPressAt > 500) onPress();
    lastPressAt = now;
  };
  return (
    <AccessiblePressable
      accessibilityRole="link"
      accessibilityLabel={`${t(prompt)} ${t(action)}`}
      hitSlop={8}
      onPress={handlePress}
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
