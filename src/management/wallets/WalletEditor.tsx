import { StyleSheet, View } from 'react-native';
import { DangerAction, PrimaryAction } from '@/src/design/actionButtons';
import { useMobileStyles } from '@/src/design/appearance';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import type { MobileColors } from '@/src/design/palettes';
import { FieldLabel, Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { useManagementCopy } from '../managementCopy';
import type { WalletEditing } from './useWalletEditor';
import { walletKinds } from './walletKinds';

export function WalletEditor({ busy, error, ...editing }: WalletEditing) {
  const { styles } = useMobileStyles(makeStyles);
  const t = useManagementCopy();
  return (
    <Surface>
      <FieldLabel>{t('Tên tài khoản')}</FieldLabel>
      {/* Below all the days: the focus brings it into view. */}
      <TandryTextInput
        autoFocus
        value={editing.name}
        onChangeText={editing.setName}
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
            checked={kind === editing.kind}
            onPress={() => editing.setKind(kind)}
          />
        ))}
      </View>
      <FieldLabel>{t('Tiền tệ')}</FieldLabel>
      <TandryTextInput
        value={editing.currencyCode}
        onChangeText={(code) => editing.setCurrencyCode(code.toUpperCase())}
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
        onPress={editing.save}
      />
      <DangerAction label={t('Lưu trữ tài khoản')} disabled={busy !== null} onPress={editing.archiveWallet} />
    </Surface>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    kinds: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
    error: { marginTop: 12, color: colors.danger, fontSize: 13, fontWeight: '700' },
  });
