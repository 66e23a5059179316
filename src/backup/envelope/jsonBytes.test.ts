import { fromJsonBytes, toJsonBytes } from './jsonBytes';

const photo = 'iVBOR/+w'.repeat(2_000);
const payload = {
  finance: { transactions: [{ title: 'Phở "bò" 🍜', note: null }], left: undefined, splits: {} },
  receipts: [{ imageBase64: `${photo}==`, merchant: 'Bách hóa', rawText: 'ờ'.repeat(20_000) }, undefined],
  keepsakes: [],
  media: { 'image:0': photo, 'image:1': `a photo: \\"${photo}"`, 'image:2': `"${photo}`, 'image:3': '' },
};

test('reads and writes JSON correctly', () => {
  const json = JSON.stringify(payload);
  expect(Buffer.from(toJsonBytes(payload)).toString()).toBe(json);
  expect(fromJsonBytes(toJsonBytes(payload))).toEqual(JSON.parse(json));
  expect(fromJsonBytes(Buffer.from(JSON.stringify(payload, null, 2)))).toEqual(JSON.parse(json));
  expect(() => fromJsonBytes(Buffer.from(json.slice(0, -1)))).toThrow();
});
