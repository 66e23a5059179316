/** The optional features of the app. True means that the feature is enabled. */
export const featureFlags = {
  learning: true,
  learningCloud: false,
  learningAi: true,
  // Don't shorten `process.env.EXPO_PUBLIC_CASHFLOW`, because the build replaces this text with its value.
  cashflowCloud: process.env.EXPO_PUBLIC_CASHFLOW?.trim() === 'on',
} as const;
