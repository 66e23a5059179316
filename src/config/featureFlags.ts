/** Features that this build has (true) or only carries along, asleep (false). */
export const featureFlags = {
  learning: true,
  learningCloud: false,
  learningAi: true,
  // Spelled out, because the build replaces this very expression by its value.
  cashflowCloud: process.env.EXPO_PUBLIC_CASHFLOW?.trim() === 'on',
} as const;
