import {
  canResendOtp,
  formatCountdown,
  initialOtpState,
  isOtpExpired,
  type OtpAction,
  otpReducer,
  otpSecondsLeft,
  shouldAutoSubmitOtp,
} from './otpState';

const stateAfter = (...actions: OtpAction[]) => actions.reduce(otpReducer, initialOtpState());
const input = (value: string): OtpAction => ({ type: 'input', value });
const wrongAttempt: OtpAction[] = [{ type: 'submit' }, { type: 'wrongCode' }];
const expired: OtpAction = { type: 'expired', message: 'late' };
const failed: OtpAction = { type: 'failed', message: 'offline' };
const locked = [input('123456'), ...Array(5).fill(wrongAttempt).flat()];

test.each<[string, OtpAction[], object]>([
  ['keeps only the digits of the input', [input('12-34 5678')], { code: '123456' }],
  [
    'a wrong code uses up one attempt',
    [input('123456'), ...wrongAttempt],
    { attemptsLeft: 4, status: 'editing', error: 'wrong' },
  ],
  [
    'typing clears the error',
    [input('123456'), ...wrongAttempt, input('1')],
    { attemptsLeft: 4, error: null },
  ],
  [
    'five wrong codes lock the form',
    locked,
    { attemptsLeft: 0, status: 'locked', error: 'wrong', code: '123456' },
  ],
  [
    'a locked form still accepts digits',
    [...locked, input('9')],
    { status: 'locked', error: 'wrong', code: '9' },
  ],
  [
    'a connection error does not unlock the form',
    [...locked, failed],
    { status: 'locked', error: 'other', message: 'offline' },
  ],
  ['a new code unlocks the form', [...locked, { type: 'resent' }], initialOtpState()],
  [
    'a code can expire while it is being checked',
    [input('123456'), { type: 'submit' }, expired],
    { status: 'locked', error: 'expired' },
  ],
])('the form for entering a code works correctly: %s', (_, actions, state) => {
  expect(stateAfter(...actions)).toMatchObject(state);
});

test.each<[string, OtpAction[], OtpAction]>([
  ['an incomplete code', [input('12345')], { type: 'submit' }],
  ['a locked form', locked, { type: 'submit' }],
  ['a locked form', locked, { type: 'wrongCode' }],
  ['a code that is being checked', [input('123456'), { type: 'submit' }], input('1')],
  ['an accepted code', [{ type: 'verified' }], expired],
  ['an accepted code', [{ type: 'verified' }], { type: 'resent' }],
])('the form for entering a code ignores actions that are not allowed (%s)', (_, actions, action) => {
  const state = stateAfter(...actions);
  expect(otpReducer(state, action)).toBe(state);
});

test('submits the code automatically after the user enters the last digit', () => {
  const completeCode = stateAfter(input('123456'));
  expect(shouldAutoSubmitOtp(completeCode, true, null)).toBe(true);
  expect(shouldAutoSubmitOtp(completeCode, true, '123456')).toBe(false);
  expect(shouldAutoSubmitOtp(completeCode, false, null)).toBe(false);
});

test('a code from an email or SMS expires after five minutes', () => {
  expect([0, 299_001, 300_000, 400_000].map((now) => otpSecondsLeft(0, now))).toEqual([300, 1, 0, 0]);
  expect(isOtpExpired(null, 300_000)).toBe(false);
  expect([300, 59, 0, 605].map(formatCountdown)).toEqual(['5:00', '0:59', '0:00', '10:05']);

  const code = { delivery: 'ready' as const, resending: false, sentAt: 0, now: 10_000 };
  expect(canResendOtp(code)).toBe(false);
  expect(canResendOtp({ ...code, now: 300_000 })).toBe(true);
  expect(canResendOtp({ ...code, sentAt: null })).toBe(true);
  expect(canResendOtp({ ...code, delivery: 'failed' })).toBe(true);
  expect(canResendOtp({ ...code, delivery: 'sending', sentAt: null })).toBe(false);
  expect(canResendOtp({ ...code, resending: true, sentAt: null })).toBe(false);
});
