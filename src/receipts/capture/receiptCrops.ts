import { getCenterY, getHeight, hasVerticalRange, isPositioned } from '../parser/boxes';
import { receiptHasTableColumns } from '../parser/layout/tableColumns';
import { noisyReceiptSummaryRole } from '../parser/misreadTotalLabels';
import { normalizeReceiptLabel } from '../parser/normalizeReceiptLabel';
import type { ReceiptOcrLine } from '../parser/receiptTypes';

/** A rectangular area of a photo, in whole pixels. */
export interface ReceiptCropRect {
  originX: number;
  originY: number;
  width: number;
  height: number;
}

const totalLabel =
  /^(?:(?:tien|tong|tong tien) thanh toan|tong\s*\([^)]*vat[^)]*\)|tong tien|tong cong|grand total|amount due)\s*:?$/;
const subtotalLabel = /^(?:tien hang|tien thue)\s*:?$/;
const abbreviatedTotalLabel = /^t[.]?\s*tien\s*:?$/;

/** Returns the area of the photo that contains the total. Null if no such area is found. */
export function receiptSummaryCrop(
  lines: ReceiptOcrLine[],
  width: number,
  height: number,
): ReceiptCropRect | null {
  if (!(width > 0 && height > 0 && Number.isFinite(width) && Number.isFinite(height))) return null;
  const totalLabelLines = lines.filter(hasVerticalRange).flatMap((line) => {
    // Removes the vertical lines of a table, which the text recognizer reads as "|".
    const label = normalizeReceiptLabel(line.text.replace(/[|│┃]/g, ''));
    const summaryRole = noisyReceiptSummaryRole(line.text);
    const isTotalLabel =
      totalLabel.test(label) ||
      summaryRole === 2 ||
      abbreviatedTotalLabel.test(normalizeReceiptLabel(line.text));
    return isTotalLabel || summaryRole !== null || subtotalLabel.test(label)
      ? [{ line, label, isTotal: isTotalLabel }]
      : [];
  });
  const distinctLabelCount = new Set(totalLabelLines.map(({ label }) => label.replace(/\s*:\s*$/, ''))).size;
  if (distinctLabelCount < 2 && !totalLabelLines.some(({ isTotal: isTotalLabel }) => isTotalLabel))
    return null;

  const top = Math.min(...totalLabelLines.map(({ line }) => line.top));
  const bottom = Math.max(...totalLabelLines.map(({ line }) => line.bottom));
  const maxLabelHeight = Math.max(...totalLabelLines.map(({ line }) => getHeight(line)));
  const cropMargin = Math.max(maxLabelHeight * (distinctLabelCount < 2 ? 6 : 3), (bottom - top) * 0.8);
  const originY = Math.max(0, Math.floor(top - cropMargin));
  const cropBottom = Math.min(height, Math.ceil(bottom + cropMargin));
  if (cropBottom <= originY || cropBottom - originY > height / 2) return null;
  return { originX: 0, originY, width: Math.floor(width), height: cropBottom - originY };
}

/** Returns the areas of all lines of text for which `isMatch` returns true. */
export const getMatchingLineAreas = (
  lines: ReceiptOcrLine[],
  isMatch: (line: ReceiptOcrLine) => boolean,
): ReceiptCropRect[] =>
  lines
    .filter(isPositioned)
    .filter(isMatch)
    .map((line) => {
      const linePadding = getHeight(line) / 2;
      const originX = Math.max(0, Math.floor(line.left - linePadding));
      const originY = Math.max(0, Math.floor(line.top - linePadding));
      const [right, bottom] = [Math.ceil(line.right + linePadding), Math.ceil(line.bottom + linePadding)];
      return { originX, originY, width: right - originX, height: bottom - originY };
    });

/** True if the line contains this amount. 186000 matches "186.000" and "186 000", but not "1.186.000". */
export const containsAmount = ({ text }: ReceiptOcrLine, amount: number): boolean =>
  (text.match(/\d+(?:[., ]\d{3})*/g) ?? []).some((number) => Number(number.replace(/\D/g, '')) === amount);

