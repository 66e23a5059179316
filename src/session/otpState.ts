export const otpLength = 6;
export const otpLifetimeMs = 300_000;
export const otpMaxAttempts = 5;
export const otpExpiredMessage = 'Mã đã hết hạn. Hãy gửi lại mã.';

/** The state of the form where the user enters a code. */
export interface OtpState {
  code: string;
  attemptsLeft: number;
  /** "locked" means that the user must request a new code. */
  status: 'editing' | 'verifying' | 'verified' | 'locked';
  error: 'wrong' | 'expired' | 'other' | null;
  /** The error message, or null. */
  message: string | null;
}

export type OtpAction =
  | { type: 'input'; value: string }
  | { type: 'submit' }
  | { type: 'wrongCode' }
  | { type: 'expired'; message: string }
  | { type: 'failed'; message: string }
  | { type: 'verified' }
  | { type: 'resent' };

export const initialOtpState = (): OtpState => ({
  code: '',
  attemptsLeft: otpMaxAttempts,
  status: 'editing',
  error: null,
  message: null,
});

export const sanitizeOtpInput = (text: string) => text.replace(/[^0-9]/g, '').slice(0, otpLength);

export const canSubmitOtp = ({ status, code }: OtpState) => status === 'editing' && code.length === otpLength;

/** Returns true if the code is complete and was not submitted yet. */
export const shouldAutoSubmitOtp = (state: OtpState, ready: boolean, lastSubmitted: string | null) =>
  ready && canSubmitOtp(state) && state.code !== lastSubmitted;

/** Returns the new state of the form after an action. */
export function otpReducer(state: OtpState, action: OtpAction): OtpState {
  const { status } = state;
  if (status === 'verified' && action.type !== 'verified') return state;

  switch (action.type) {
    case 'input': {
      if (status === 'verifying') return state;
      const code = sanitizeOtpInput(action.value);
      return status === 'locked' ? { ...state, code } : { ...state, code, error: null, message: null };
    }
    case 'submit':
      return canSubmitOtp(state) ? { ...state, status: 'verifying', error: null, message: null } : state;
    case 'wrongCode': {
      if (status !== 'verifying') return state;
      const attemptsLeft = Math.max(0, state.attemptsLeft - 1);
      return {
        ...state,
        attemptsLeft,
        status: attemptsLeft ? 'editing' : 'locked',
        error: 'wrong',
        message: null,
      };
    }
    case 'expired':
      return { ...state, status: 'locked', error: 'expired', message: action.message };
    case 'failed':
      return {
        ...state,
        status: status === 'locked' ? 'locked' : 'editing',
        error: 'other',
        message: action.message,
      };
    case 'verified':
      return { ...state, status: 'verified', error: null, message: null };
    case 'resent':
      return initialOtpState();
  }
}

export const otpSecondsLeft = (sentAt: number | null, now: number) =>
  sentAt === null ? null : Math.max(0, Math.ceil((sentAt + otpLifetimeMs - now) / 1000));

export const isOtpExpired = (sentAt: number | null, now: number) => otpSecondsLeft(sentAt, now) === 0;

/** Returns whether the user can request a new code. */
export function canResendOtp(code: {
  delivery: 'ready' | 'sending' | 'failed';
  resending: boolean;
  sentAt: number | null;
  now: number;
}) {
  if (code.resending || code.delivery === 'sending') return false;
  return code.delivery === 'failed' || code.sentAt === null || isOtpExpired(code.sentAt, code.now);
}

export const formatCountdown = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
