import { StyleSheet } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** Shows a translated message, or nothing if the key is null. */
export function PlanningMessage({ messageKey }: { messageKey: string | null }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('planning');
  if (!messageKey) return null;
  return (
    <TandryText accessibilityLiveRegion="polite" style={styles.message}>
      {t(messageKey)}
    </TandryText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({ message: { ...figmaType.bodyStrong, marginTop: 10, color: colors.expense } });
