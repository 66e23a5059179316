import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { MenuRow } from '@/src/design/MenuRow';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { TileRow } from '@/src/design/TileRow';
import { figmaType } from '@/src/design/tokens';
import { backupCopy } from '@/src/i18n/backupTexts';
import { useTranslation } from '@/src/i18n/translator';
import { useAuth } from '@/src/session/useAuth';
import { SyncStatus } from '@/src/sync/SyncStatus';
import { sumUnsyncedCounts } from '../unsyncedCounts';
import { useUnsyncedCounts } from '../useUnsyncedCounts';

/** Shows whether the user's data is on the server or only on this device. */
export function StorageStatus() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const backupTexts = backupCopy(useAppTheme().language);
  const { t } = useTranslation('restore');
  const router = useRouter();
  const { localMode } = useAuth();
  const unsyncedCounts = useUnsyncedCounts();
  const { keepsakes, unsavedReceiptCount } = unsyncedCounts;
  // Warns the user about data that exists only on this phone.
  if (sumUnsyncedCounts(unsyncedCounts) > 0) {
    return (
      <View>
        <SyncStatus />
        {keepsakes > 0 ? (
          <MenuRow
            icon="heart-outline"
            title={t('keepsakesWaiting', { count: keepsakes })}
            onPress={() => router.push(routes.keepsakes)}
          />
        ) : null}
        {unsavedReceiptCount > 0 ? (
          <MenuRow
            icon="receipt-text-outline"
            title={t('receiptsWaiting', { count: unsavedReceiptCount })}
            onPress={() => router.push(routes.capture)}
          />
        ) : null}
      </View>
    );
  }
  return (
    <TileRow tile={<AppIcon name="check" size={20} color={colors.success} />} tileStyle={styles.tile}>
      <TandryText style={styles.title}>{localMode ? backupTexts.localState : backupTexts.synced}</TandryText>
      <TandryText style={styles.meta}>
        {localMode ? backupTexts.localStateMeta : backupTexts.syncedMeta}
      </TandryText>
    </TileRow>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    tile: { backgroundColor: colors.successSurface },
    title: { ...figmaType.bodyStrong, color: colors.text },
    meta: { ...figmaType.bodySmall, color: colors.muted },
  });
