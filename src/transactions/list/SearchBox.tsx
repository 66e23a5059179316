import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { IconButton } from '@/src/design/IconButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaRadii } from '@/src/design/tokens';
import { useTransactionCopy } from '../transactionCopy';

interface SearchBoxProps {
  query: string;
  onChange: (query: string) => void;
  isFilterPanelOpen: boolean;
  onToggleFilterPanel: () => void;
}

export function SearchBox({ query, onChange, isFilterPanelOpen, onToggleFilterPanel }: SearchBoxProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { tx } = useTransactionCopy();
  return (
    <View style={styles.box}>
      <AppIcon name="magnify" size={20} color={colors.muted} />
      <TandryTextInput
        autoFocus
        borderless
        value={query}
        onChangeText={onChange}
        accessibilityLabel={tx('Tìm giao dịch, danh mục hoặc ghi chú')}
        placeholder={tx('Tìm giao dịch')}
        returnKeyType="search"
        style={styles.field}
      />
      {query ? <IconButton icon="close" label={tx('Xóa tìm kiếm')} onPress={() => onChange('')} /> : null}
      <IconButton
        icon={isFilterPanelOpen ? 'filter-check-outline' : 'filter-variant'}
        label={tx(isFilterPanelOpen ? 'Ẩn bộ lọc' : 'Mở bộ lọc')}
        expanded={isFilterPanelOpen}
        onPress={onToggleFilterPanel}
      />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    box: {
      flexDirection: 'row',
      alignItems: 'center',
      paddingLeft: 16,
      borderRadius: figmaRadii.button,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.paper,
    },
    field: { flex: 1, minWidth: 1, paddingHorizontal: 10 },
  });
