import {
  canApplyNow,
  canAutoDownload,
  choosePlayMode,
  isRequired,
  opensApplyWindow,
  shouldCheck,
  showBanner,
  showGate,
} from './updateRules';
import type { AppUpdateState } from './updateState';

const now = 1_772_427_600_000;

test.each([
  [now - 21_599_999, false],
  [now - 21_600_000, true],
  [now + 1, true],
  [Number.NaN, true],
  [null, true],
])('if the last update check was at %s, shouldCheck returns %s', (lastCheckAt, due) => {
  expect(shouldCheck(lastCheckAt, now)).toBe(due);
  expect(shouldCheck(lastCheckAt, now, { force: true })).toBe(true);
});

test.each([
  [{ unmetered: false, batteryPercent: 100, charging: true }, false],
  [{ unmetered: true, batteryPercent: 19, charging: false }, false],
  [{ unmetered: true, batteryPercent: 19, charging: true }, true],
  [{ unmetered: true, batteryPercent: 20, charging: false }, true],
  [null, false],
])('with %j, canAutoDownload returns %s', (conditions, downloads) => {
  expect(canAutoDownload({ required: false, conditions })).toBe(downloads);
  expect(canAutoDownload({ required: true, conditions })).toBe(true);
});

test.each([
  [now - 20_000, true],
  [now - 20_001, false],
  [now + 1, false],
  [null, false],
])('if the app was opened at %s, canApplyNow returns %s', (windowOpenedAt, applies) => {
  expect(canApplyNow({ required: false, windowOpenedAt, now })).toBe(applies);
  expect(canApplyNow({ required: true, windowOpenedAt, now })).toBe(true);
});

test('installs an update after the app was in the background for two minutes', () => {
  expect([now - 119_999, now - 120_000, null].map((leftAt) => opensApplyWindow(leftAt, now))).toEqual([
    false,
    true,
    false,
  ]);
});

test("the user can't use the app without a required update", () => {
  expect(isRequired({ minSupported: 50, installedCode: 49 })).toBe(true);
  expect(isRequired({ minSupported: 50, installedCode: 50 })).toBe(false);
  expect(isRequired({ releaseRequired: true, minSupported: null, installedCode: 50 })).toBe(true);

  const kinds = ['none', 'available', 'required', 'downloaded', 'failed'] as const;
  const states = kinds.map((kind): AppUpdateState => ({ kind }));
  expect(states.map((state) => showBanner(state, false))).toEqual([false, true, false, true, true]);
  expect(states.map((state) => showGate(state, true))).toEqual([false, true, true, true, true]);
  expect(states.some((state) => showBanner(state, true) || showGate(state, false))).toBe(false);
});

test.each([
  [{}, 'none'],
  [{ available: true, immediateAllowed: true, priority: 4 }, 'immediate'],
  [{ available: true, immediateAllowed: true, flexibleAllowed: true, priority: 3 }, 'flexible'],
  [{ available: true, flexibleAllowed: true, priority: 5 }, 'flexible'],
  [{ available: true, immediateAllowed: true, priority: 3 }, 'none'],
])('for the Play Store data %j, the update mode is "%s"', (reportedInfo, mode) => {
  const nothing = { available: false, downloaded: false, inProgress: false };
  const info = { ...nothing, immediateAllowed: false, flexibleAllowed: false, priority: 0, ...reportedInfo };
  expect(choosePlayMode({ info, installedCode: 40, minSupported: null })).toBe(mode);
});
