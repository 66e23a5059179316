import { hasRows, heightOf, isPositioned, middleOf } from '../parser/boxes';
import { receiptHasTableColumns } from '../parser/layout/tableColumns';
import { noisyReceiptSummaryRole } from '../parser/misreadTotalLabels';
import { normalizeReceiptLabel } from '../parser/normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../parser/receiptTypes';

/** A part of the image, in whole pixels. */
export interface ReceiptCropRect {
  originX: number;
  originY: number;
  width: number;
  height: number;
}

const payableLabel =
  /^(?:(?:tien|tong|tong tien) thanh toan|tong\s*\([^)]*vat[^)]*\)|tong tien|tong cong|grand total|amount due)\s*:?$/;
const partLabel = /^(?:tien hang|tien thue)\s*:?$/;
const shortPayableLabel = /^t[.]?\s*tien\s*:?$/;

/** The band around the labels of the totals, where a closer look may find the amount; null when there is none. */
export function receiptSummaryCrop(
  lines: ReceiptOcrLine[],
  width: number,
  height: number,
): ReceiptCropRect | null {
  if (!(width > 0 && height > 0 && Number.isFinite(width) && Number.isFinite(height))) return null;
  const labels = lines.filter(hasRows).flatMap((line) => {
    // Rules of a table are often read as bars.
    const label = normalizeReceiptLabel(line.text.replace(/[|│┃]/g, ''));
    const role = noisyReceiptSummaryRole(line.text);
    const isPayable =
      payableLabel.test(label) || role === 2 || shortPayableLabel.test(normalizeReceiptLabel(line.text));
    return isPayable || role !== null || partLabel.test(label) ? [{ line, label, isPayable }] : [];
  });
  const different = new Set(labels.map(({ label }) => label.replace(/\s*:\s*$/, ''))).size;
  if (different < 2 && !labels.some(({ isPayable }) => isPayable)) return null;

  const top = Math.min(...labels.map(({ line }) => line.top));
  const bottom = Math.max(...labels.map(({ line }) => line.bottom));
  const tallest = Math.max(...labels.map(({ line }) => heightOf(line)));
  const margin = Math.max(tallest * (different < 2 ? 6 : 3), (bottom - top) * 0.8);
  const originY = Math.max(0, Math.floor(top - margin));
  const end = Math.min(height, Math.ceil(bottom + margin));
  if (end <= originY || end - originY > height / 2) return null;
  return { originX: 0, originY, width: Math.floor(width), height: end - originY };
}

/** The lines that show something, each with some paper around it. */
export const receiptLineCrops = (
  lines: ReceiptOcrLine[],
  shows: (line: ReceiptOcrLine) => boolean,
): ReceiptCropRect[] =>
  lines
    .filter(isPositioned)
    .filter(shows)
    .map((line) => {
      const pad = heightOf(line) / 2;
      const originX = Math.max(0, Math.floor(line.left - pad));
      const originY = Math.max(0, Math.floor(line.top - pad));
      const [right, bottom] = [Math.ceil(line.right + pad), Math.ceil(line.bottom + pad)];
      return { originX, originY, width: right - originX, height: bottom - originY };
    });

/** "186.000", "186,000đ" or "186 000", but not "1.186.000". */
export const showsAmount = ({ text }: ReceiptOcrLine, amount: number): boolean =>
  (text.match(/\d+(?:[., ]\d{3})*/g) ?? []).some((number) => Number(number.replace(/\D/g, '')) === amount);

const nameTitle = /^(ten (?:san pham|hang hoa)(?:,? dich vu)?|san pham|mat hang|item|description)$/;
const columnTitle = /^(so luong|sl|qty|don gia|unit price|price|thanh tien|amount|total)$/;
const totalTitle = /^(thanh tien|amount|total)$/;
const endOfTable = /^(tong|total|subtotal|tien hang|tien thue|tien thanh toan|hang hoa\s*\/\s*dich vu)\b/;

/** The item table under its column titles; null when there is no complete one. */
export function receiptTableCrop(lines: ReceiptOcrLine[]): ReceiptCropRect | null {
  if (!receiptHasTableColumns(lines)) return null;
  const cells = lines.filter(isPositioned).map((line) => ({ line, label: normalizeReceiptLabel(line.text) }));
  const [name, another] = cells.filter(({ label }) => nameTitle.test(label));
  if (!name || another) return null;
  const pad = 2 * heightOf(name.line);

  const titles = cells.filter(
    ({ line, label }) => columnTitle.test(label) && Math.abs(line.top - name.line.top) <= pad,
  );
  const total = titles.find(({ label }) => totalTitle.test(label));
  if (!total || total.line.left <= name.line.left || titles.length < 3) return null;

  const stop = Math.min(
    ...cells
      .filter(({ line, label }) => line.top > name.line.bottom && endOfTable.test(label))
      .map(({ line }) => line.top),
  );
  const table = cells
    .map(({ line }) => line)
    .filter((line) => line.top >= name.line.top && line.bottom < stop);
  if (table.length < 6) return null;

  const originX = Math.max(0, Math.floor(Math.min(...table.map(({ left }) => left)) - pad));
  const right = Math.ceil(Math.max(...table.map((line) => line.right)) + pad);
  // Snapped outwards, so that small differences between two readings give the same band.
  const originY = Math.max(0, Math.floor((name.line.top - pad) / 50) * 50);
  const lowest = Math.max(...table.map(({ bottom }) => bottom));
  const end = Math.min(stop, Math.ceil((lowest + pad) / 50) * 50);
  if (end <= originY || right <= originX) return null;
  return { originX, originY, width: right - originX, height: end - originY };
}

/** Lines whose middle lies above or below the band; a line without a place may be the band's own, and goes. */
export function linesOutside(
  lines: ReceiptOcrLine[],
  { originY, height }: ReceiptCropRect,
): ReceiptOcrLine[] {
  return lines.filter((line) => {
    const middle = middleOf({ top: line.top ?? Number.NaN, bottom: line.bottom ?? Number.NaN });
    return middle < originY || middle >= originY + height;
  });
}

/** Moves lines read in a part of the image to their place in the whole. */
export function offsetReceiptCropLines(lines: ReceiptOcrLine[], dx: number, dy: number): ReceiptOcrLine[] {
  return lines.map((line) => {
    const moved = { ...line };
    if (line.left !== undefined) moved.left = line.left + dx;
    if (line.right !== undefined) moved.right = line.right + dx;
    if (line.top !== undefined) moved.top = line.top + dy;
    if (line.bottom !== undefined) moved.bottom = line.bottom + dy;
    if (line.elements) {
      moved.elements = line.elements.map((word) => ({
        ...word,
        left: word.left + dx,
        right: word.right + dx,
        top: word.top + dy,
        bottom: word.bottom + dy,
      }));
    }
    return moved;
  });
}
