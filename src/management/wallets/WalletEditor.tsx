import { StyleSheet, View } from 'react-native';
import { DangerAction, PrimaryAction } from '@/src/design/actionButtons';
import { useMobileStyles } from '@/src/design/appearance';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import type { MobileColors } from '@/src/design/palettes';
import { FieldLabel, Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { useManagementCopy } from '../managementCopy';
import type { WalletEditorState } from './useWalletEditor';
import { walletKinds } from './walletKinds';

export function WalletEditor({ busy, error, ...editor }: WalletEditorState) {
  const { styles } = useMobileStyles(makeStyles);
  const t = useManagementCopy();
  return (
    <Surface>
      <FieldLabel>{t('Tên tài khoản')}</FieldLabel>
      {/* The screen scrolls to this field when it gets the focus. */}
      <TandryTextInput
        autoFocus
        value={editor.name}
        onChangeText={editor.setName}
        maxLength={80}
        placeholder={t('Tên tài khoản')}
        accessibilityLabel={t('Tên tài khoản')}
      />
      <FieldLabel>{t('Loại tài khoản')}</FieldLabel>
      <View accessibilityRole="radiogroup" style={styles.kinds}>
        {walletKinds.map(({ kind, label }) => (
          <ChoiceChip
            key={kind}
            label={t(label)}
            checked={kind === editor.kind}
            onPress={() => editor.setKind(kind)}
          />
        ))}
      </View>
      <FieldLabel>{t('Tiền tệ')}</FieldLabel>
      <TandryTextInput
        value={editor.currencyCode}
        onChangeText={(code) => editor.setCurrencyCode(code.toUpperCase())}
        autoCapitalize="characters"
        maxLength={3}
        placeholder="VND"
        accessibilityLabel={t('Mã tiền tệ')}
      />
      {error ? (
        <TandryText accessibilityRole="alert" accessibilityLiveRegion="polite" style={styles.error}>
          {t(error)}
        </TandryText>
      ) : null}
      <PrimaryAction
        label={t('Lưu thay đổi')}
        busy={busy === 'save' || busy === 'archive'}
        disabled={busy !== null}
        onPress={editor.save}
      />
      <DangerAction label={t('Lưu trữ tài khoản')} disabled={busy !== null} onPress={editor.archiveWallet} />
    </Surface>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    kinds: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
    error: { marginTop: 12, color: colors.danger, fontSize: 13, fontWeight: '700' },
  });
