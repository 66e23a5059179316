/*
 * Lets the user choose the display mode and the paper palette, and shows the result in a small
 * preview. Both radio groups read their selection from useAppTheme and send a press through the
 * same save function, so this screen keeps no copy of the choice. Its only own state is whether
 * the last save failed. Loading errors come from the hook and are shown separately at the top with
 * a retry button.
 */
import { type ReactNode, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { formatMoney } from '@/src/i18n/format';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon } from './AppIcon';
import { useAppTheme, useMobileStyles } from './appearance';
import type { ThemeMode } from './deviceSettings';
import { getBackgroundStyle, getTextColorStyle } from './memoizeStyle';
import { type ColorSchemeId, colorSchemeIds, colorSchemes, type MobileColors } from './palettes';
import { ReceiptSheet } from './ReceiptSheet';
import { FigmaHeader, GroupLabel } from './settingsComponents';
import { TandryScreen } from './TandryScreen';
import { TandryText } from './TandryText';
import { TransactionRow } from './TransactionRow';
import { figmaColors, figmaType } from './tokens';
import { useSingleAction } from './useSingleAction';

/**
 * Some keys are looked up by value: `light`, `dark` and `system` by theme mode, and `paper`,
 * `nomad`, `rose` and `ocean` by color scheme ID. A new mode or scheme therefore needs a text with
 * the same key in both languages. `system` is the visible label, which has to fit a third of the
 * track, while `followSystem` is what screen readers say.
 */
const textsByLanguage = {
  vi: {
    title: 'Giao diện',
    loadFailed: 'Chưa đọc được tùy chọn giao diện.',
    retry: 'Thử lại',
    mode: 'Chế độ',
    modes: 'Chế độ hiển thị',
    light: 'Sáng',
    dark: 'Tối',
    system: 'Theo máy',
    followSystem: 'Theo hệ thống',
    scheme: 'Bảng màu giấy',
    schemes: 'Bảng màu',
    saving: 'Đang lưu giao diện',
    saveFailed: 'Chưa lưu được giao diện. Hãy thử lại.',
    preview: 'Xem trước',
    lunch: 'Bữa trưa cùng nhóm',
    lunchMeta: 'Ăn uống · Ví hằng ngày',
    salary: 'Lương tháng 10',
    salaryMeta: 'Lương · Tiết kiệm',
    paper: 'Kem & mận',
    nomad: 'Cát & rêu',
    rose: 'Hồng & gỗ',
    ocean: 'Sương & biển',
  },
  en: {
    title: 'Appearance',
    loadFailed: 'Appearance settings could not be loaded.',
    retry: 'Retry',
    mode: 'Mode',
    modes: 'Display mode',
    light: 'Light',
    dark: 'Dark',
    system: 'System',
    followSystem: 'System',
    scheme: 'Paper palette',
    schemes: 'Color palette',
    saving: 'Saving appearance',
    saveFailed: 'Appearance could not be saved. Try again.',
    preview: 'Preview',
    lunch: 'Team lunch',
    lunchMeta: 'Food · Daily wallet',
    salary: 'October salary',
    salaryMeta: 'Salary · Savings',
    paper: 'Cream & plum',
    nomad: 'Sand & moss',
    rose: 'Pink & wood',
    ocean: 'Mist & sea',
  },
};

/**
 * The order of the options in the track, from left to right.
 */
const themeModes: ThemeMode[] = ['light', 'dark', 'system'];

