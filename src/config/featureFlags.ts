/** True for each feature that is enabled in this build. */
export const featureFlags = {
  learning: true,
  learningCloud: false,
  learningAi: true,
  // Don't shorten `process.env.EXPO_PUBLIC_CASHFLOW`: the build replaces exactly this text with its value.
  cashflowCloud: process.env.EXPO_PUBLIC_CASHFLOW?.trim() === 'on',
} as const;
