import { centreOf, heightOf, isPositioned, middleOf, type PositionedLine } from '../boxes';
import { lowestConfidence } from '../confidence';
import { addsUp, isItemRow, itemRowText } from '../itemRow';
import { isReceiptLabel, isReceiptSummary } from '../labels';
import { lettersOf } from '../letters';
import { parseReceiptItemMoney } from '../money';
import { normalizeReceiptLabel } from '../normalizeReceiptLabel';
import { isPossibleQuantity, isUnitAlone, readQuantity } from '../quantities';
import type { ReceiptOcrLine } from '../receiptTypes';
import { rewriteLines } from './replaceLines';
import { orderedColumn } from './tableColumns';

const quantityTitle = /^(?:sl|s\.l\.?|so luong|qty|quantity)$/;
/** "Thành tiền" and "Tổng", also as thermal print garbles them. */
const amountTitle = /^(?:thanh\s*(?:ti[ei]n|tin)|t[. ]?ti[ei]n|t[o0]ng|amount|total)$/;

/**
 * Reads the item block of a till slip: a quantity title and an amount title, no title over the names, and names
 * that often stand a little above their numbers.
 */
export function receiptPosRows(lines: ReceiptOcrLine[]): ReceiptOcrLine[] {
  const positioned = lines.filter(isPositioned);
  const merged = new Set<ReceiptOcrLine>();
  const rewritten = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  for (const quantity of positioned) {
    if (!quantityTitle.test(normalizeReceiptLabel(quantity.text))) continue;
    const amounts = positioned.filter(
      (line) =>
        line.left > quantity.right &&
        Math.abs(middleOf(line) - middleOf(quantity)) <= 2 * heightOf(quantity) &&
        amountTitle.test(normalizeReceiptLabel(line.text)),
    );
    if (amounts.length !== 1) continue;
    const measure = positioned.find(
      (line) =>
        Math.abs(middleOf(line) - middleOf(quantity)) <= 2 * heightOf(quantity) &&
        orderedColumn(line.text) === 'measure',
    );
    const header = { quantity, amount: amounts[0]! };
    const end = Math.min(
      ...positioned
        .filter((line) => line.top > quantity.bottom && isReceiptSummary(line.text))
        .map((line) => line.top),
    );
    const start = Math.max(quantity.bottom, header.amount.bottom);
    const body = positioned.filter((line) => line.top > start && line.top < end && !merged.has(line));
    const units = measure ? cellsUnder(measure, body) : [];
    const isNoName = (line: PositionedLine) =>
      merged.has(line) || rewritten.has(line) || units.includes(line);
    for (const amount of body) {
      const row = readRow(amount, header, body, isNoName);
      if (!row) continue;
      rewritten.set(row.name, row.item);
      for (const cell of row.cells) merged.add(cell);
    }
  }
  return rewriteLines(lines, merged, rewritten);
}

/** The units of measure, also where "Chai" was read as "CHA". In a first column short names may stand between them. */
function cellsUnder(title: PositionedLine, body: PositionedLine[]): PositionedLine[] {
  const [left, right] = [title.left - heightOf(title), title.right + heightOf(title)];
  const isFirst = body.every((line) => line.left >= left);
  return isFirst ? [] : body.filter((line) => line.left >= left && line.right <= right);
}

interface Row {
  name: PositionedLine;
  item: ReceiptOcrLine;
  cells: PositionedLine[];
}

function readRow(
  amount: PositionedLine,
  header: { quantity: PositionedLine; amount: PositionedLine },
  body: PositionedLine[],
  isNoName: (line: PositionedLine) => boolean,
): Row | null {
  const height = heightOf(header.quantity);
  if (centreOf(amount) < header.amount.left - height) return null;
  const total = parseReceiptItemMoney(amount.text);
  if (total === null) return null;

  const reach = Math.max(heightOf(amount), height);
  const y = middleOf(amount) - (middleOf(header.amount) - middleOf(header.quantity));
  const onRow = body.filter((line) => line !== amount && Math.abs(middleOf(line) - y) <= 1.25 * reach);
  const quantities = onRow.filter(
    (line) =>
      line.left >= header.quantity.left - height &&
      line.right < header.quantity.right + 2 * height &&
      readQuantity(line.text) !== null,
  );
  const units = onRow.filter(
    (line) =>
      line.left > header.quantity.right + height &&
      line.right < header.amount.left &&
      unitPriceIn(line.text) !== null,
  );
  if (quantities.length !== 1 || units.length > 1) return null;

  const quantity = readQuantity(quantities[0]!.text)!;
  // Supermarkets print the price before the quantity.
  const before = onRow.find(
    (line) =>
      line.right <= quantities[0]!.left && addsUp(quantity, parseReceiptItemMoney(line.text) ?? 0, total),
  );
  const unitCell = units[0] ?? before;
  const unit = unitCell ? unitPriceIn(unitCell.text)! : total / quantity;
  if (!isPossibleQuantity(quantity) || !Number.isSafeInteger(unit) || !addsUp(quantity, unit, total))
    return null;

  const name = nameAt(
    y,
    reach,
    unitCell !== undefined,
    body.filter((line) => line.left < (unitCell ?? amount).left && !isNoName(line)),
  );
  if (!name) return null;
  const cells = [amount, ...quantities, ...(unitCell ? [unitCell] : [])];
  return {
    name,
    cells,
    item: {
      ...name,
      text: itemRowText(name.text, quantity, unit, total),
      right: amount.right,
      confidence: Math.min(unitCell ? 1 : 0.55, lowestConfidence([name, ...cells])),
    },
  };
}

/** "14.000", also with the tax rate behind it or one short word before it. */
function unitPriceIn(text: string): number | null {
  const price = text.replace(/\(vat[^()]*\)\s*$/i, '').trim();
  const words = price.split(/\s+/);
  return parseReceiptItemMoney(price) ?? (words.length === 2 ? parseReceiptItemMoney(words[1]!) : null);
}

/**
 * The name nearest to a row; none when two of them are about as near. `isSure` says that the row shows all its numbers:
 * tall accents may then set its name a little apart.
 */
function nameAt(y: number, reach: number, isSure: boolean, lines: PositionedLine[]): PositionedLine | null {
  const distance = (line: PositionedLine) => Math.abs(middleOf(line) - y);
  const [nearest, second] = lines
    .filter(
      (line) =>
        middleOf(line) - y <= 0.5 * reach &&
        y - middleOf(line) <= 2 * (isSure ? Math.max(reach, heightOf(line)) : reach) &&
        lettersOf(line.text).length >= 3 &&
        !isItemRow(line.text) &&
        !isUnitAlone(line.text) &&
        !isReceiptLabel(line.text, { isName: true }),
    )
    .sort((a, b) => distance(a) - distance(b));
  if (!nearest) return null;
  const isAmbiguous = second && Math.abs(middleOf(second) - middleOf(nearest)) < 0.25 * reach;
  return isAmbiguous ? null : nearest;
}