/** Settings for the theme and color scheme of this device. Changes are saved immediately. */
export function AppearanceScreen() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language, themeMode, colorSchemeId, update, ready, error, retry, saving } = useAppTheme();
  const text = textsByLanguage[language];
  const { run } = useSingleAction();
  // Covers saving only. `error` from useAppTheme stands for settings that could not be read.
  const [failed, setFailed] = useState(false);
  // Both groups stay locked until the settings are loaded, so a press can't replace a stored
  // choice that isn't known yet. They are also locked after a loading error, until a retry
  // succeeds, and while a choice is being saved.
  const disabled = !ready || error || saving;
  // The selected option is always white, so its text needs a color of the light theme.
  const textColorOnWhite = colorSchemes[colorSchemeId].light.primaryOutline;

  // Sends only the setting that was pressed. Choosing dark calls `update({ themeMode: 'dark' })`
  // and leaves the color scheme out. Both groups use the key "choose", so they count as the same
  // action for `run`.
  const saveAppearanceChoice = (choice: { themeMode: ThemeMode } | { colorSchemeId: ColorSchemeId }) =>
    run('choose', async () => {
      // Removes the message of an earlier failure before trying again. A rejected update is caught
      // here and becomes the alert below the cards, so the action itself still completes.
      setFailed(false);
      await update(choice).catch(() => setFailed(true));
    });

  // The status view is rendered even when it is empty. Screen readers announce changes inside a
  // live region, so the region has to exist before the spinner or the message appears in it. The
  // preview rows use the current palette and language, and therefore change with the choice. Their
  // amounts are formatted as positive numbers, with the sign put in front by hand.
  return (
    <TandryScreen>
      <FigmaHeader title={text.title} />
      {error ? (
        <View accessibilityRole="alert" style={styles.loadError}>
          <TandryText style={styles.errorText}>{text.loadFailed}</TandryText>
          <AccessiblePressable onPress={retry} style={styles.retry}>
            <TandryText style={styles.retryLabel}>{text.retry}</TandryText>
          </AccessiblePressable>
        </View>
      ) : null}

      <Section label={text.mode}>
        <View accessibilityRole="radiogroup" accessibilityLabel={text.modes} style={styles.track}>
          {themeModes.map((mode) => {
            // Compares with the stored mode, not with the theme that results from it. If "system"
            // is chosen on a dark device, only "system" is selected and "dark" is not.
            const isSelected = mode === themeMode;
            // The option is only 40 high, so AccessiblePressable adds 4 of touch space above and
            // below to reach 48. `clipFeedback` is off because the shadow of the selected option
            // lies outside its edges and would be cut off. In the label, the later color replaces
            // the muted one.
            return (
              <AccessiblePressable
                key={mode}
                onPress={() => saveAppearanceChoice({ themeMode: mode })}
                disabled={disabled}
                accessibilityRole="radio"
                accessibilityLabel={mode === 'system' ? text.followSystem : text[mode]}
                accessibilityState={{ checked: isSelected }}
                clipFeedback={false}
                style={[styles.mode, isSelected && styles.selectedMode]}
              >
                <TandryText
                  style={[
                    styles.modeLabel,
                    isSelected && [styles.selectedModeLabel, getTextColorStyle(textColorOnWhite)],
                  ]}
                >
                  {text[mode]}
                </TandryText>
              </AccessiblePressable>
            );
          })}
        </View>
      </Section>

      <Section label={text.scheme}>
        <View accessibilityRole="radiogroup" accessibilityLabel={text.schemes} style={styles.schemes}>
          {colorSchemeIds.map((id) => (
            <ColorSchemeCard
              key={id}
              id={id}
              caption={text[id]}
              isSelected={id === colorSchemeId}
              disabled={disabled}
              onPress={() => saveAppearanceChoice({ colorSchemeId: id })}
            />
          ))}
        </View>
      </Section>

      <View accessibilityLiveRegion="polite" style={styles.status}>
        {saving ? (
          <ActivityIndicator color={colors.link} accessibilityLabel={text.saving} style={styles.spinner} />
        ) : null}
        {failed ? (
          <TandryText accessibilityRole="alert" style={[styles.errorText, styles.saveFailed]}>
            {text.saveFailed}
          </TandryText>
        ) : null}
      </View>

      <Section label={text.preview}>
        <ReceiptSheet style={styles.preview}>
          <TransactionRow
            tile={<AppIcon name="silverware-fork-knife" size={20} color={colors.text} />}
            tileColor={colors.pocketCoral}
            title={text.lunch}
            meta={text.lunchMeta}
            amount={`−${formatMoney(85_000, language, 'VND')}`}
            amountColor={colors.expense}
          />
          <TransactionRow
            tile={<AppIcon name="cash" size={20} color={colors.text} />}
            tileColor={colors.pocketMint}
            title={text.salary}
            meta={text.salaryMeta}
            amount={`+${formatMoney(12_000_000, language, 'VND')}`}
            amountColor={colors.income}
          />
        </ReceiptSheet>
      </Section>
    </TandryScreen>
  );
}

/**
 * A group label with its content below. The margin above separates it from the previous section.
 */
function Section({ label, children }: { label: string; children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.section}>
      <GroupLabel>{label}</GroupLabel>
      {children}
    </View>
  );
}

