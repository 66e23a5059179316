import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { isTextLarge } from '@/src/design/isTextLarge';
import { getBackgroundStyle } from '@/src/design/memoizeStyle';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { FieldLabel } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput, type TandryTextInputProps } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import type { CategoryCreateRequest } from '@/src/ledger/writeRequests';
import { ChoiceField } from '../ChoiceField';
import { useManagementCopy } from '../managementCopy';
import { categoryColors, categoryIconOptions, categoryKindOptions } from './categoryOptions';

export type CategoryRequest = Required<CategoryCreateRequest>;

interface CategoryFieldsProps {
  form: CategoryRequest;
  onChange: (fields: Partial<CategoryRequest>) => void;
  nameInputProps: Pick<TandryTextInputProps, 'placeholder' | 'autoCapitalize'>;
}

export function CategoryFields({ form, onChange, nameInputProps }: CategoryFieldsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const t = useManagementCopy();
  return (
    <>
      <FieldLabel>{t('Tên danh mục')}</FieldLabel>
      <TandryTextInput
        {...nameInputProps}
        value={form.name}
        onChangeText={(name) => onChange({ name })}
        maxLength={80}
        accessibilityLabel={t('Tên danh mục')}
      />
      <FieldLabel>{t('Chọn Icon 3D Paper Art')}</FieldLabel>
      <View accessibilityRole="radiogroup" style={styles.icons}>
        {categoryIconOptions.map(({ id, label }) => {
          const isSelected = id === form.icon;
          return (
            <AccessiblePressable
              key={id}
              accessibilityRole="radio"
              accessibilityState={{ checked: isSelected }}
              accessibilityLabel={label}
              onPress={() => onChange({ icon: id })}
              style={[styles.icon, isTextLarge() && styles.wideIcon, isSelected && styles.selectedIcon]}
            >
              <View style={styles.badge}>
                <PaperArt id={id} style={styles.image} />
              </View>
              <TandryText numberOfLines={1} style={[styles.caption, isSelected && styles.selectedCaption]}>
                {label}
              </TandryText>
            </AccessiblePressable>
          );
        })}
      </View>
      <ChoiceField
        label={t('Áp dụng cho')}
        options={categoryKindOptions.map(({ value, label }) => ({ id: value, name: t(label) }))}
        selectedId={form.kind}
        onChoose={(kind) => onChange({ kind })}
      />
      <FieldLabel>{t('Màu sắc')}</FieldLabel>
      <View accessibilityRole="radiogroup" style={styles.colors}>
        {categoryColors.map((color) => (
          <AccessiblePressable
            key={color}
            accessibilityRole="radio"
            accessibilityState={{ checked: color === form.color }}
            accessibilityLabel={t('colorOption', { color })}
            onPress={() => onChange({ color })}
            style={[styles.color, getBackgroundStyle(color), color === form.color && styles.selectedColor]}
          />
        ))}
      </View>
    </>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    icons: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 6 },
    icon: {
      width: '25%',
      alignItems: 'center',
      gap: 4,
      paddingVertical: 8,
      paddingHorizontal: 2,
      borderRadius: 16,
      borderWidth: 1.5,
      borderColor: 'transparent',
    },
    wideIcon: { width: '33%' },
    selectedIcon: { borderColor: colors.primaryOutline, backgroundColor: colors.selectedSurface },
    badge: {
      width: 52,
      height: 52,
      borderRadius: 26,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.elevated,
    },
    image: { width: 40, height: 40 },
    caption: { ...figmaType.tab, color: colors.text },
    selectedCaption: { ...figmaType.tabActive, color: colors.selectedText },
    colors: { flexDirection: 'row', flexWrap: 'wrap', gap: 12, marginBottom: 8 },
    color: { width: 44, height: 44, borderRadius: 22, borderWidth: 1, borderColor: colors.border },
    selectedColor: { borderWidth: 4, borderColor: colors.text },
  });
