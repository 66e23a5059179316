// Most users live in this time zone. It also differs from UTC, so that tests notice if the two are confused.
process.env.TZ ||= 'Asia/Ho_Chi_Minh';

const { transformIgnorePatterns } = require('jest-expo/jest-preset');

module.exports = {
  preset: 'jest-expo/android',
  // These packages are only published as ES modules, which Jest must transform first.
  transformIgnorePatterns: transformIgnorePatterns.map((pattern) => pattern.replace('(?!(', '(?!(@noble|')),
  testMatch: ['<rootDir>/{src,testing,scripts}/**/*.test.{ts,tsx}'],
  moduleNameMapper: {
    // Node has no camera or other device features. So tests use the modules in testing/platform/, or the original if
    // there is none.
    '^@/src/platform/([\\w-]+)$': ['<rootDir>/testing/platform/$1', '<rootDir>/src/platform/$1'],
    '^@/(.*)$': '<rootDir>/$1',
  },
  // High enough for a slow machine.
  testTimeout: 30_000,
  // Several test runs often share the machine. The complete check sets a higher number.
  maxWorkers: 2,
  cacheDirectory: process.env.JEST_CACHE || '<rootDir>/.cache/jest',
};
