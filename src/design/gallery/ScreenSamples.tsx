/*
 * Renders a gallery of interface components, one `Sample` per section, with labels taken from the
 * `texts` prop. Callbacks that need no effect get `doNothing`, while the chips, the note inputs
 * and the sheet work on local state, which is lost when the gallery unmounts. The action sheet is
 * a sibling of the sections rather than part of one, and the button in the last section opens it.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ActionSheet } from '../ActionSheet';
import { AppIcon } from '../AppIcon';
import { DangerAction, PrimaryAction } from '../actionButtons';
import { useMobileStyles } from '../appearance';
import { ChoiceChip } from '../ChoiceChip';
import { ConnectionNotice } from '../ConnectionNotice';
import { EmptyState } from '../EmptyState';
import { FloatingAction } from '../FloatingAction';
import { IconButton } from '../IconButton';
import { MenuRow, Shortcut } from '../MenuRow';
import { MonthSwitcher } from '../MonthSwitcher';
import type { MobileColors } from '../palettes';
import { FieldLabel, SectionTitle, Surface } from '../Surface';
import { TandryText } from '../TandryText';
import { TandryTextInput } from '../TandryTextInput';
import { TopAppBar } from '../TopAppBar';
import { Sample } from './Sample';
import { doNothing, type SampleTexts } from './sampleTexts';

/**
 * Variants of a component stand side by side in one section, for example `PrimaryAction` in its
 * normal, busy and disabled form. The `name` of each `Sample` also becomes its `testID`, so
 * renaming a section changes the handle by which it can be found.
 */
