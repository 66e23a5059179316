import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType, paperControl } from '@/src/design/tokens';
import { backupCopy } from '@/src/i18n/backupTexts';
import { useAuth } from '@/src/session/useAuth';

/** Where the person's data lies. */
export function StorageState() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const copy = backupCopy(useAppTheme().language);
  const { localMode } = useAuth();
  return (
    <View style={styles.row}>
      <View style={styles.tile}>
        <AppIcon name="check" size={20} color={colors.success} />
      </View>
      <View style={styles.words}>
        <TandryText style={styles.title}>{localMode ? copy.localState : copy.synced}</TandryText>
        <TandryText style={styles.meta}>{localMode ? copy.localStateMeta : copy.syncedMeta}</TandryText>
      </View>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    tile: {
      width: paperControl.iconSize,
      height: paperControl.iconSize,
      borderRadius: 12,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.successSurface,
    },
    words: { flex: 1 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    meta: { ...figmaType.bodySmall, color: colors.muted },
  });
