import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { FieldRow, GroupLabel, PaperGroup } from '@/src/design/settingsComponents';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { backupCopy } from '@/src/i18n/backupTexts';
import { useTranslation } from '@/src/i18n/translator';
import type { RestoreState } from './useRestoreBackup';

/** Lets the user enter the password of a backup and select its file. */
export function RestoreSection({ restoreState }: { restoreState: RestoreState }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('restore');
  const backupTexts = backupCopy(useAppTheme().language);
  const { busy, password, setPassword, chooseFile } = restoreState;
  return (
    <View style={styles.section}>
      <GroupLabel muted>{backupTexts.restoreLabel}</GroupLabel>
      <PaperGroup>
        <FieldRow icon="lock-outline" meta={backupTexts.filePassword} trailing="none">
          <TandryTextInput
            accessibilityLabel={t('password')}
            placeholder={t('passwordPlaceholder')}
            value={password}
            onChangeText={setPassword}
            secureTextEntry
            autoCapitalize="none"
            autoComplete="off"
            editable={!busy}
          />
        </FieldRow>
        <FieldRow
          icon="format-list-bulleted"
          meta={backupTexts.pickMeta}
          title={backupTexts.pickFile}
          accessibilityLabel={t('choose')}
          disabled={busy !== null}
          onPress={chooseFile}
          trailing={
            busy === 'choose' ? (
              <ActivityIndicator color={colors.primary} accessibilityLabel={t('reading')} />
            ) : (
              <TandryText style={styles.open}>{backupTexts.open}</TandryText>
            )
          }
        />
      </PaperGroup>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    section: { gap: 10 },
    open: { ...figmaType.bodyStrong, color: colors.primary },
  });
