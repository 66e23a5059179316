import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '../AppIcon';
import { useAppTheme } from '../appearance';
import { FigmaButton } from '../FigmaButton';
import {
  ChevronRow,
  FieldDivider,
  FieldOverline,
  FieldRow as FormRow,
  ManagementEmpty,
  PaperCard,
  Segmented,
  TypeTile,
} from '../managementComponents';
import { PaperArt } from '../PaperArt';
import { type PaperArtId, paperAssets } from '../paperAssets';
import { SwitchRow } from '../SwitchRow';
import { FieldRow, FigmaHeader, NoticeCard, PaperGroup } from '../settingsComponents';
import { TandryTextInput } from '../TandryTextInput';
import { Sample } from './Sample';
import { nothing, type Words } from './sampleTexts';

export function KitSamples({ words }: { words: Words }) {
  const { colors } = useAppTheme();
  const [name, setName] = useState(words.wallet);
  const [amount, setAmount] = useState('2500000');
  const [on, setOn] = useState(false);
  const [kind, setKind] = useState<'expense' | 'income'>('expense');
  return (
    <>
      <Sample name="settingsKit">
        <FigmaHeader title={words.lunch} right={<AppIcon name="cog-outline" />} />
        <PaperGroup>
          <FieldRow icon="wallet-outline" title={words.wallets} meta={words.month} onPress={nothing} />
          <FieldRow icon="bell-outline" title={words.due} trailing="none" onPress={nothing} tone="warning" />
          <SwitchRow
            icon="eye-outline"
            title={words.notice}
            accessibilityLabel={words.notice}
            value={on}
            onValueChange={setOn}
          />
          <FieldRow icon="pencil-outline" meta={words.note}>
            <TandryTextInput accessibilityLabel={words.note} value={name} onChangeText={setName} />
          </FieldRow>
        </PaperGroup>
        <NoticeCard icon="alert-circle-outline">{words.explanation}</NoticeCard>
        <NoticeCard icon="check" tone="success">
          {words.notice}
        </NoticeCard>
      </Sample>
      <Sample name="managementKit">
        <Segmented
          options={[
            { value: 'expense', label: words.expense },
            { value: 'income', label: words.income },
          ]}
          value={kind}
          onChange={setKind}
        />
        <FieldOverline>{words.wallets}</FieldOverline>
        <PaperCard>
          <FormRow icon="wallet-outline" label={words.wallet}>
            <TandryTextInput accessibilityLabel={words.wallet} value={name} onChangeText={setName} />
          </FormRow>
          <FieldDivider />
          <FormRow icon="cash" label={words.amount}>
            <TandryTextInput
              money
              accessibilityLabel={words.amount}
              value={amount}
              onChangeText={setAmount}
            />
          </FormRow>
          <FieldDivider />
          <FormRow
            icon="calendar-outline"
            label={words.day}
            value={words.month}
            trailing={<AppIcon name="chevron-right" size={18} />}
            onPress={nothing}
          />
        </PaperCard>
        <View accessibilityRole="radiogroup" style={styles.row}>
          <TypeTile
            icon="cash"
            label={words.expense}
            selected={kind === 'expense'}
            onPress={() => setKind('expense')}
          />
          <TypeTile
            icon="bank-outline"
            label={words.income}
            selected={kind === 'income'}
            color={colors.pocketBlue}
            onPress={() => setKind('income')}
          />
        </View>
        <PaperCard>
          <ChevronRow
            tile={<AppIcon name="food" size={20} />}
            tileColor={colors.pocketCoral}
            title={words.food}
            meta={words.month}
            onPress={nothing}
          />
          <FieldDivider />
          <ChevronRow tile={<AppIcon name="home" size={20} />} title={words.wallets} />
        </PaperCard>
        <ManagementEmpty
          art="empty"
          title={words.empty}
          body={words.emptyHint}
          action={<FigmaButton label={words.pocket} onPress={nothing} />}
        />
      </Sample>
      <Sample name="PaperArt" row>
        {(Object.keys(paperAssets) as PaperArtId[]).map((id) => (
          <PaperArt key={id} id={id} style={styles.art} />
        ))}
      </Sample>
    </>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  art: { width: 56, height: 56 },
});
