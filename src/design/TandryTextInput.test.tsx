/*
 * Tests the money mode and the date mode of `TandryTextInput`. `Amount` plays the parent component
 * that stores the raw value, and the helpers send the same native events as a phone: an edit with
 * its caret, or a caret movement alone. Each test then reads the props of the rendered field to
 * see which text and caret the app asks for.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { renderScreen } from '@/testing/renderScreen';
import { TandryTextInput, type TandryTextInputProps } from './TandryTextInput';

/**
 * Shared by all tests in this file and not cleared. The first test compares the whole list, so no
 * edit may run before it.
 */
const amounts: string[] = [];

/**
 * The props are spread last, so a test can override the defaults, for example with its own
 * `selection`.
 */
function Amount(props: TandryTextInputProps) {
  const [value, setValue] = useState('123');
  return (
    <TandryTextInput
      money
      accessibilityLabel="Số tiền"
      value={value}
      onChangeText={(raw) => {
        amounts.push(raw);
        setValue(raw);
      }}
      {...props}
    />
  );
}

const field = () => screen.getByLabelText('Số tiền');
const caretAt = (position: number) => ({ start: position, end: position });
const edit = (text: string, position: number) =>
  fireEvent(field(), 'change', { nativeEvent: { text, selection: caretAt(position) } });
const moveCaretTo = (position: number) =>
  fireEvent(field(), 'selectionChange', { nativeEvent: { selection: caretAt(position) } });

test('puts the caret after the typed digit', async () => {
  await renderScreen(<Amount />);
  // The dot moves the caret: position 4 in "1234" is position 5 in "1.234".
  await edit('1234', 4);
  expect(amounts).toEqual(['1234']);
  expect(field().props).toMatchObject({ value: '1.234', selection: caretAt(5) });

  await moveCaretTo(4); // The phone first reports a caret position that ignores the dot.
  expect(field().props.selection).toEqual(caretAt(5));
  await moveCaretTo(5);
  await moveCaretTo(4); // Now the user moves the caret.
  expect(field().props.selection).toBeUndefined();
});

test('lets the parent component set the position of the caret', async () => {
  await renderScreen(<Amount selection={caretAt(0)} />);
  await edit('1234', 4);
  // Without the parent's selection, the caret would be forced to 5 here.
  expect(field().props.selection).toEqual(caretAt(0));
});

test('shows a date as a button instead of a text field', async () => {
  await renderScreen(<TandryTextInput date editable={false} />);
  expect(screen.getByRole('button', { name: 'Ngày: Chọn ngày', disabled: true })).toBeTruthy();
});
