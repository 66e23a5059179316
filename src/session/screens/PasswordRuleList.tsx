/*
 * Gives live feedback while a password is typed. Each render checks the whole password again and
 * joins the results to the labels by `id`, so no stored state can fall behind the input. The list
 * only informs the user and does not stop a save.
 */
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { passwordRuleChecks, passwordRuleLabels } from '../passwordRules';

/** Lists the rules for a new password, and shows which ones the password meets. */
export function PasswordRuleList({ password }: { password: string }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  // Each label's `id` needs a result here; a missing one would look like a rule that is not met.
  const ruleChecks = passwordRuleChecks(password);
  return (
    <View style={styles.list}>
      {passwordRuleLabels.map(({ id, label }) => {
        const isRuleMet = ruleChecks[id];
        // `accessible` joins the dot and the text into one element, so a screen reader announces
        // the rule together with "đã đạt" or "chưa đạt" and does not depend on the colour or icon.
        return (
          <View
            key={id}
            accessible
            accessibilityLabel={`${t(label)}: ${t(isRuleMet ? 'đã đạt' : 'chưa đạt')}`}
            style={styles.rule}
          >
            <View style={[styles.dot, isRuleMet && styles.metDot]}>
              {isRuleMet ? <AppIcon name="check" size={12} color={colors.success} /> : null}
            </View>
            <TandryText style={[styles.label, isRuleMet && styles.metLabel]}>{t(label)}</TandryText>
          </View>
        );
      })}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    list: { gap: 8 },
    rule: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    dot: {
      width: 18,
      height: 18,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 9,
      borderWidth: 1,
      borderColor: colors.border,
    },
    metDot: { borderColor: colors.successSurface, backgroundColor: colors.successSurface },
    label: { ...figmaType.bodySmall, flexShrink: 1, color: colors.muted },
    metLabel: { color: colors.text },
  });
