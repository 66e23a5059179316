import { isAmount, isMoney } from '@/src/ledger/money';
import { Refusal } from './routing';

type Check<Value> = (value: unknown) => value is Value;
type Checks = Record<string, Check<unknown>>;
type Values<Fields extends Checks> = {
  [Name in keyof Fields]: Fields[Name] extends Check<infer Value> ? Value : never;
};

/** The fields of a body, each checked. One that the server does not know is a mistake of the client too. */
export function read<Required extends Checks, Optional extends Checks = Record<never, never>>(
  body: unknown,
  required: Required,
  optional: Optional = {} as Optional,
): Values<Required> & Partial<Values<Optional>> {
  if (typeof body !== 'object' || body === null) throw new Refusal(400, 'A JSON object is needed.');
  for (const [name, check] of Object.entries(required)) {
    if (!check((body as Record<string, unknown>)[name])) throw new Refusal(400, `Invalid ${name}`);
  }
  for (const [name, value] of Object.entries(body)) {
    const check = Object.hasOwn(required, name) ? required[name] : optional[name];
    if (!check?.(value)) throw new Refusal(400, `${check ? 'Invalid' : 'Unknown'} ${name}`);
  }
  return body as Values<Required> & Partial<Values<Optional>>;
}

/** In characters as people count them; long texts are not taken apart without need. */
const fits = (text: string, longest: number) => text.length <= longest || [...text].length <= longest;

/** Text that is not blank. */
export const filled =
  (longest = 160): Check<string> =>
  (value): value is string =>
    typeof value === 'string' && value.trim() !== '' && fits(value, longest);

export const text =
  (longest: number): Check<string> =>
  (value): value is string =>
    typeof value === 'string' && fits(value, longest);

export const oneOf =
  <Value extends string>(...values: Value[]): Check<Value> =>
  (value): value is Value =>
    values.includes(value as Value);

export const integer =
  (least: number, most: number): Check<number> =>
  (value): value is number =>
    Number.isInteger(value) && (value as number) >= least && (value as number) <= most;

export const number =
  (least: number, most: number): Check<number> =>
  (value): value is number =>
    typeof value === 'number' && value >= least && value <= most;

export const nullable =
  <Value>(check: Check<Value>): Check<Value | null> =>
  (value): value is Value | null =>
    value === null || check(value);

export const list =
  <Value>(check: Check<Value>, most: number): Check<Value[]> =>
  (value): value is Value[] =>
    Array.isArray(value) && value.length <= most && value.every(check);

export const flag: Check<boolean> = (value): value is boolean => typeof value === 'boolean';
export const amount: Check<number> = isAmount;
export const money: Check<number> = isMoney;
export const version = integer(1, Number.MAX_SAFE_INTEGER);
export const id = filled(128);
export const anything = (_value: unknown): _value is unknown => true;

export const currency: Check<string> = (value): value is string =>
  typeof value === 'string' && /^[A-Z]{3}$/.test(value);

export const instant: Check<string> = (value): value is string =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}T.+Z$/.test(value) && !Number.isNaN(Date.parse(value));
