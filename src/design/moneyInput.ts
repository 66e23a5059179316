/** A caret position or selected range in a text. */
export interface Selection {
  start: number;
  end: number;
}

export interface MoneyEdit {
  /** The amount without dots. */
  raw: string;
  /** The caret position in the formatted amount. */
  selection: Selection;
}

/** Removes dots, commas and spaces from an amount. Texts that are not amounts stay unchanged. */
export const normalizeMoneyInput = (text: string): string =>
  /^-?[\d.,\s]*$/.test(text) ? text.replace(/[.,\s]/g, '') : text;

/** Adds dots to an amount: "1234567" becomes "1.234.567". */
export function formatMoneyInput(text: string): string {
  const raw = normalizeMoneyInput(text);
  return /^-?\d+$/.test(raw) ? raw.replace(/(?<=\d)(?=(\d{3})+$)/g, '.') : raw;
}

/** Returns the edited amount, for platforms that report the caret position after an edit. */
export const editNativeMoneyInput = (
  oldText: string,
  text: string,
  selection?: Selection | null,
): MoneyEdit =>
  editMoney(oldText, text, ({ insertedEnd }) =>
    selection && isValidSelection(selection, text) ? selection.end : insertedEnd,
  );

/** Returns the edited amount, for platforms that only report the caret position before an edit. */
export const editMoneyInput = (oldText: string, text: string, before?: Selection | null): MoneyEdit =>
  editMoney(oldText, text, ({ insertedEnd }) =>
    before ? Math.min(Math.max(before.end + text.length - oldText.length, 0), text.length) : insertedEnd,
  );

function editMoney(
  oldText: string,
  text: string,
  getCaret: (change: { insertedEnd: number }) => number,
): MoneyEdit {
  const { start, removedEnd, insertedEnd } = findChangedRange(oldText, text);
  let caret = getCaret({ insertedEnd });
  let editedText = text;
  const isOnlyDotRemoved = oldText.slice(start, removedEnd) === '.' && insertedEnd === start;
  if (isOnlyDotRemoved && /\d/.test(oldText.charAt(start - 1))) {
    // If the user deletes an automatic dot, the digit before it is deleted instead.
    editedText = text.slice(0, start - 1) + text.slice(start);
    caret = start - 1;
  }
  const raw = normalizeMoneyInput(editedText);
  const digitsBeforeCaret = normalizeMoneyInput(editedText.slice(0, caret)).length;
  const position = findPositionAfter(digitsBeforeCaret, formatMoneyInput(raw));
  return { raw, selection: { start: position, end: position } };
}

/** Returns the start and end of the part in which two texts differ. */
function findChangedRange(before: string, after: string) {
  let start = 0;
  while (start < before.length && start < after.length && before[start] === after[start]) start += 1;
  let removedEnd = before.length;
  let insertedEnd = after.length;
  while (removedEnd > start && insertedEnd > start && before[removedEnd - 1] === after[insertedEnd - 1]) {
    removedEnd -= 1;
    insertedEnd -= 1;
  }
  return { start, removedEnd, insertedEnd };
}

const isValidSelection = ({ start, end }: Selection, text: string) =>
  Number.isInteger(start) && Number.isInteger(end) && 0 <= start && start <= end && end <= text.length;

/** Returns the position after the given number of characters. Dots are not counted. */
function findPositionAfter(characters: number, formatted: string): number {
  let position = 0;
  for (let remaining = characters; remaining > 0 && position < formatted.length; position += 1) {
    if (formatted[position] !== '.') remaining -= 1;
  }
  return position;
}

/** Whether the user has moved the caret, so that the field must stop controlling it. */
export const shouldReleaseMoneySelection = (
  reportedSelection: Selection,
  forcedSelection?: Selection | null,
  selectionReportedWithEdit?: Selection | null,
): boolean =>
  Boolean(forcedSelection) &&
  !isSameSelection(reportedSelection, forcedSelection) &&
  !isSameSelection(reportedSelection, selectionReportedWithEdit);

export const isSameSelection = (first: Selection, second?: Selection | null): boolean =>
  first.start === second?.start && first.end === second.end;
