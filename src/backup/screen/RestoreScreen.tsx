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
import { BackupSection } from './BackupSection';
import { BackupSheet } from './BackupSheet';
import { RestoreSection } from './RestoreSection';
import { RestoreSummary } from './RestoreSummary';
import { ResultMessage } from './ResultMessage';
import { StorageStatus } from './StorageStatus';
import { useCreateBackup } from './useCreateBackup';
import { useRestoreBackup } from './useRestoreBackup';

/** The screen to create and restore backups. */
export const RestoreScreen = requireOwner(function RestoreScreen() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('restore');
  const backupTexts = backupCopy(useAppTheme().language);
  const { localMode } = useAuth();
  const backupState = useCreateBackup();
  const restoreState = useRestoreBackup();
  const isBusy = backupState.busy !== null || restoreState.busy !== null;
  // The user can't leave the screen during a backup or restore.
  useBlockBackButton(isBusy);

  const { status } = restoreState;
  return (
    <>
      <TandryScreen>
        <View style={styles.column}>
          <FigmaHeader title={backupTexts.title} backDisabled={isBusy} />
          <StorageStatus />
          <BackupSection backupState={backupState} disabled={restoreState.busy !== null} />
          <RestoreSection restoreState={restoreState} />
          <RestoreSummary restoreState={restoreState} />
          <ResultMessage result={status ? { ok: status === 'valid', text: t(status) } : null} />
          <NoticeCard icon="format-list-bulleted">{t(localMode ? 'deviceNotice' : 'cloudNotice')}</NoticeCard>
          <TandryText style={styles.note}>{backupTexts.restoreNote}</TandryText>
        </View>
      </TandryScreen>
      <BackupSheet backupState={backupState} />
    </>
  );
});

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 20 },
    note: { ...figmaType.bodySmall, color: colors.muted },
  });
