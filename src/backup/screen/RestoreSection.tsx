import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { FieldRow, GroupLabel, PaperGroup } from '@/src/design/settingsComponents';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { backupCopy } from '@/src/i18n/backupTexts';
import { useTranslation } from '@/src/i18n/translator';
import type { Restoring } from './useRestoreBackup';

/** The password of a backup, and then the file. */
export function RestoreBlock({ restoring }: { restoring: Restoring }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('restore');
  const copy = backupCopy(useAppTheme().language);
  const { busy, password, setPassword, choose } = restoring;
  return (
    <View style={styles.block}>
      <GroupLabel muted>{copy.restoreLabel}</GroupLabel>
      <PaperGroup>
        <FieldRow icon="lock-outline" meta={copy.filePassword} trailing="none">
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
          meta={copy.pickMeta}
          title={copy.pickFile}
          accessibilityLabel={t('choose')}
          disabled={busy !== null}
          onPress={choose}
          trailing={
            busy === 'choose' ? (
              <ActivityIndicator color={colors.primary} accessibilityLabel={t('reading')} />
            ) : (
              <TandryText style={styles.open}>{copy.open}</TandryText>
            )
          }
        />
      </PaperGroup>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    block: { gap: 10 },
    open: { ...figmaType.bodyStrong, color: colors.primary },
  });
