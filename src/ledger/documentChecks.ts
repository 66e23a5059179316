export type Fields = Record<string, unknown>;

/** Returns the value as an object, or an empty object if it is something else. */
export function getFields(value: unknown): Fields {
  return typeof value === 'object' && value !== null ? (value as Fields) : {};
}

export const isNonEmptyList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.length > 0;

export function assertValid(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message);
}
