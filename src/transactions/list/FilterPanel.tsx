import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import type { MobileColors } from '@/src/design/palettes';
import { FieldLabel, Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useCurrentId } from '@/src/sync/queue/currentId';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { useTransactionCopy } from '../transactionCopy';
import { type ListView, panelReset, typeMonth } from './listView';

interface FilterPanelProps {
  view: ListView;
  onChange: (change: Partial<ListView>) => void;
}

export function FilterPanel({ view, onChange }: FilterPanelProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { tx } = useTransactionCopy();
  const { accounts } = useAccounts();
  const { categories } = useTransactions();
  return (
    <Surface>
      <Choices
        label={tx('Ví')}
        any={tx('Mọi ví')}
        options={accounts}
        chosen={view.accountId}
        onChoose={(accountId) => onChange({ accountId })}
      />
      <Choices
        label={tx('Danh mục')}
        any={tx('Mọi danh mục')}
        // A deleted one stays while the list is about it, as when its pocket was pressed.
        options={categories.filter(({ id, deletedAt }) => !deletedAt || id === view.categoryId)}
        chosen={view.categoryId}
        onChoose={(categoryId) => onChange({ categoryId })}
      />
      <FieldLabel>{tx('Tháng cụ thể')}</FieldLabel>
      <TandryTextInput
        value={view.month}
        onChangeText={(month) => onChange(typeMonth(month))}
        accessibilityLabel={tx('Lọc tháng YYYY-MM')}
        placeholder={tx('YYYY-MM hoặc để trống')}
      />
      <AccessiblePressable onPress={() => onChange(panelReset)} style={styles.reset}>
        <TandryText style={styles.resetLabel}>{tx('Đặt lại bộ lọc')}</TandryText>
      </AccessiblePressable>
    </Surface>
  );
}

interface ChoicesProps {
  label: string;
  /** The choice of setting no condition. */
  any: string;
  options: { id: string; name: string }[];
  chosen: string;
  onChoose: (id: string) => void;
}

function Choices({ label, any, options, chosen, onChoose }: ChoicesProps) {
  const { styles } = useMobileStyles(makeStyles);
  const chosenId = useCurrentId(chosen);
  return (
    <>
      <FieldLabel>{label}</FieldLabel>
      <View accessibilityRole="radiogroup" accessibilityLabel={label} style={styles.choices}>
        {[{ id: '', name: any }, ...options].map(({ id, name }) => (
          <ChoiceChip key={id} label={name} checked={id === chosenId} onPress={() => onChoose(id)} />
        ))}
      </View>
    </>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    choices: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
    reset: { alignSelf: 'flex-start', justifyContent: 'center', marginTop: 8 },
    resetLabel: { ...figmaType.button, color: colors.link },
  });
