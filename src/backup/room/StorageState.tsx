import { StyleSheet } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { TileRow } from '@/src/design/TileRow';
import { figmaType } from '@/src/design/tokens';
import { backupCopy } from '@/src/i18n/backupTexts';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import { SyncState } from '@/src/sync/SyncState';

/** Where the person's data lies. */
export function StorageState() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const copy = backupCopy(useAppTheme().language);
  const { localMode } = useAuth();
  const { pendingCount, conflictCount } = useSync();
  // Whoever is about to wipe the phone must know what only lies there.
  if (pendingCount + conflictCount > 0) return <SyncState />;
  return (
    <TileRow tile={<AppIcon name="check" size={20} color={colors.success} />} tileStyle={styles.tile}>
      <TandryText style={styles.title}>{localMode ? copy.localState : copy.synced}</TandryText>
      <TandryText style={styles.meta}>{localMode ? copy.localStateMeta : copy.syncedMeta}</TandryText>
    </TileRow>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    tile: { backgroundColor: colors.successSurface },
    title: { ...figmaType.bodyStrong, color: colors.text },
    meta: { ...figmaType.bodySmall, color: colors.muted },
  });
