/** The languages that the app speaks, the default one first. */
export const languageCodes = ['vi', 'en'] as const;

export type Language = (typeof languageCodes)[number];
