import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** Returns true for a success message. All success messages start with "Đã". */
export const isSuccessStatus = (status: string) => status.startsWith('Đã');

/** Shows whether the last action was successful. `status` is a translation key. */
export function StatusLine({ status }: { status: string | null }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  return (
    <View accessibilityLiveRegion="polite">
      {status ? (
        <TandryText style={[styles.status, isSuccessStatus(status) && styles.success]}>
          {t(status)}
        </TandryText>
      ) : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    status: { ...figmaType.bodyStrong, color: colors.danger, textAlign: 'center' },
    success: { color: colors.success },
  });
