/** A place in a text, or a stretch of it, in UTF-16 units. */
export interface Selection {
  start: number;
  end: number;
}

export interface MoneyEdit {
  /** The amount without its dots, as the caller stores it. */
  raw: string;
  /** The caret in the formatted amount. */
  selection: Selection;
}

/** An amount loses its separators; a text that is no amount stays as it is, for the form to judge. */
export const normalizeMoneyInput = (text: string): string =>
  /^-?[\d.,\s]*$/.test(text) ? text.replace(/[.,\s]/g, '') : text;

/** Dots between groups of three, for amounts of any length: it never becomes a number on the way. */
export function formatMoneyInput(text: string): string {
  const raw = normalizeMoneyInput(text);
  return /^-?\d+$/.test(raw) ? raw.replace(/(?<=\d)(?=(\d{3})+$)/g, '.') : raw;
}

/** An edit on a platform that reports where the caret is after it. */
export const editNativeMoneyInput = (shown: string, text: string, selection?: Selection | null): MoneyEdit =>
  editMoney(shown, text, ({ insertedUpTo }) =>
    selection && isWithin(selection, text) ? selection.end : insertedUpTo,
  );

/** An edit on a platform that only tells where the caret was before it. */
export const editMoneyInput = (shown: string, text: string, before?: Selection | null): MoneyEdit =>
  editMoney(shown, text, ({ insertedUpTo }) =>
    before ? Math.min(Math.max(before.end + text.length - shown.length, 0), text.length) : insertedUpTo,
  );

function editMoney(
  shown: string,
  text: string,
  caretAfter: (change: { insertedUpTo: number }) => number,
): MoneyEdit {
  const { start, removedUpTo, insertedUpTo } = difference(shown, text);
  let caret = caretAfter({ insertedUpTo });
  let edited = text;
  const dotRemoved = shown.slice(start, removedUpTo) === '.' && insertedUpTo === start;
  if (dotRemoved && /\d/.test(shown.charAt(start - 1))) {
    // The dots are ours: whoever deletes one means the digit before it.
    edited = text.slice(0, start - 1) + text.slice(start);
    caret = start - 1;
  }
  const raw = normalizeMoneyInput(edited);
  const digitsBefore = normalizeMoneyInput(edited.slice(0, caret)).length;
  const place = placeAfter(digitsBefore, formatMoneyInput(raw));
  return { raw, selection: { start: place, end: place } };
}

/** The stretch where two texts differ. */
function difference(before: string, after: string) {
  let start = 0;
  while (start < before.length && start < after.length && before[start] === after[start]) start += 1;
  let removedUpTo = before.length;
  let insertedUpTo = after.length;
  while (removedUpTo > start && insertedUpTo > start && before[removedUpTo - 1] === after[insertedUpTo - 1]) {
    removedUpTo -= 1;
    insertedUpTo -= 1;
  }
  return { start, removedUpTo, insertedUpTo };
}

const isWithin = ({ start, end }: Selection, text: string) =>
  Number.isInteger(start) && Number.isInteger(end) && 0 <= start && start <= end && end <= text.length;

/** Just after the given number of characters, not counting dots. */
function placeAfter(characters: number, formatted: string): number {
  let place = 0;
  for (let left = characters; left > 0 && place < formatted.length; place += 1) {
    if (formatted[place] !== '.') left -= 1;
  }
  return place;
}

/**
 * Whether a reported selection is the hand's own, so that the field stops holding the caret. Right after an
 * edit the platform reports the caret of the unformatted text: that one is not.
 */
export const shouldReleaseMoneySelection = (
  reported: Selection,
  held?: Selection | null,
  reportedWithEdit?: Selection | null,
): boolean => Boolean(held) && !isSame(reported, held) && !isSame(reported, reportedWithEdit);

export const isSame = (one: Selection, other?: Selection | null): boolean =>
  one.start === other?.start && one.end === other.end;
