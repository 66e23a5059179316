import { useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { useFitFontSize } from '@/src/design/fitFontSize';
import {
  FieldDivider,
  FieldOverline,
  FieldRow,
  PaperCard,
  TypeTile,
} from '@/src/design/managementComponents';
import { formatMoneyInput } from '@/src/design/moneyInput';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { routes } from '@/src/design/routes';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { FlatField, TandryTextInput } from '@/src/design/TandryTextInput';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType } from '@/src/design/tokens';
import { useBlockBackButton } from '@/src/design/useBlockBackButton';
import { useSingleAction } from '@/src/design/useSingleAction';
import { WholeAmountsHint } from '@/src/design/WholeAmountsHint';
import { getSaveErrorMessage } from '@/src/i18n/saveErrorMessage';
import { requireOwner } from '@/src/session/requireOwner';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';
import { useManagementCopy, useMgmtCopy } from '../managementCopy';
import { checkNewWallet, type NewWalletForm } from './checkNewWallet';
import { walletKinds } from './walletKinds';

export const NewAccountScreen = requireOwner(function NewAccountScreen() {
  const { styles } = useMobileStyles(makeStyles);
  const managementTexts = useMgmtCopy();
  const t = useManagementCopy();
  const router = useRouter();
  const transactionFormParams = useLocalSearchParams();
  const { create } = useAccounts();
  const { busy, run } = useSingleAction();
  useBlockBackButton(busy !== null);
  const [form, setForm] = useState<NewWalletForm>({
    name: '',
    kind: 'cash',
    currencyCode: 'VND',
    openingBalance: '0',
  });
  const [error, setError] = useState<string | null>(null);
  const fontSize = useFitFontSize(formatMoneyInput(form.openingBalance), figmaType.amountHero.fontSize, 44);
  const changeFields = (fields: Partial<NewWalletForm>) =>
    setForm((previous) => ({ ...previous, ...fields }));

  const createWallet = () =>
    run('create', async () => {
      const checkedForm = checkNewWallet(form);
      setError(checkedForm.request ? null : checkedForm.errorMessage);
      if (!checkedForm.request) return null;
      try {
        await create(checkedForm.request);
      } catch (failure) {
        if (!isOfflineQueuedError(failure)) {
          setError(
            getSaveErrorMessage(failure, 'Không tạo được tài khoản. Hãy kiểm tra kết nối và thử lại.'),
          );
          return null;
        }
      }
      // Returns to the previous form if the user was creating a transaction.
      router.dismissTo(
        transactionFormParams.kind
          ? { pathname: routes.newTransaction, params: transactionFormParams }
          : routes.home,
      );
      return 'left';
    });

  return (
    <TandryScreen>
      <TopAppBar title={managementTexts.walletNew} backDisabled={busy !== null} />
      <View style={styles.column}>
        <ReceiptSheet style={styles.balance}>
          <FieldOverline>{t('Số dư ban đầu')}</FieldOverline>
          <FlatField>
            <TandryTextInput
              money
              borderless
              selectTextOnFocus
              value={form.openingBalance}
              onChangeText={(openingBalance) => changeFields({ openingBalance })}
              keyboardType="number-pad"
              placeholder="0"
              accessibilityLabel={t('Số dư ban đầu')}
              style={[styles.amount, { fontSize }]}
            />
          </FlatField>
          <WholeAmountsHint currency={form.currencyCode} />
          <ReceiptDivider />
          <TandryText style={styles.note}>
            {t('Số dư này là điểm bắt đầu để TanDry tính tổng tiền hiện tại.')}
          </TandryText>
        </ReceiptSheet>
        <View style={styles.kinds}>
          <FieldOverline>{managementTexts.walletType}</FieldOverline>
          <View accessibilityRole="radiogroup" style={styles.tiles}>
            {walletKinds.map(({ kind, label, choiceIcon }) => (
              <TypeTile
                key={kind}
                icon={choiceIcon}
                label={t(label)}
                selected={kind === form.kind}
                onPress={() => changeFields({ kind })}
              />
            ))}
          </View>
        </View>
        <PaperCard>
          <FieldRow icon="wallet-outline" label={managementTexts.walletName}>
            <TandryTextInput
              value={form.name}
              onChangeText={(name) => changeFields({ name })}
              autoCapitalize="words"
              maxLength={80}
              placeholder={t('Ví dụ: Ví hàng ngày')}
              accessibilityLabel={t('Tên tài khoản')}
            />
          </FieldRow>
          <FieldDivider />
          <FieldRow icon="cash" label={t('Tiền tệ')}>
            <TandryTextInput
              value={form.currencyCode}
              onChangeText={(code) => changeFields({ currencyCode: code.toUpperCase() })}
              autoCapitalize="characters"
              maxLength={3}
              placeholder="VND"
              accessibilityLabel={t('Mã tiền tệ')}
            />
          </FieldRow>
        </PaperCard>
        {error ? (
          <TandryText accessibilityRole="alert" accessibilityLiveRegion="polite" style={styles.error}>
            {t(error)}
          </TandryText>
        ) : null}
        <FigmaButton
          label={managementTexts.createWallet}
          icon="check"
          fullWidth
          busy={busy !== null}
          onPress={createWallet}
        />
      </View>
    </TandryScreen>
  );
});

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 20 },
    balance: { alignItems: 'center', paddingTop: 20, paddingBottom: 24, paddingHorizontal: 20 },
    amount: { ...figmaType.amountHero, alignSelf: 'stretch', textAlign: 'center' },
    note: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    kinds: { gap: 12 },
    tiles: { flexDirection: 'row', justifyContent: 'space-between' },
    error: { ...figmaType.bodyStrong, color: colors.danger },
  });
