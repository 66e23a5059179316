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
import { MIN_BACKUP_PASSWORD } from '../envelope/backupEnvelope';
import { BackupProgress } from './BackupProgress';
import { EyeToggle } from './EyeToggle';
import { OutcomeLine } from './ResultMessage';
import type { BackupMaking } from './useCreateBackup';

/** Asks for the password of a new backup, twice: it is stored nowhere. */
export function BackupSheet({ making }: { making: BackupMaking }) {
  const copy = backupCopy(useAppTheme().language);
  return (
    <ActionSheet title={copy.sheetTitle} visible={making.sheetOpen} onClose={making.closeSheet}>
      <PasswordForm making={making} />
    </ActionSheet>
  );
}

function PasswordForm({ making }: { making: BackupMaking }) {
  const { styles } = useMobileStyles(makeStyles);
  const copy = backupCopy(useAppTheme().language);
  const [password, setPassword] = useState('');
  const [repeated, setRepeated] = useState('');
  const [shown, setShown] = useState(false);
  const isGood = password.length >= MIN_BACKUP_PASSWORD && password === repeated;
  const isMaking = making.busy !== null;
  const fields = [
    { label: copy.password, value: password, change: setPassword },
    { label: copy.confirmPassword, value: repeated, change: setRepeated },
  ];
  return (
    <View style={styles.column}>
      <NoticeCard icon="lock-outline">{copy.sheetWarning}</NoticeCard>
      <PaperGroup>
        {fields.map(({ label, value, change }) => (
          <FieldRow
            key={label}
            icon="lock-outline"
            meta={label}
            trailing={
              <EyeToggle
                shown={shown}
                label={shown ? copy.hide : copy.show}
                onPress={() => setShown(!shown)}
              />
            }
          >
            <TandryTextInput
              accessibilityLabel={label}
              value={value}
              onChangeText={change}
              secureTextEntry={!shown}
              keyboardType={shown ? 'visible-password' : 'default'}
              autoCapitalize="none"
              autoCorrect={false}
              autoComplete="off"
              editable={!isMaking}
            />
          </FieldRow>
        ))}
      </PaperGroup>
      <TandryText style={styles.note}>{isGood || !password ? copy.forgetNote : copy.minNote}</TandryText>
      {isMaking ? <BackupProgress /> : null}
      <OutcomeLine outcome={making.result} />
      <FigmaButton
        fullWidth
        label={copy.save}
        busy={isMaking}
        disabled={!isGood}
        onPress={() => making.make('tandry', password)}
      />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 16 },
    note: { ...figmaType.bodySmall, color: colors.muted },
  });
