/*
 * Checks the JSON bodies of requests field by field. A route describes its body as a record of
 * `Check` functions, and `readFields` runs them and derives the type of the result from them. The
 * other exports are such checks, or functions that build one from limits or from another check.
 */
import { isAmount, isMoney } from '@/src/ledger/money';
import { RequestError } from './routing';

type Check<Value> = (value: unknown) => value is Value;
type FieldChecks = Record<string, Check<unknown>>;
/**
 * Turns checks into the types they prove: `{ name: Check<string> }` becomes `{ name: string }`.
 */
type Values<Fields extends FieldChecks> = {
  [Name in keyof Fields]: Fields[Name] extends Check<infer Value> ? Value : never;
};

/** Returns the fields of a request body. Throws if a field is invalid, missing or unknown. */
export function readFields<Required extends FieldChecks, Optional extends FieldChecks = Record<never, never>>(
  body: unknown,
  required: Required,
  optional: Optional = {} as Optional,
): Values<Required> & Partial<Values<Optional>> {
  if (typeof body !== 'object' || body === null)
    throw new RequestError(400, 'The body must be a JSON object');
  // Goes through the expected names, so a missing field reaches its check as undefined and usually
  // fails there.
  for (const [name, check] of Object.entries(required)) {
    if (!check((body as Record<string, unknown>)[name])) throw new RequestError(400, `Invalid ${name}`);
  }
  // Goes through the names that were sent, which validates optional fields and finds unknown ones.
  for (const [name, value] of Object.entries(body)) {
    const check = Object.hasOwn(required, name) ? required[name] : optional[name];
    if (!check?.(value)) throw new RequestError(400, `${check ? 'Invalid' : 'Unknown'} ${name}`);
  }
  // This is the same object as `body`, not a copy.
  return body as Values<Required> & Partial<Values<Optional>>;
}

/** Counts most emoji as one character. */
const isTextWithin = (text: string, maxLength: number) =>
  text.length <= maxLength || [...text].length <= maxLength;

/**
 * Trims only to detect blank text. Surrounding spaces stay in the value and count towards the
 * length.
 */
export const isNonBlankText =
  (maxLength = 160): Check<string> =>
  (value): value is string =>
    typeof value === 'string' && value.trim() !== '' && isTextWithin(value, maxLength);

export const isTextUpTo =
  (maxLength: number): Check<string> =>
  (value): value is string =>
    typeof value === 'string' && isTextWithin(value, maxLength);

export const isOneOf =
  <Value extends string>(...values: Value[]): Check<Value> =>
  (value): value is Value =>
    values.includes(value as Value);

export const isIntegerBetween =
  (min: number, max: number): Check<number> =>
  (value): value is number =>
    Number.isInteger(value) && (value as number) >= min && (value as number) <= max;

/**
 * Both limits are allowed. NaN fails, because its comparisons are false.
 */
export const isNumberBetween =
  (min: number, max: number): Check<number> =>
  (value): value is number =>
    typeof value === 'number' && value >= min && value <= max;

/**
 * Accepts null but not undefined, so a required field must still be sent.
 */
export const isNullOr =
  <Value>(check: Check<Value>): Check<Value | null> =>
  (value): value is Value | null =>
    value === null || check(value);

export const isListOf =
  <Value>(check: Check<Value>, max: number): Check<Value[]> =>
  (value): value is Value[] =>
    Array.isArray(value) && value.length <= max && value.every(check);

export const isBoolean: Check<boolean> = (value): value is boolean => typeof value === 'boolean';
export const isValidAmount: Check<number> = isAmount;
export const isValidMoney: Check<number> = isMoney;
export const isVersion = isIntegerBetween(1, Number.MAX_SAFE_INTEGER);
export const isId = isNonBlankText(128);
/**
 * Accepts undefined as well, so a required field with this check may be missing.
 */
export const isAnyValue = (_value: unknown): _value is unknown => true;

export const isCurrencyCode: Check<string> = (value): value is string =>
  typeof value === 'string' && /^[A-Z]{3}$/.test(value);

/**
 * The pattern demands the final Z, because `Date.parse` also accepts other offsets. `Date.parse`
 * in turn rejects a month 13, which fits the pattern.
 */
export const isUtcTime: Check<string> = (value): value is string =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}T.+Z$/.test(value) && !Number.isNaN(Date.parse(value));
