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
import { nothing, type Words } from './sampleTexts';

export function ShellSamples({ words }: { words: Words }) {
  const { styles } = useMobileStyles(makeStyles);
  const [sheetOpen, setSheetOpen] = useState(false);
  const [choice, setChoice] = useState(0);
  const [note, setNote] = useState('');
  return (
    <>
      <Sample name="TopAppBar">
        <TopAppBar
          title={words.wallets}
          subtitle={words.pocketHint}
          action={
            <IconButton icon="bell-outline" label={words.notice} variant="surface" badge onPress={nothing} />
          }
        />
        <TopAppBar title={words.wallets} back={false} illustration="saveJar" />
        <TopAppBar title={words.lunch} backDisabled />
      </Sample>
      <Sample name="IconButton" row>
        <IconButton icon="magnify" label={words.all} onPress={nothing} />
        <IconButton
          icon="tune-variant"
          label={words.all}
          variant="surface"
          expanded={false}
          onPress={nothing}
        />
        <IconButton icon="bell-outline" label={words.notice} variant="surface" badge onPress={nothing} />
        <View style={styles.dark}>
          <IconButton icon="close" label={words.later} variant="onDark" onPress={nothing} />
        </View>
      </Sample>
      <Sample name="actions">
        <View>
          <PrimaryAction label={words.save} onPress={nothing} />
          <PrimaryAction label={words.save} busy onPress={nothing} />
          <PrimaryAction label={words.save} disabled onPress={nothing} />
          <DangerAction label={words.remove} onPress={nothing} />
        </View>
      </Sample>
      <Sample name="ChoiceChip" row>
        <View accessibilityRole="radiogroup" style={styles.choices}>
          {[words.expense, words.income, words.month].map((label, index) => (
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
          <TandryText>{words.explanation}</TandryText>
        </Surface>
        <Surface peach>
          <TandryText>{words.explanation}</TandryText>
        </Surface>
        <View>
          <SectionTitle title={words.wallets} action={words.all} onAction={nothing} />
          <FieldLabel>{words.note}</FieldLabel>
          <TandryTextInput accessibilityLabel={words.note} value={note} onChangeText={setNote} />
        </View>
      </Sample>
      <Sample name="MenuRow">
        <View>
          <MenuRow
            title={words.wallets}
            description={words.pocketHint}
            icon="wallet-outline"
            onPress={nothing}
          />
          <MenuRow title={words.salary} illustration="salary" onPress={nothing} />
        </View>
        <View style={styles.choices}>
          <Shortcut label={words.wallets} symbol="✦" onPress={nothing} />
          <Shortcut label={words.salary} symbol={<AppIcon name="cash" />} onPress={nothing} />
          <Shortcut label={words.archive} symbol={<AppIcon name="archive-outline" />} onPress={nothing} />
        </View>
      </Sample>
      <Sample name="MonthSwitcher">
        {(['inline', 'calendar', 'page'] as const).map((size) => (
          <MonthSwitcher
            key={size}
            size={size}
            label={words.month}
            onPrev={nothing}
            onNext={nothing}
            onLabel={size === 'inline' ? nothing : undefined}
            prevLabel={words.later}
            nextLabel={words.later}
            isLast={size === 'page'}
          />
        ))}
      </Sample>
      <Sample name="ConnectionNotice">
        <View>
          <ConnectionNotice hasData onRetry={nothing} />
          <ConnectionNotice hasData={false} onRetry={nothing} />
        </View>
      </Sample>
      <Sample name="EmptyState">
        <EmptyState
          title={words.empty}
          description={words.emptyHint}
          action={words.pocket}
          onAction={nothing}
        />
        <EmptyState title={words.empty} description={words.emptyHint} symbol="✓" />
      </Sample>
      <Sample name="FloatingAction">
        <View style={styles.page}>
          <FloatingAction label={words.expense} onPress={nothing} />
        </View>
        <View style={styles.page}>
          <FloatingAction label={words.expense} iconOnly onPress={nothing} />
        </View>
      </Sample>
      <Sample name="ActionSheet">
        <PrimaryAction label="ActionSheet" onPress={() => setSheetOpen(true)} />
      </Sample>
      <ActionSheet title={words.wallets} visible={sheetOpen} onClose={() => setSheetOpen(false)}>
        <MenuRow title={words.wallet} description={words.food} icon="wallet-outline" onPress={nothing} />
        <FieldLabel>{words.note}</FieldLabel>
        <TandryTextInput accessibilityLabel={words.note} value={note} onChangeText={setNote} />
        <PrimaryAction label={words.save} onPress={() => setSheetOpen(false)} />
      </ActionSheet>
    </>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    dark: { borderRadius: 16, backgroundColor: colors.camera },
    choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    page: { height: 170, borderRadius: 18, borderWidth: 1, borderColor: colors.border },
  });
