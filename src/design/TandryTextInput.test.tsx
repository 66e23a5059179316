import { fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { renderScreen } from '@/testing/renderScreen';
import { TandryTextInput, type TandryTextInputProps } from './TandryTextInput';

const amounts: string[] = [];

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
const at = (place: number) => ({ start: place, end: place });
const edit = (text: string, place: number) =>
  fireEvent(field(), 'change', { nativeEvent: { text, selection: at(place) } });
const moveTo = (place: number) =>
  fireEvent(field(), 'selectionChange', { nativeEvent: { selection: at(place) } });

test('the field holds the caret after an edit until the hand moves it', async () => {
  await renderScreen(<Amount />);
  await edit('1234', 4);
  expect(amounts).toEqual(['1234']);
  expect(field().props).toMatchObject({ value: '1.234', selection: at(5) });

  await moveTo(4); // the phone's own caret, counted without the dot
  expect(field().props.selection).toEqual(at(5));
  await moveTo(5);
  await moveTo(4); // now it's the hand
  expect(field().props.selection).toBeUndefined();
});

test('a caller’s own selection wins', async () => {
  await renderScreen(<Amount selection={at(0)} />);
  await edit('1234', 4);
  expect(field().props.selection).toEqual(at(0));
});

test('a date is chosen, not typed', async () => {
  await renderScreen(<TandryTextInput date editable={false} />);
  expect(screen.getByRole('button', { name: 'Ngày: Chọn ngày', disabled: true })).toBeTruthy();
});
