import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** By the key, which is Vietnamese in every language. */
export const isGoodNews = (status: string) => status.startsWith('Đã');

/** What came of the last action, as a key of the texts. */
export function StatusLine({ status }: { status: string | null }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  return (
    <View accessibilityLiveRegion="polite">
      {status ? (
        <TandryText style={[styles.status, isGoodNews(status) && styles.done]}>{t(status)}</TandryText>
      ) : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    status: { ...figmaType.bodyStrong, color: colors.danger, textAlign: 'center' },
    done: { color: colors.success },
  });
