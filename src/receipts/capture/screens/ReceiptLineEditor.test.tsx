import { fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { renderScreen } from '@/testing/renderScreen';
import type { ReceiptLineItem } from '../../parser/receiptTypes';
import { ReceiptLineEditor } from './ReceiptLineEditor';

const tea = { name: 'Trà đào', quantity: 2, unitPrice: 1500, total: 3000, confidence: 0.9 };
let items: ReceiptLineItem[];

function Editor({ start, total }: { start: ReceiptLineItem[]; total: number }) {
  const [held, setHeld] = useState(start);
  items = held;
  return <ReceiptLineEditor items={held} onChange={setHeld} currencyCode={null} receiptTotal={total} />;
}

const open = () => screen.queryAllByText(/^Món \d/).map((head) => head.props.children);
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

test('opens uncertain items for editing', async () => {
  const doubtful = { ...tea, confidence: 0.6 };
  await renderScreen(<Editor start={[tea, doubtful, { ...tea, total: 3002 }]} total={9002} />);
  expect(open()).toEqual(['Món 2', 'Món 3']);
  screen.getByText('Món này chưa chắc chắn. Hãy đối chiếu ảnh.');
  screen.getByText('Khớp với tổng tiền hoá đơn');

  await fireEvent.changeText(screen.getByLabelText('Thành tiền món 3'), '3.000');
  await fireEvent.changeText(screen.getByLabelText('Tên món 2'), 'Trà');
  expect(items.slice(1)).toEqual([
    { ...tea, name: 'Trà', confidence: 1 },
    { ...tea, confidence: 1 },
  ]);
  expect(screen.queryByText(/Hãy đối chiếu ảnh/)?.props.children).toMatch(/^Lệch 2\s₫/);
  expect(open()).toEqual(['Món 2', 'Món 3']);
});

test("doesn't change an item if the user types an invalid number", async () => {
  await renderScreen(<Editor start={[tea]} total={0} />);
  await press('Sửa món 1: Trà đào');
  const price = screen.getByLabelText('Đơn giá món 1');
  await fireEvent.changeText(price, '12.5');
  expect([price.props.value, items]).toEqual(['12.5', [tea]]);
  await fireEvent(price, 'blur');
  expect(price.props.value).toBe('1500');
});

test('opens a new item for editing', async () => {
  await renderScreen(<Editor start={[tea]} total={0} />);
  await press('Sửa món 1: Trà đào');
  await press('Thêm món');
  expect(open()).toEqual(['Món 2']);
  await press('Xoá món 2');
  expect([open(), items]).toEqual([[], [tea]]);
});
