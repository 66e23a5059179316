/*
 * Draws a tick box beside a consent sentence whose two underlined phrases open the terms and the
 * privacy policy. The component holds no state: the parent passes `checked`, and a press on the
 * box reports the opposite value through `onChange`. The box and the sentence are siblings, so a
 * press on a link opens a document without changing the consent.
 */
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

interface ConsentCheckboxProps {
  checked: boolean;
  /**
   * Receives the requested value, so a press while `checked` is false calls it with true. The tick
   * appears only after the parent passes that value back.
   */
  onChange: (checked: boolean) => void;
  onOpenTerms: () => void;
  onOpenPrivacy: () => void;
  /**
   * Applies to the box alone; the two links ignore it.
   */
  disabled?: boolean;
}

/** Lets the user accept the terms and the privacy policy. */
export function ConsentCheckbox({
  checked,
  onChange,
  onOpenTerms,
  onOpenPrivacy,
  disabled = false,
}: ConsentCheckboxProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  // The box is 22 points wide, and its `hitSlop` of 13 on each side asks for a touch area of 13 +
  // 22 + 13 = 48 points.
  return (
    <View style={styles.row}>
      <AccessiblePressable
        accessibilityRole="checkbox"
        accessibilityLabel={t('Tôi đồng ý với Điều khoản và Chính sách quyền riêng tư')}
        accessibilityState={{ checked }}
        disabled={disabled}
        hitSlop={13}
        onPress={() => onChange(!checked)}
        style={[styles.box, checked && styles.checkedBox]}
      >
        {checked ? <AppIcon name="check" size={16} color={colors.onPrimary} /> : null}
      </AccessiblePressable>
      <TandryText style={styles.text}>
        {t('Tôi đồng ý với ')}
        <TandryText accessibilityRole="link" onPress={onOpenTerms} style={styles.link}>
          {t('Điều khoản')}
        </TandryText>
        {t(' và ')}
        <TandryText accessibilityRole="link" onPress={onOpenPrivacy} style={styles.link}>
          {t('Chính sách quyền riêng tư')}
        </TandryText>
      </TandryText>
    </View>
  );
}

/**
 * `flex: 1` gives the sentence the width left beside the box, so long text wraps.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', gap: 12 },
    box: {
      width: 22,
      height: 22,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 7,
      borderWidth: 1.5,
      borderColor: colors.controlBorder,
    },
    checkedBox: { borderColor: colors.primary, backgroundColor: colors.primary },
    text: { ...figmaType.bodySmall, flex: 1, paddingTop: 2, color: colors.muted },
    link: { fontWeight: '700', color: colors.primary, textDecorationLine: 'underline' },
  });
