import { useRef } from 'react';
import { StyleSheet, type TextInput, type TextStyle, useWindowDimensions, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { fittingSize } from '@/src/design/fittingSize';
import { formatMoneyInput } from '@/src/design/moneyInput';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { AmountPaper, heroAmount } from '../flowKit';
import { useFigmaCopy, useTransactionCopy } from '../transactionCopy';
import type { EntryKind, EntryTexts } from './entryRules';

interface EntryAmountProps {
  kind: EntryKind;
  /** Of the wallet that pays or is paid. */
  currency: string;
  amount: string;
  title: string;
  onChange: (change: Partial<EntryTexts>) => void;
  /** Opens the keyboard on the amount. */
  startHere: boolean;
}

export function EntryAmount({ kind, currency, amount, title, onChange, startHere }: EntryAmountProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const copy = useFigmaCopy();
  const { tx } = useTransactionCopy();
  const { language } = useAppTheme();
  const sign = currencySign(currency, language);
  const size = useHeroSize(`${formatMoneyInput(amount)} ${sign}`);
  const titleField = useRef<TextInput>(null);
  const ink = amount ? colors[kind] : colors.muted;
  return (
    <AmountPaper
      overline={copy('amountOverline')}
      footer={
        <View style={styles.titleRow}>
          <AppIcon name="pencil-outline" size={18} color={colors.muted} />
          <TandryTextInput
            ref={titleField}
            borderless
            value={title}
            onChangeText={(text) => onChange({ title: text })}
            accessibilityLabel={tx('Nội dung giao dịch')}
            placeholder={tx('Ví dụ: Ăn trưa')}
            returnKeyType="done"
            style={styles.title}
          />
        </View>
      }
    >
      <View style={styles.amountRow}>
        <TandryTextInput
          money
          borderless
          autoFocus={startHere}
          keyboardType="number-pad"
          value={amount}
          onChangeText={(text) => onChange({ amount: text })}
          accessibilityLabel={tx('Số tiền giao dịch')}
          placeholder="0"
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => titleField.current?.focus()}
          style={[heroAmount, styles.amount, { fontSize: size }]}
        />
        <TandryText style={[heroAmount, { fontSize: size, color: ink }]}>{sign}</TandryText>
      </View>
    </AmountPaper>
  );
}

/** An entry that was sent before and must be sent again as it was. */
export function PinnedAmount({ request }: { request: TransactionCreateRequest }) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const copy = useFigmaCopy();
  const { tx } = useTransactionCopy();
  const { accounts } = useAccounts();
  const { amount, kind, accountId } = request;
  const text = formatMoney(amount, language, 'VND');
  const size = useHeroSize(text);
  const wallet = accounts.find(({ id }) => id === accountId)?.name ?? tx('Ví của yêu cầu gốc');
  return (
    <AmountPaper overline={copy('amountOverline')}>
      <TandryText style={[heroAmount, { fontSize: size }]}>{text}</TandryText>
      <TandryText style={styles.hint}>
        {tx(
          'Thử lại sẽ giữ nguyên ví, danh mục, thời gian và số tiền để không tạo giao dịch trùng. Hoàn tất yêu cầu này trước khi sửa giao dịch.',
        )}
      </TandryText>
      <TandryText style={styles.hint}>
        {`${wallet} · ${tx(kind === 'expense' ? 'Khoản chi' : 'Khoản thu')}`}
      </TandryText>
    </AmountPaper>
  );
}

/** "₫", as it stands beside an amount. */
const currencySign = (currency: string, language: Language) =>
  formatMoney(0, language, currency).replace(/[\d.,\s]/g, '');

/** The largest size at which the amount fits on its paper. */
function useHeroSize(text: string): number {
  const { width } = useWindowDimensions();
  return fittingSize(text, heroAmount.fontSize, Math.min(width, 720) - 96);
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    amountRow: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 8,
      maxWidth: '100%',
      borderBottomWidth: 2,
      borderColor: colors.border,
    },
    // As wide as what is in it; a browser would make room for twenty letters.
    amount: { flexShrink: 1, minWidth: 28, textAlign: 'right', ...({ fieldSizing: 'content' } as TextStyle) },
    titleRow: { flexDirection: 'row', alignItems: 'center', gap: 10, alignSelf: 'stretch' },
    title: { ...figmaType.bodyStrong, flex: 1, minWidth: 1, paddingHorizontal: 0 },
    hint: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
  });