export function ScreenSamples({ texts }: { texts: SampleTexts }) {
  // `makeStyles` is a `const` declared further down. That works because this line runs only on
  // rendering, after the whole module has been evaluated.
  const { styles } = useMobileStyles(makeStyles);
  // Starts closed. `onClose` and the save button inside the sheet both set it back to false;
  // pressing the `MenuRow` in the sheet leaves this state alone.
  const [sheetOpen, setSheetOpen] = useState(false);
  // Holds the index of the checked chip, so it depends on the order of the labels in the array. At
  // 0 the expense chip is checked; pressing the income chip stores 1, and the comparison `choice
  // === index` then unchecks the first. The labels serve as React keys, so the three texts must
  // differ.
  const [choice, setChoice] = useState(0);
  // Shared by the input in the Surface section and the one in the sheet, so text typed into either
  // appears in both. Closing the sheet doesn't clear it.
  const [note, setNote] = useState('');
  // The fragment adds no view of its own, so the sections become direct children of the parent's
  // layout. Among the month switchers, only `inline` gets a label handler and only `page` is
  // marked as the last month, so the three sizes also show three different states.
  return (
    <>
      <Sample name="TopAppBar">
        <TopAppBar
          title={texts.wallets}
          subtitle={texts.pocketHint}
          action={
            <IconButton
              icon="bell-outline"
              label={texts.notice}
              variant="surface"
              badge
              onPress={doNothing}
            />
          }
        />
        <TopAppBar title={texts.wallets} back={false} illustration="saveJar" />
        <TopAppBar title={texts.lunch} backDisabled />
      </Sample>
      <Sample name="IconButton" row>
        <IconButton icon="magnify" label={texts.all} onPress={doNothing} />
        <IconButton
          icon="tune-variant"
          label={texts.all}
          variant="surface"
          expanded={false}
          onPress={doNothing}
        />
        <IconButton icon="bell-outline" label={texts.notice} variant="surface" badge onPress={doNothing} />
        <View style={styles.dark}>
          <IconButton icon="close" label={texts.later} variant="onDark" onPress={doNothing} />
        </View>
      </Sample>
      <Sample name="actionButtons">
        <View>
          <PrimaryAction label={texts.save} onPress={doNothing} />
          <PrimaryAction label={texts.save} busy onPress={doNothing} />
          <PrimaryAction label={texts.save} disabled onPress={doNothing} />
          <DangerAction label={texts.remove} onPress={doNothing} />
        </View>
      </Sample>
      <Sample name="ChoiceChip" row>
        <View accessibilityRole="radiogroup" style={styles.choices}>
          {[texts.expense, texts.income, texts.month].map((label, index) => (
            <ChoiceChip
              key={label}
              label={label}
              checked={choice === index}
              onPress={() => setChoice(index)}
              disabled={index === 2}
            />
          ))}
        </View>
      </Sample>
      <Sample name="Surface">
        <Surface>
          <TandryText>{texts.explanation}</TandryText>
        </Surface>
        <Surface peach>
          <TandryText>{texts.explanation}</TandryText>
        </Surface>
        <View>
          <SectionTitle title={texts.wallets} action={texts.all} onAction={doNothing} />
          <FieldLabel>{texts.note}</FieldLabel>
          <TandryTextInput accessibilityLabel={texts.note} value={note} onChangeText={setNote} />
        </View>
      </Sample>
      <Sample name="MenuRow">
        <View>
          <MenuRow
            title={texts.wallets}
            description={texts.pocketHint}
            icon="wallet-outline"
            onPress={doNothing}
          />
          <MenuRow title={texts.salary} illustration="salary" onPress={doNothing} />
        </View>
        <View style={styles.choices}>
          <Shortcut label={texts.wallets} symbol="✦" onPress={doNothing} />
          <Shortcut label={texts.salary} symbol={<AppIcon name="cash" />} onPress={doNothing} />
          <Shortcut label={texts.archive} symbol={<AppIcon name="archive-outline" />} onPress={doNothing} />
        </View>
      </Sample>
      <Sample name="MonthSwitcher">
        {(['inline', 'calendar', 'page'] as const).map((size) => (
          <MonthSwitcher
            key={size}
            size={size}
            label={texts.month}
            onPrev={doNothing}
            onNext={doNothing}
            onLabel={size === 'inline' ? doNothing : undefined}
            prevLabel={texts.later}
            nextLabel={texts.later}
            isLastMonth={size === 'page'}
          />
        ))}
      </Sample>
      <Sample name="ConnectionNotice">
        <View>
          <ConnectionNotice hasData onRetry={doNothing} />
          <ConnectionNotice hasData={false} onRetry={doNothing} />
        </View>
      </Sample>
      <Sample name="EmptyState">
        <EmptyState
          title={texts.empty}
          description={texts.emptyHint}
          action={texts.pocket}
          onAction={doNothing}
        />
        <EmptyState title={texts.empty} description={texts.emptyHint} symbol="✓" />
      </Sample>
      <Sample name="FloatingAction">
        <View style={styles.page}>
          <FloatingAction label={texts.expense} onPress={doNothing} />
        </View>
        <View style={styles.page}>
          <FloatingAction label={texts.expense} iconOnly onPress={doNothing} />
        </View>
      </Sample>
      <Sample name="ActionSheet">
        <PrimaryAction label="ActionSheet" onPress={() => setSheetOpen(true)} />
      </Sample>
      <ActionSheet title={texts.wallets} visible={sheetOpen} onClose={() => setSheetOpen(false)}>
        <MenuRow title={texts.wallet} description={texts.food} icon="wallet-outline" onPress={doNothing} />
        <FieldLabel>{texts.note}</FieldLabel>
        <TandryTextInput accessibilityLabel={texts.note} value={note} onChangeText={setNote} />
        <PrimaryAction label={texts.save} onPress={() => setSheetOpen(false)} />
      </ActionSheet>
    </>
  );
}

/**
 * `dark` puts a `camera` colored background behind the `onDark` icon button. `page` gives each
 * floating button its own bordered box, 170 high, so the two examples stay apart. `choices` lets
 * chips and shortcuts wrap when the width runs out.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    dark: { borderRadius: 16, backgroundColor: colors.camera },
    choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    page: { height: 170, borderRadius: 18, borderWidth: 1, borderColor: colors.border },
  });
