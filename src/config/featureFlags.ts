/** Whether a feature is enabled in this build. */
export const featureFlags = {
  learning: true,
  learningCloud: false,
  learningAi: true,
  // Must be written in full, because the build replaces exactly this expression with its value.
  cashflowCloud: process.env.EXPO_PUBLIC_CASHFLOW?.trim() === 'on',
} as const;
