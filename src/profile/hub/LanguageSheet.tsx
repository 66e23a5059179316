/*
 * Shows a sheet with two languages to choose from. The current language comes from the app's theme
 * settings, and a choice is written back there through `update`. The sheet closes when the change
 * has been made, or stays open with an error message so that the user can try again.
 */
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

/** Lets the user choose the app's language. */
export function LanguageSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  const { language, update } = useAppTheme();
  // Kept apart from the chosen language, because a failed change leaves the old language in use.
  const [hasFailed, setFailed] = useState(false);
  const chooseLanguage = async (languageMode: Language) => {
    // Removes the message of an earlier failure before the new attempt.
    setFailed(false);
    try {
      await update({ languageMode });
      // Runs only if `update` succeeds. If it fails, the sheet must stay open, since the message
      // is shown inside it.
      onClose();
    } catch {
      setFailed(true);
    }
  };

  const renderOption = (languageMode: Language, label: string) => {
    // Compares with the language in use and not with the last one pressed, so the check mark moves
    // only when the setting really changes.
    const isChecked = language === languageMode;
    return (
      <AccessiblePressable
        accessibilityRole="radio"
        accessibilityState={{ checked: isChecked }}
        onPress={() => chooseLanguage(languageMode)}
        style={[styles.option, isChecked && styles.chosen]}
      >
        <TandryText style={[styles.label, isChecked && styles.chosenLabel]}>{label}</TandryText>
        {isChecked ? <AppIcon name="check" size={20} color={colors.selectedText} /> : null}
      </AccessiblePressable>
    );
  };

  // `English` isn't translated, so people who can't read Vietnamese can find it while the app is
  // in Vietnamese.
  return (
    <ActionSheet title="Chọn ngôn ngữ" visible={visible} onClose={onClose}>
      <View accessibilityRole="radiogroup" style={styles.options}>
        {renderOption('vi', t('Tiếng Việt'))}
        {renderOption('en', 'English')}
      </View>
      {hasFailed ? (
        <TandryText accessibilityRole="alert" style={styles.failed}>
          {t('Chưa lưu được ngôn ngữ. Hãy thử lại.')}
        </TandryText>
      ) : null}
    </ActionSheet>
  );
}

/**
 * `chosen` and `chosenLabel` come last in their style arrays, so their colors override the normal
 * ones. Both options have the same minimum height, with or without the check mark.
 */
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
