/** The languages of the app. The default is Vietnamese. */
export const languageCodes = ['vi', 'en'] as const;

export type Language = (typeof languageCodes)[number];
