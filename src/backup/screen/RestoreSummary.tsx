import { StyleSheet, View } from 'react-native';
import type { IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { FieldRow, GroupLabel, PaperGroup } from '@/src/design/settingsComponents';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { PreparedRestore } from './prepareRestore';
import { confirmationWord, type RestoreState } from './useRestoreBackup';

/** Shows the content of the selected file. The user must type a word to confirm the restore. */
export function RestoreSummary({ restoreState }: { restoreState: RestoreState }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('restore');
  const { busy, prepared, confirmation, setConfirmation, isReloadOnly, restore } = restoreState;
  if (!prepared) return null;
  const { fileName, revision, lostPhotoCount, isPaidStatusUnknown } = prepared;
  return (
    <View style={styles.section}>
      <GroupLabel>{fileName}</GroupLabel>
      <PaperGroup>
        {getRecordCounts(prepared).map(([key, icon, count]) => (
          <FieldRow key={key} icon={icon} title={t(key, { count })} trailing="none" />
        ))}
      </PaperGroup>
      {revision === undefined ? null : (
        <TandryText style={styles.note}>{t('revision', { revision })}</TandryText>
      )}
      {lostPhotoCount > 0 ? (
        <TandryText style={styles.warning}>{t('photosGone', { count: lostPhotoCount })}</TandryText>
      ) : null}
      {isPaidStatusUnknown ? <TandryText style={styles.warning}>{t('paidUnknown')}</TandryText> : null}
      <TandryText style={styles.note}>{t('confirmation')}</TandryText>
      <PaperGroup>
        <FieldRow icon="lock-outline" meta={t('confirmation')} tone="warning" trailing="none">
          <TandryTextInput
            accessibilityLabel={t('confirmationLabel')}
            value={confirmation}
            onChangeText={setConfirmation}
            autoCapitalize="characters"
            autoComplete="off"
            editable={!busy}
          />
        </FieldRow>
      </PaperGroup>
      <FigmaButton
        fullWidth
        label={t(isReloadOnly ? 'retryReload' : 'restore')}
        busy={busy !== null}
        disabled={!isReloadOnly && confirmation !== confirmationWord}
        onPress={restore}
      />
    </View>
  );
}

function getRecordCounts({
  summary,
  receipts,
}: PreparedRestore): [key: string, icon: IconName, count: number][] {
  return [
    ['wallets', 'wallet-outline', summary.wallets],
    ['entries', 'format-list-bulleted', summary.entries],
    ...(receipts === undefined
      ? []
      : [['receipts', 'image-outline', receipts] as [string, IconName, number]]),
    ['budgets', 'shopping-outline', summary.budgets],
    ['bills', 'flash-outline', summary.bills],
    ['keepsakes', 'heart-outline', summary.keepsakes],
    ['subscriptions', 'calendar-month-outline', summary.subscriptions],
  ];
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    section: { gap: 12 },
    note: { ...figmaType.bodySmall, color: colors.muted },
    warning: { ...figmaType.bodySmall, color: colors.danger },
  });
