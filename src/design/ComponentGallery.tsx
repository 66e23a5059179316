import { StyleSheet, View } from 'react-native';
import { useAppTheme } from './appearance';
import { ChoiceChip } from './ChoiceChip';
import { PaperSamples } from './gallery/BasicSamples';
import { KitSamples } from './gallery/FormSamples';
import { InputSamples } from './gallery/InputSamples';
import { ShellSamples } from './gallery/ScreenSamples';
import { words } from './gallery/sampleTexts';
import { colorSchemeIds } from './palettes';
import { TandryScreen } from './TandryScreen';
import { TopAppBar } from './TopAppBar';

/** Every component in every state, for whoever works on the look. */
export function Gallery() {
  const { language, theme, colorSchemeId, update } = useAppTheme();
  const choices = [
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
        {choices.map(({ label, checked, choice }) => (
          <ChoiceChip key={label} label={label} checked={checked} onPress={() => update(choice)} />
        ))}
      </View>
      <PaperSamples words={words[language]} />
      <InputSamples words={words[language]} />
      <ShellSamples words={words[language]} />
      <KitSamples words={words[language]} />
    </TandryScreen>
  );
}

const styles = StyleSheet.create({
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