interface ColorSchemeCardProps {
  id: ColorSchemeId;
  /**
   * The translated description under the name. Screen readers get the name of the scheme instead.
   */
  caption: string;
  isSelected: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * One palette option. The sample shows the colors of the card's own scheme, while the border and
 * the badge of a selected card use the colors of the active one.
 */
function ColorSchemeCard({ id, caption, isSelected, disabled, onPress }: ColorSchemeCardProps) {
  const { colors, styles, theme } = useMobileStyles(makeStyles);
  // `theme` is the key of the light or dark variant. With "dark", `sample` is
  // `colorSchemes[id].dark`, so all cards show their colors for the theme that is in use now.
  const { name, [theme]: sample } = colorSchemes[id];
  // The sample is hidden from screen readers because it only repeats the choice as colors.
  // Selection is shown by both a thicker border and a check mark, so it doesn't depend on color
  // alone.
  return (
    <AccessiblePressable
      onPress={onPress}
      disabled={disabled}
      accessibilityRole="radio"
      accessibilityLabel={name}
      accessibilityState={{ checked: isSelected }}
      style={[styles.scheme, isSelected && styles.selectedScheme]}
    >
      <View aria-hidden style={[styles.sample, getBackgroundStyle(sample.canvas)]}>
        <View style={[styles.bar, getBackgroundStyle(sample.primary)]} />
        <View style={[styles.swatch, getBackgroundStyle(sample.pocketCoral)]} />
        <View style={[styles.swatch, getBackgroundStyle(sample.pocketMint)]} />
      </View>
      <View style={styles.schemeFooter}>
        <View style={styles.schemeTexts}>
          <TandryText style={styles.schemeName}>{id === 'paper' ? 'TanDry' : name}</TandryText>
          <TandryText style={styles.schemeCaption}>{caption}</TandryText>
        </View>
        {isSelected ? (
          <View style={styles.badge}>
            <AppIcon name="check" size={14} color={colors.onPrimary} />
          </View>
        ) : null}
      </View>
    </AccessiblePressable>
  );
}

/**
 * The scheme cards are white in all themes, so their texts use the fixed `figmaColors` and not the
 * palette, whose text color could be too light. Two cards of 47.5% and a gap of 12 fit in one row
 * from a width of 240, and `flexGrow` fills the rest. Border and padding add up to 13 in both
 * states (1 + 12 and 2 + 11), so selecting a card doesn't move its content.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    loadError: { marginTop: 24, padding: 14, borderRadius: 12, backgroundColor: colors.dangerSurface },
    errorText: { ...figmaType.bodyStrong, color: colors.danger },
    retry: { minHeight: 52, justifyContent: 'center' },
    retryLabel: { ...figmaType.bodyStrong, color: colors.link },

    section: { gap: 10, marginTop: 24 },
    track: { flexDirection: 'row', padding: 4, borderRadius: 999, backgroundColor: colors.elevated },
    mode: { flex: 1, minHeight: 40, alignItems: 'center', justifyContent: 'center', borderRadius: 999 },
    // The background is white in all themes.
    selectedMode: {
      backgroundColor: '#FFFFFF',
      boxShadow: [{ offsetX: 0, offsetY: 2, blurRadius: 6, color: '#3021331F' }],
    },
    modeLabel: { ...figmaType.button, fontWeight: '600', color: colors.muted, textAlign: 'center' },
    selectedModeLabel: { fontWeight: '800' },

    schemes: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
    scheme: {
      flexBasis: '47.5%',
      flexGrow: 1,
      gap: 10,
      padding: 12,
      borderRadius: 18,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: '#FFFFFF',
    },
    // The padding is smaller because the border is thicker.
    selectedScheme: { padding: 11, borderWidth: 2, borderColor: colors.primary },
    sample: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      height: 72,
      paddingHorizontal: 10,
      borderRadius: 12,
    },
    bar: { flex: 1, height: 44, borderRadius: 14 },
    swatch: { width: 22, height: 22, borderRadius: 11 },
    schemeFooter: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    schemeTexts: { flex: 1 },
    schemeName: { ...figmaType.bodyStrong, fontWeight: '800', color: figmaColors.text },
    schemeCaption: { color: figmaColors.muted, fontSize: 11, lineHeight: 16, fontWeight: '700' },
    badge: {
      width: 24,
      height: 24,
      borderRadius: 12,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.primary,
    },

    status: { alignItems: 'center' },
    // The spinner takes up no space, so that the content below it doesn't move.
    spinner: { position: 'absolute', top: 2 },
    saveFailed: { marginTop: 14, textAlign: 'center' },
    preview: { paddingTop: 14, paddingBottom: 18, paddingHorizontal: 16 },
  });
