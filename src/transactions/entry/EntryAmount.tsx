import { useRef } from 'react';
import { StyleSheet, type TextInput } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useCurrentId } from '@/src/sync/queue/currentId';
import { AmountField, useHeroSize } from '../AmountField';
import { AmountPaper, heroAmount } from '../flowKit';
import { PencilField } from '../PencilField';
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
  const { colors } = useAppTheme();
  const copy = useFigmaCopy();
  const { tx } = useTransactionCopy();
  const titleField = useRef<TextInput>(null);
  return (
    <AmountPaper
      overline={copy('amountOverline')}
      footer={
        <PencilField
          ref={titleField}
          value={title}
          onChangeText={(text) => onChange({ title: text })}
          accessibilityLabel={tx('Nội dung giao dịch')}
          placeholder={tx('Ví dụ: Ăn trưa')}
        />
      }
    >
      <AmountField
        autoFocus={startHere}
        value={amount}
        onChangeText={(text) => onChange({ amount: text })}
        currency={currency}
        ink={colors[kind]}
        accessibilityLabel={tx('Số tiền giao dịch')}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => titleField.current?.focus()}
      />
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
  const walletId = useCurrentId(accountId);
  const wallet = accounts.find(({ id }) => id === walletId)?.name ?? tx('Ví của yêu cầu gốc');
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

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    hint: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
  });
