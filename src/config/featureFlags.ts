/** Features that this build has (true) or only carries along, asleep (false). */
export const featureFlags = {
  learning: true,
  learningCloud: false,
  learningAi: true,
  cashflowCloud: false,
} as const;
