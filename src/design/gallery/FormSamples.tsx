/*
 * Renders the components for settings and management forms with working inputs, followed by the
 * paper illustrations. The local state is shared between samples: one name feeds two text fields,
 * and one kind feeds both the segmented control and the type tiles. A change in one place
 * therefore shows up in the other, which makes it easy to compare how two components present the
 * same value. Rows that would lead to another screen get a handler that does nothing.
 */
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
import { doNothing, type SampleTexts } from './sampleTexts';

/**
 * Two different components are called `FieldRow`. The one from the settings components keeps its
 * name here, and the one from the management components is imported as `FormRow`. They take
 * different props: `title` and `meta` in the first, `label` and `value` in the second.
 */
export function FormSamples({ texts }: { texts: SampleTexts }) {
  // The tile colors come from the current theme, so they change with it.
  const { colors } = useAppTheme();
  // `texts.wallet` is only the initial value. If `texts` changes later, for example to another
  // language, the fields keep the old name until the component is mounted again.
  const [name, setName] = useState(texts.wallet);
  // Kept as plain digits without separators or a currency sign, and passed to the `money` input in
  // this form.
  const [amount, setAmount] = useState('2500000');
  const [on, setOn] = useState(false);
  // Exactly one kind is selected at any time. The union type must match the option values of the
  // segmented control, because `setKind` is passed to it directly.
  const [kind, setKind] = useState<'expense' | 'income'>('expense');
  // The tiles are wrapped in a radio group, so screen readers can present them as one choice. The
  // last `ChevronRow` has no `onPress` and shows the row without an action. The illustrations come
  // from the keys of `paperAssets`, so new ones appear automatically; the cast is needed because
  // `Object.keys` returns plain strings.
  return (
    <>
      <Sample name="settingsComponents">
        <FigmaHeader title={texts.lunch} right={<AppIcon name="cog-outline" />} />
        <PaperGroup>
          <FieldRow icon="wallet-outline" title={texts.wallets} meta={texts.month} onPress={doNothing} />
          <FieldRow
            icon="bell-outline"
            title={texts.due}
            trailing="none"
            onPress={doNothing}
            tone="warning"
          />
          <SwitchRow
            icon="eye-outline"
            title={texts.notice}
            accessibilityLabel={texts.notice}
            value={on}
            onValueChange={setOn}
          />
          <FieldRow icon="pencil-outline" meta={texts.note}>
            <TandryTextInput accessibilityLabel={texts.note} value={name} onChangeText={setName} />
          </FieldRow>
        </PaperGroup>
        <NoticeCard icon="alert-circle-outline">{texts.explanation}</NoticeCard>
        <NoticeCard icon="check" tone="success">
          {texts.notice}
        </NoticeCard>
      </Sample>
      <Sample name="managementComponents">
        <Segmented
          options={[
            { value: 'expense', label: texts.expense },
            { value: 'income', label: texts.income },
          ]}
          value={kind}
          onChange={setKind}
        />
        <FieldOverline>{texts.wallets}</FieldOverline>
        <PaperCard>
          <FormRow icon="wallet-outline" label={texts.wallet}>
            <TandryTextInput accessibilityLabel={texts.wallet} value={name} onChangeText={setName} />
          </FormRow>
          <FieldDivider />
          <FormRow icon="cash" label={texts.amount}>
            <TandryTextInput
              money
              accessibilityLabel={texts.amount}
              value={amount}
              onChangeText={setAmount}
            />
          </FormRow>
          <FieldDivider />
          <FormRow
            icon="calendar-outline"
            label={texts.day}
            value={texts.month}
            trailing={<AppIcon name="chevron-right" size={18} />}
            onPress={doNothing}
          />
        </PaperCard>
        <View accessibilityRole="radiogroup" style={styles.row}>
          <TypeTile
            icon="cash"
            label={texts.expense}
            selected={kind === 'expense'}
            onPress={() => setKind('expense')}
          />
          <TypeTile
            icon="bank-outline"
            label={texts.income}
            selected={kind === 'income'}
            color={colors.pocketBlue}
            onPress={() => setKind('income')}
          />
        </View>
        <PaperCard>
          <ChevronRow
            tile={<AppIcon name="food" size={20} />}
            tileColor={colors.pocketCoral}
            title={texts.food}
            meta={texts.month}
            onPress={doNothing}
          />
          <FieldDivider />
          <ChevronRow tile={<AppIcon name="home" size={20} />} title={texts.wallets} />
        </PaperCard>
        <ManagementEmpty
          art="empty"
          title={texts.empty}
          body={texts.emptyHint}
          action={<FigmaButton label={texts.pocket} onPress={doNothing} />}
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

/**
 * Each illustration gets the same box of 56 by 56, so they line up in the row.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  art: { width: 56, height: 56 },
});
