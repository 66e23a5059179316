import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { useMobileStyles } from './appearance';
import { IconButton } from './IconButton';
import { PaperArt } from './PaperArt';
import type { MobileColors } from './palettes';
import type { PaperArtId } from './paperAssets';
import { TandryText } from './TandryText';

interface TopAppBarProps {
  title: string;
  subtitle?: string;
  back?: boolean;
  backDisabled?: boolean;
  /** In place of leaving the screen. The phone's own back button stays with the screen. */
  onBack?: () => void;
  action?: ReactNode;
  illustration?: PaperArtId;
  style?: StyleProp<ViewStyle>;
}

export function TopAppBar({
  title,
  subtitle,
  back = true,
  backDisabled = false,
  onBack,
  action,
  illustration,
  style,
}: TopAppBarProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const router = useRouter();
  return (
    <View style={[styles.bar, style]}>
      <View style={styles.row}>
        {back ? (
          <IconButton
            icon="arrow-left"
            label={t('Quay lại')}
            variant="surface"
            disabled={backDisabled}
            onPress={onBack ?? router.back}
          />
        ) : null}
        <TandryText accessibilityRole="header" style={[styles.title, back ? styles.small : styles.large]}>
          {title}
        </TandryText>
        {action}
        {illustration ? <PaperArt id={illustration} style={styles.illustration} /> : null}
      </View>
      {subtitle ? <TandryText style={styles.subtitle}>{subtitle}</TandryText> : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    bar: { marginBottom: 20 },
    row: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 56 },
    title: { flex: 1, color: colors.text, fontWeight: '800' },
    small: { fontSize: 16, lineHeight: 26, letterSpacing: 0 },
    large: { fontSize: 22, lineHeight: 29, letterSpacing: -0.3 },
    illustration: { width: 58, height: 58 },
    subtitle: { marginTop: 4, color: colors.muted, fontSize: 14, lineHeight: 21 },
  });
