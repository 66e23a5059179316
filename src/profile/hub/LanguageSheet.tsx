import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { ActionSheet } from '@/src/design/ActionSheet';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import type { Language } from '@/src/i18n/languages';
import { useTranslation } from '@/src/i18n/translator';

/** The language of this phone. The title stays in Vietnamese, for whoever landed in a language they can't read. */
export function LanguageSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  const { language, update } = useAppTheme();
  const [failed, setFailed] = useState(false);
  const choose = async (languageMode: Language) => {
    setFailed(false);
    try {
      await update({ languageMode });
      onClose();
    } catch {
      setFailed(true);
    }
  };

  const option = (languageMode: Language, label: string) => {
    const checked = language === languageMode;
    return (
      <AccessiblePressable
        accessibilityRole="radio"
        accessibilityState={{ checked }}
        onPress={() => choose(languageMode)}
        style={[styles.option, checked && styles.chosen]}
      >
        <TandryText style={[styles.label, checked && styles.chosenLabel]}>{label}</TandryText>
        {checked ? <AppIcon name="check" size={20} color={colors.selectedText} /> : null}
      </AccessiblePressable>
    );
  };

  return (
    <ActionSheet title="Chọn ngôn ngữ" visible={visible} onClose={onClose}>
      <View accessibilityRole="radiogroup" style={styles.options}>
        {option('vi', t('Tiếng Việt'))}
        {option('en', 'English')}
      </View>
      {failed ? (
        <TandryText accessibilityRole="alert" style={styles.failed}>
          {t('Chưa lưu được ngôn ngữ. Hãy thử lại.')}
        </TandryText>
      ) : null}
    </ActionSheet>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    options: { gap: 8 },
    option: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      minHeight: 56,
      paddingHorizontal: 16,
      borderRadius: 16,
    },
    chosen: { backgroundColor: colors.selectedSurface },
    label: { ...figmaType.bodyStrong, color: colors.text },
    chosenLabel: { color: colors.selectedText },
    failed: { ...figmaType.bodySmall, marginTop: 12, color: colors.danger },
  });
