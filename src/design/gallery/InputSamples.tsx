/*
 * Renders the text, money and date inputs and a month calendar, all connected to local state.
 * Inputs that share a value change together, which shows the same text in several styles at once.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { formatMoney } from '@/src/i18n/format';
import { MonthCalendar } from '../MonthCalendar';
import { FlatField, TandryTextInput } from '../TandryTextInput';
import { Sample } from './Sample';
import type { SampleTexts } from './sampleTexts';

/**
 * An inline image, so the calendar's thumbnails need neither a file nor a network request.
 */
const sampleThumbnailUri =
  'data:image/gif;base64,R0lGODlhAQABAPAAAPWOeP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==';

export function InputSamples({ texts }: { texts: SampleTexts }) {
  const [amount, setAmount] = useState('1234567');
  const [note, setNote] = useState(texts.lunch);
  const [day, setDay] = useState('');
  // Null would mean that no day is selected. Day 5 is also an active day, so the calendar starts
  // with both states on one day.
  const [selectedDay, setSelectedDay] = useState<number | null>(5);
  // Shared by both money fields, so they edit the same amount. `as const` keeps "number-pad" as a
  // literal type, which `keyboardType` requires.
  const moneyInputProps = {
    money: true,
    keyboardType: 'number-pad',
    value: amount,
    onChangeText: setAmount,
  } as const;
  return (
    <>
      <Sample name="TandryTextInput">
        <TandryTextInput {...moneyInputProps} accessibilityLabel={texts.amount} placeholder="0" />
        <TandryTextInput {...moneyInputProps} accessibilityLabel="hero" style={styles.hero} />
        <TandryTextInput accessibilityLabel={texts.note} placeholder={texts.note} />
        <TandryTextInput accessibilityLabel="borderless" borderless value={note} onChangeText={setNote} />
        <TandryTextInput accessibilityLabel="disabled" editable={false} value={formatMoney(0, 'vi', 'VND')} />
        <TandryTextInput accessibilityLabel="multiline" multiline value={note} onChangeText={setNote} />
        <FlatField>
          <TandryTextInput accessibilityLabel="flat" value={note} onChangeText={setNote} />
        </FlatField>
      </Sample>
      <Sample name="DateField">
        <TandryTextInput date accessibilityLabel={texts.day} value={day} onChangeText={setDay} />
        <TandryTextInput date editable={false} accessibilityLabel={texts.day} value="2024-02-29" />
      </Sample>
      <Sample name="MonthCalendar">
        <MonthCalendar
          month="2024-09"
          activeDays={activeDays}
          warningDays={warningDays}
          thumbnails={thumbnails}
          selected={selectedDay}
          onSelect={setSelectedDay}
          receiptMode
        />
      </Sample>
    </>
  );
}

/**
 * Defined outside the component, so each render passes the same objects. Day 14 is both active and
 * a warning day, while 28 is only a warning day.
 */
const activeDays = new Set([3, 5, 14, 22]);
const warningDays = new Set([14, 28]);
/**
 * Both days with a thumbnail are active days too.
 */
const thumbnails = new Map([
  [3, sampleThumbnailUri],
  [22, sampleThumbnailUri],
]);

const styles = StyleSheet.create({ hero: { fontSize: 34, lineHeight: 42, fontWeight: '800' } });
