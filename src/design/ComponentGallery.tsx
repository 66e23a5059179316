/*
 * Shows the component samples below a row of switches for palette, theme and language. A switch
 * calls `update` from useAppTheme, and the samples then follow the new setting. These are the
 * app's own appearance settings, not a local copy for the gallery.
 */
import { StyleSheet, View } from 'react-native';
import { useAppTheme } from './appearance';
import { ChoiceChip } from './ChoiceChip';
import { BasicSamples } from './gallery/BasicSamples';
import { FormSamples } from './gallery/FormSamples';
import { InputSamples } from './gallery/InputSamples';
import { ScreenSamples } from './gallery/ScreenSamples';
import { sampleTexts } from './gallery/sampleTexts';
import { colorSchemeIds } from './palettes';
import { TandryScreen } from './TandryScreen';
import { TopAppBar } from './TopAppBar';

/** A screen for developers that shows all design components. */
export function ComponentGallery() {
  const { language, theme, colorSchemeId, update } = useAppTheme();
  // Three groups in one flat list, where each entry carries the partial setting that its press
  // sends. The label is also the React key, so it must be unique across all groups. `as const`
  // keeps "light" or "vi" as exact types, which `update` needs. The theme is compared with the one
  // in use, so an option is checked even if the mode is "system".
  const appearanceOptions = [
    ...colorSchemeIds.map((id) => ({
      label: id,
      checked: id === colorSchemeId,
      choice: { colorSchemeId: id },
    })),
    ...(['light', 'dark'] as const).map((themeMode) => ({
      label: themeMode,
      checked: themeMode === theme,
      choice: { themeMode },
    })),
    ...(['vi', 'en'] as const).map((languageMode) => ({
      label: languageMode,
      checked: languageMode === language,
      choice: { languageMode },
    })),
  ];
  return (
    <TandryScreen>
      <TopAppBar title="Gallery" />
      <View style={styles.choices}>
        {appearanceOptions.map(({ label, checked, choice }) => (
          <ChoiceChip key={label} label={label} checked={checked} onPress={() => update(choice)} />
        ))}
      </View>
      <BasicSamples texts={sampleTexts[language]} />
      <InputSamples texts={sampleTexts[language]} />
      <ScreenSamples texts={sampleTexts[language]} />
      <FormSamples texts={sampleTexts[language]} />
    </TandryScreen>
  );
}

const styles = StyleSheet.create({
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
