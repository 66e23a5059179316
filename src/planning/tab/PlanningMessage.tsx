import { StyleSheet } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** `text`: a key of the planning texts; without one there is nothing to see. */
export function PlanningMessage({ text }: { text: string | null }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('planning');
  if (!text) return null;
  return (
    <TandryText accessibilityLiveRegion="polite" style={styles.message}>
      {t(text)}
    </TandryText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({ message: { ...figmaType.bodyStrong, marginTop: 10, color: colors.expense } });
