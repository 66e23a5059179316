/** A caret position or selected range in a text. */
export interface TextSelection {
  start: number;
  end: number;
}

export interface MoneyEdit {
  /** The amount without dots. */
  raw: string;
  /** The caret position in the formatted amount. */
  selection: TextSelection;
}

/** Removes dots, commas and spaces from an amount. Texts that are not amounts stay unchanged. */
export const normalizeMoneyInput = (text: string): string =>
  /^-?[\d.,\s]*$/.test(text) ? text.replace(/[.,\s]/g, '') : text;

/** Adds dots to an amount: "1234567" becomes "1.234.567". */
export function formatMoneyInput(text: string): string {
  const raw = normalizeMoneyInput(text);
  return /^-?\d+$/.test(raw) ? raw.replace(/(?<=\d)(?=(\d{3})+$)/g, '.') : raw;
}

/** Formats an edited amount. Use this if the platform reports the caret position after the edit. */
export const editNativeMoneyInput = (
  oldText: string,
  text: string,
  selection?: TextSelection | null,
): MoneyEdit =>
  editMoney(oldText, text, ({ insertedTextEnd }) =>
    selection && isValidSelection(selection, text) ? selection.end : insertedTextEnd,
  );

/** Formats an edited amount. Use this if the platform reports the caret position before the edit. */
export const editMoneyInput = (oldText: string, text: string, before?: TextSelection | null): MoneyEdit =>
  editMoney(oldText, text, ({ insertedTextEnd }) =>
    before ? Math.min(Math.max(before.end + text.length - oldText.length, 0), text.length) : insertedTextEnd,
  );

function editMoney(
  oldText: string,
  text: string,
  getCaret: (change: { insertedTextEnd: number }) => number,
): MoneyEdit {
  const { start, removedTextEnd, insertedTextEnd } = findChangedRange(oldText, text);
  let caretInEditedText = getCaret({ insertedTextEnd });
  let editedText = text;
  const isOnlyDotRemoved = oldText.slice(start, removedTextEnd) === '.' && insertedTextEnd === start;
  if (isOnlyDotRemoved && /\d/.test(oldText.charAt(start - 1))) {
    // If the user deletes a dot, this deletes the digit before it.
    editedText = text.slice(0, start - 1) + text.slice(start);
    caretInEditedText = start - 1;
  }
  const raw = normalizeMoneyInput(editedText);
  const digitsBeforeCaret = normalizeMoneyInput(editedText.slice(0, caretInEditedText)).length;
  const caretInFormattedText = findCaretPosition(digitsBeforeCaret, formatMoneyInput(raw));
  return { raw, selection: { start: caretInFormattedText, end: caretInFormattedText } };
}

/** Finds the part in which two texts differ. */
function findChangedRange(before: string, after: string) {
  let start = 0;
  while (start < before.length && start < after.length && before[start] === after[start]) start += 1;
  let removedTextEnd = before.length;
  let insertedTextEnd = after.length;
  while (
    removedTextEnd > start &&
    insertedTextEnd > start &&
    before[removedTextEnd - 1] === after[insertedTextEnd - 1]
  ) {
    removedTextEnd -= 1;
    insertedTextEnd -= 1;
  }
  return { start, removedTextEnd, insertedTextEnd };
}

const isValidSelection = ({ start, end }: TextSelection, text: string) =>
  Number.isInteger(start) && Number.isInteger(end) && 0 <= start && start <= end && end <= text.length;

/** Returns the position after the given number of characters. Dots are not counted. */
function findCaretPosition(characterCount: number, formattedText: string): number {
  let caretPosition = 0;
  for (
    let remaining = characterCount;
    remaining > 0 && caretPosition < formattedText.length;
    caretPosition += 1
  ) {
    if (formattedText[caretPosition] !== '.') remaining -= 1;
  }
  return caretPosition;
}

/** Whether the user has moved the caret. */
export const shouldReleaseMoneySelection = (
  reportedSelection: TextSelection,
  forcedSelection?: TextSelection | null,
  selectionReportedWithEdit?: TextSelection | null,
): boolean =>
  Boolean(forcedSelection) &&
  !isSameSelection(reportedSelection, forcedSelection) &&
  !isSameSelection(reportedSelection, selectionReportedWithEdit);

export const isSameSelection = (first: TextSelection, second?: TextSelection | null): boolean =>
  first.start === second?.start && first.end === second.end;