const nameColumnTitle = /^(ten (?:san pham|hang hoa)(?:,? dich vu)?|san pham|mat hang|item|description)$/;
const numberColumnTitle = /^(so luong|sl|qty|don gia|unit price|price|thanh tien|amount|total)$/;
const totalColumnTitle = /^(thanh tien|amount|total)$/;
const labelAfterTable =
  /^(tong|total|subtotal|tien hang|tien thue|tien thanh toan|hang hoa\s*\/\s*dich vu)\b/;

/** Returns the area of the item table, including its column titles. Null if no complete table is found. */
export function receiptTableCrop(lines: ReceiptOcrLine[]): ReceiptCropRect | null {
  if (!receiptHasTableColumns(lines)) return null;
  const cells = lines.filter(isPositioned).map((line) => ({ line, label: normalizeReceiptLabel(line.text) }));
  const [nameCell, secondNameCell] = cells.filter(({ label }) => nameColumnTitle.test(label));
  if (!nameCell || secondNameCell) return null;
  const linePadding = 2 * getHeight(nameCell.line);

  const columnTitles = cells.filter(
    ({ line, label }) =>
      numberColumnTitle.test(label) && Math.abs(line.top - nameCell.line.top) <= linePadding,
  );
  const totalColumnTitleCell = columnTitles.find(({ label }) => totalColumnTitle.test(label));
  if (
    !totalColumnTitleCell ||
    totalColumnTitleCell.line.left <= nameCell.line.left ||
    columnTitles.length < 3
  )
    return null;

  const maxTableBottom = Math.min(
    ...cells
      .filter(({ line, label }) => line.top > nameCell.line.bottom && labelAfterTable.test(label))
      .map(({ line }) => line.top),
  );
  const tableLines = cells
    .map(({ line }) => line)
    .filter((line) => line.top >= nameCell.line.top && line.bottom < maxTableBottom);
  if (tableLines.length < 6) return null;

  const originX = Math.max(0, Math.floor(Math.min(...tableLines.map(({ left }) => left)) - linePadding));
  const right = Math.ceil(Math.max(...tableLines.map((line) => line.right)) + linePadding);
  // Rounds the position down to a multiple of 50 pixels.
  const originY = Math.max(0, Math.floor((nameCell.line.top - linePadding) / 50) * 50);
  const tableBottom = Math.max(...tableLines.map(({ bottom }) => bottom));
  const cropBottom = Math.min(maxTableBottom, Math.ceil((tableBottom + linePadding) / 50) * 50);
  if (cropBottom <= originY || right <= originX) return null;
  return { originX, originY, width: right - originX, height: cropBottom - originY };
}

/** Returns the lines of text above and below an area of the photo. */
export function getLinesOutsideArea(
  lines: ReceiptOcrLine[],
  { originY, height }: ReceiptCropRect,
): ReceiptOcrLine[] {
  return lines.filter((line) => {
    const lineCenterY = getCenterY({ top: line.top ?? Number.NaN, bottom: line.bottom ?? Number.NaN });
    return lineCenterY < originY || lineCenterY >= originY + height;
  });
}

/** Converts positions in a cropped image to positions in the whole image. */
export function offsetReceiptCropLines(lines: ReceiptOcrLine[], dx: number, dy: number): ReceiptOcrLine[] {
  return lines.map((line) => {
    const movedLine = { ...line };
    if (line.left !== undefined) movedLine.left = line.left + dx;
    if (line.right !== undefined) movedLine.right = line.right + dx;
    if (line.top !== undefined) movedLine.top = line.top + dy;
    if (line.bottom !== undefined) movedLine.bottom = line.bottom + dy;
    if (line.elements) {
      movedLine.elements = line.elements.map((word) => ({
        ...word,
        left: word.left + dx,
        right: word.right + dx,
        top: word.top + dy,
        bottom: word.bottom + dy,
      }));
    }
    return movedLine;
  });
}
