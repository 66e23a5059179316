// The app's people live there, and a test must be able to tell local time from UTC.
process.env.TZ ||= 'Asia/Ho_Chi_Minh';

const { transformIgnorePatterns } = require('jest-expo/jest-preset');

module.exports = {
  preset: 'jest-expo/android',
  // Published as modules only, which Node's tests can't take as they are.
  transformIgnorePatterns: transformIgnorePatterns.map((pattern) => pattern.replace('(?!(', '(?!(@noble|')),
  testMatch: ['<rootDir>/{src,testing,scripts}/**/*.test.{ts,tsx}'],
  moduleNameMapper: {
    // Node has no camera, database or browser: each capability has a version for tests, or serves as it is.
    '^@/src/platform/([\\w-]+)$': ['<rootDir>/testing/platform/$1', '<rootDir>/src/platform/$1'],
    '^@/(.*)$': '<rootDir>/$1',
  },
  // A test that hangs fails all the same; one on a crowded machine gets the time it needs.
  testTimeout: 30_000,
  // Several runs often go on side by side; the whole check asks for more.
  maxWorkers: 2,
  cacheDirectory: process.env.JEST_CACHE || '<rootDir>/.cache/jest',
};
