import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { formatMoneyInput } from '@/src/design/moneyInput';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import type { ReceiptLineItem } from '../../parser/receiptTypes';
import { LineRow } from './LineRow';

interface ReceiptLineEditorProps {
  items: ReceiptLineItem[];
  onChange: (items: ReceiptLineItem[]) => void;
  /** The currency that is shown after each amount. Null for Vietnamese dong. */
  currencyCode: string | null;
  /** The total of the whole receipt. It is compared with the sum of the items. */
  receiptTotal?: number | null;
}

const emptyItem: ReceiptLineItem = { name: '', quantity: 1, unitPrice: 0, total: 0, confidence: 1 };

export function ReceiptLineEditor({
  items,
  onChange,
  currencyCode,
  receiptTotal = null,
}: ReceiptLineEditorProps) {
  const { styles } = useMobileStyles(makeStyles);
  const [addedIndex, setAddedIndex] = useState<number | null>(null);
  const formatAmount = (amount: number) =>
    currencyCode
      ? `${formatMoneyInput(String(Math.round(amount)))} ${currencyCode}`
      : formatMoney(amount, 'vi', 'VND');
  const itemsTotal = items.reduce((all, { total }) => all + total, 0);

  return (
    <View style={styles.editor}>
      <View style={styles.heading}>
        <Overline>{['Món trong hoá đơn', ...(items.length ? [items.length] : [])].join(' · ')}</Overline>
        {items.length ? <TandryText style={styles.muted}>Chạm để sửa</TandryText> : null}
      </View>
      {items.length ? null : (
        <TandryText style={styles.muted}>Chưa đọc được chi tiết sản phẩm. Bạn có thể thêm món.</TandryText>
      )}
      {items.map((item, index) => (
        <View key={`${items.length}-${index}`}>
          {index > 0 ? <ReceiptDivider /> : null}
          <LineRow
            item={item}
            index={index}
            currencyCode={currencyCode}
            money={formatAmount}
            startOpen={index === addedIndex}
            onChange={(changed) =>
              onChange(items.map((old, otherIndex) => (otherIndex === index ? changed : old)))
            }
            onRemove={() => {
              setAddedIndex(null);
              onChange(items.filter((_, otherIndex) => otherIndex !== index));
            }}
          />
        </View>
      ))}
      <FigmaButton
        label="Thêm món"
        icon="plus"
        variant="text"
        size="medium"
        style={styles.add}
        onPress={() => {
          setAddedIndex(items.length);
          onChange([...items, emptyItem]);
        }}
      />
      {items.length ? (
        <>
          <ReceiptDivider />
          <View style={styles.sum}>
            <TandryText style={styles.muted}>Cộng các món</TandryText>
            <TandryText style={styles.amount}>{formatAmount(itemsTotal)}</TandryText>
          </View>
          {receiptTotal ? (
            <TotalComparison differenceFromTotal={Math.abs(receiptTotal - itemsTotal)} money={formatAmount} />
          ) : null}
        </>
      ) : null}
    </View>
  );
}

function TotalComparison({
  differenceFromTotal,
  money,
}: {
  differenceFromTotal: number;
  money: (amount: number) => string;
}) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const isTotalMatching = differenceFromTotal <= 1;
  const textColor = isTotalMatching ? colors.success : colors.warning;
  return (
    <View style={[styles.check, isTotalMatching ? styles.matching : styles.differing]}>
      <AppIcon
        name={isTotalMatching ? 'check-circle-outline' : 'alert-circle-outline'}
        size={18}
        color={textColor}
      />
      <TandryText style={[styles.checkText, { color: textColor }]}>
        {isTotalMatching
          ? 'Khớp với tổng tiền hoá đơn'
          : `Lệch ${money(differenceFromTotal)} so với tổng tiền. Hãy đối chiếu ảnh.`}
      </TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    editor: { gap: 4 },
    heading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', minHeight: 24 },
    muted: { ...figmaType.bodySmall, color: colors.muted },
    add: { alignSelf: 'flex-start', paddingHorizontal: 0 },
    sum: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingTop: 12,
      paddingBottom: 4,
    },
    amount: { ...figmaType.amountRow, color: colors.text },
    check: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      paddingVertical: 8,
      paddingHorizontal: 12,
      borderRadius: 12,
    },
    matching: { backgroundColor: colors.successSurface },
    differing: { backgroundColor: colors.warningSurface },
    checkText: { ...figmaType.captionStrong, flex: 1 },
  });
