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

const after = (...actions: OtpAction[]) => actions.reduce(otpReducer, initialOtpState());
const input = (value: string): OtpAction => ({ type: 'input', value });
const wrongTry: OtpAction[] = [{ type: 'submit' }, { type: 'wrongCode' }];
const expired: OtpAction = { type: 'expired', message: 'late' };
const failed: OtpAction = { type: 'failed', message: 'offline' };
const locked = [input('123456'), ...Array(5).fill(wrongTry).flat()];

test.each<[string, OtpAction[], object]>([
  ['digits are all that is kept', [input('12-34 5678')], { code: '123456' }],
  [
    'a wrong code costs a try',
    [input('123456'), ...wrongTry],
    { attemptsLeft: 4, status: 'editing', error: 'wrong' },
  ],
  ['typing clears the error', [input('123456'), ...wrongTry, input('1')], { attemptsLeft: 4, error: null }],
  [
    'five wrong codes lock the form',
    locked,
    { attemptsLeft: 0, status: 'locked', error: 'wrong', code: '123456' },
  ],
  [
    'a locked form takes digits only',
    [...locked, input('9')],
    { status: 'locked', error: 'wrong', code: '9' },
  ],
  [
    'a failure leaves it locked',
    [...locked, failed],
    { status: 'locked', error: 'other', message: 'offline' },
  ],
  ['a new code opens it', [...locked, { type: 'resent' }], initialOtpState()],
  [
    'time may run out during a check',
    [input('123456'), { type: 'submit' }, expired],
    { status: 'locked', error: 'expired' },
  ],
])('%s', (_, actions, state) => {
  expect(after(...actions)).toMatchObject(state);
});

test.each<[string, OtpAction[], OtpAction]>([
  ['five digits', [input('12345')], { type: 'submit' }],
  ['a locked form', locked, { type: 'submit' }],
  ['a locked form', locked, { type: 'wrongCode' }],
  ['a running check', [input('123456'), { type: 'submit' }], input('1')],
  ['an accepted code', [{ type: 'verified' }], expired],
  ['an accepted code', [{ type: 'verified' }], { type: 'resent' }],
])('%s: the very same state', (_, actions, action) => {
  const state = after(...actions);
  expect(otpReducer(state, action)).toBe(state);
});

test('the sixth digit submits, but no code twice', () => {
  const full = after(input('123456'));
  expect(shouldAutoSubmitOtp(full, true, null)).toBe(true);
  expect(shouldAutoSubmitOtp(full, true, '123456')).toBe(false);
  expect(shouldAutoSubmitOtp(full, false, null)).toBe(false);
});

test('a code lives for five minutes from the moment it was sent, also when that was time 0', () => {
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
