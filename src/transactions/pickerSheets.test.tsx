import { fireEvent, screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { CategoryPickerSheet } from './pickerSheets';

test('finds a category by its name', async () => {
  const onSelect = jest.fn();
  const names = ['Ăn uống', 'Đi chợ', 'Di chuyển'];
  const sheet = (visible: boolean) => (
    <CategoryPickerSheet
      title="Chọn danh mục"
      searchPlaceholder="Tìm danh mục"
      closeLabel="Đóng"
      visible={visible}
      options={names.map((name) => ({ id: `id of ${name}`, name, icon: 'cash', tint: '#FFFFFF' }))}
      selectedId="id of Đi chợ"
      onSelect={onSelect}
      onClose={() => {}}
    />
  );
  const found = () => names.filter((name) => screen.queryByText(name));
  const { rerender } = await renderScreen(sheet(true));
  expect(found()).toEqual(names);
  screen.getByRole('button', { name: 'Đi chợ', selected: true });
  for (const [search, result] of [
    ['uống', ['Ăn uống']],
    ['  ĂN ', ['Ăn uống']],
    ['an', []],
    [' ', names],
    ['đi', ['Đi chợ']],
  ] as const) {
    await fireEvent.changeText(screen.getByLabelText('Tìm danh mục'), search);
    expect(found()).toEqual(result);
  }
  await fireEvent.press(screen.getByRole('button', { name: 'Đi chợ' }));
  expect(onSelect).toHaveBeenCalledWith('id of Đi chợ');

  await rerender(sheet(false));
  await rerender(sheet(true));
  expect(found()).toEqual(['Đi chợ']);
});
