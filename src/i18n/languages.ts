/** The languages of the app. The first one is the default. */
export const languageCodes = ['vi', 'en'] as const;

export type Language = (typeof languageCodes)[number];
