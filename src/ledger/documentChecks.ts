export type Fields = Record<string, unknown>;

/** Whatever is no record has no fields, and so fails every rule about them. */
export function fieldsOf(value: unknown): Fields {
  return typeof value === 'object' && value !== null ? (value as Fields) : {};
}

export const isNonEmptyList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.length > 0;

export function assertValid(met: unknown, complaint: string): asserts met {
  if (!met) throw new Error(complaint);
}
