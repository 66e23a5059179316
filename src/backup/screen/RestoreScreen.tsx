import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { FigmaHeader, NoticeCard } from '@/src/design/settingsComponents';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useBlockBackButton } from '@/src/design/useBlockBackButton';
import { backupCopy } from '@/src/i18n/backupTexts';
import { useTranslation } from '@/src/i18n/translator';
import { requireOwner } from '@/src/session/requireOwner';
import { useAuth } from '@/src/session/useAuth';
import { BackupBlock } from './BackupSection';
import { BackupSheet } from './BackupSheet';
import { RestoreBlock } from './RestoreSection';
import { RestoreSummary } from './RestoreSummary';
import { OutcomeLine } from './ResultMessage';
import { StorageState } from './StorageStatus';
import { useBackupMaking } from './useCreateBackup';
import { useRestoring } from './useRestoreBackup';

/** Where people take their data along, and bring it back. */
export const RestoreScreen = requireOwner(function RestoreScreen() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('restore');
  const copy = backupCopy(useAppTheme().language);
  const { localMode } = useAuth();
  const making = useBackupMaking();
  const restoring = useRestoring();
  const busy = making.busy !== null || restoring.busy !== null;
  // Whoever left now would never hear what became of their data.
  useBlockBackButton(busy);

  const { status } = restoring;
  return (
    <>
      <TandryScreen>
        <View style={styles.column}>
          <FigmaHeader title={copy.title} backDisabled={busy} />
          <StorageState />
          <BackupBlock making={making} disabled={restoring.busy !== null} />
          <RestoreBlock restoring={restoring} />
          <RestoreSummary restoring={restoring} />
          <OutcomeLine outcome={status ? { ok: status === 'valid', text: t(status) } : null} />
          <NoticeCard icon="format-list-bulleted">{t(localMode ? 'deviceNotice' : 'cloudNotice')}</NoticeCard>
          <TandryText style={styles.note}>{copy.restoreNote}</TandryText>
        </View>
      </TandryScreen>
      <BackupSheet making={making} />
    </>
  );
});

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 20 },
    note: { ...figmaType.bodySmall, color: colors.muted },
  });
