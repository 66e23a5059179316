import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ActionSheet } from '@/src/design/ActionSheet';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { FieldRow, NoticeCard, PaperGroup } from '@/src/design/settingsComponents';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { backupCopy } from '@/src/i18n/backupTexts';
import { MIN_BACKUP_PASSWORD_LENGTH } from '../envelope/backupEnvelope';
import { BackupProgress } from './BackupProgress';
import { EyeToggle } from './EyeToggle';
import { ResultMessage } from './ResultMessage';
import type { BackupState } from './useCreateBackup';

/** Asks for the password of a new backup. The user must enter it twice. */
export function BackupSheet({ backupState }: { backupState: BackupState }) {
  const backupTexts = backupCopy(useAppTheme().language);
  return (
    <ActionSheet
      title={backupTexts.sheetTitle}
      visible={backupState.sheetOpen}
      onClose={backupState.closeSheet}
    >
      <PasswordForm backupState={backupState} />
    </ActionSheet>
  );
}

function PasswordForm({ backupState }: { backupState: BackupState }) {
  const { styles } = useMobileStyles(makeStyles);
  const backupTexts = backupCopy(useAppTheme().language);
  const [password, setPassword] = useState('');
  const [repeatedPassword, setRepeatedPassword] = useState('');
  const [isVisible, setIsVisible] = useState(false);
  const isPasswordValid = password.length >= MIN_BACKUP_PASSWORD_LENGTH && password === repeatedPassword;
  const isCreatingBackup = backupState.busy !== null;
  const passwordFields = [
    { label: backupTexts.password, value: password, onChange: setPassword },
    { label: backupTexts.confirmPassword, value: repeatedPassword, onChange: setRepeatedPassword },
  ];
  return (
    <View style={styles.column}>
      <NoticeCard icon="lock-outline">{backupTexts.sheetWarning}</NoticeCard>
      <PaperGroup>
        {passwordFields.map(({ label, value, onChange }) => (
          <FieldRow
            key={label}
            icon="lock-outline"
            meta={label}
            trailing={
              <EyeToggle
                shown={isVisible}
                label={isVisible ? backupTexts.hide : backupTexts.show}
                onPress={() => setIsVisible(!isVisible)}
              />
            }
          >
            <TandryTextInput
              accessibilityLabel={label}
              value={value}
              onChangeText={onChange}
              secureTextEntry={!isVisible}
              keyboardType={isVisible ? 'visible-password' : 'default'}
              autoCapitalize="none"
              autoCorrect={false}
              autoComplete="off"
              editable={!isCreatingBackup}
            />
          </FieldRow>
        ))}
      </PaperGroup>
      <TandryText style={styles.note}>
        {isPasswordValid || !password ? backupTexts.forgetNote : backupTexts.minNote}
      </TandryText>
      {isCreatingBackup ? <BackupProgress /> : null}
      <ResultMessage result={backupState.result} />
      <FigmaButton
        fullWidth
        label={backupTexts.save}
        busy={isCreatingBackup}
        disabled={!isPasswordValid}
        onPress={() => backupState.createBackup('tandry', password)}
      />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 16 },
    note: { ...figmaType.bodySmall, color: colors.muted },
  });
