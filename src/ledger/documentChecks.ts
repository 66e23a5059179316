export type Fields = Record<string, unknown>;

/** Returns the value if it is an object. For any other value, returns an empty object. */
export function getFields(value: unknown): Fields {
  return typeof value === 'object' && value !== null ? (value as Fields) : {};
}

export const isNonEmptyList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.length > 0;

export function assertValid(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message);
}
