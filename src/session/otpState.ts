export const otpLength = 6;
export const otpLifetimeMs = 300_000;
export const otpMaxAttempts = 5;
export const otpExpiredMessage = 'Mã đã hết hạn. Hãy gửi lại mã.';

/** The form for a one-time code: what is typed, and what became of it. */
export interface OtpState {
  code: string;
  attemptsLeft: number;
  /** "locked": nothing can be submitted until a new code went out. */
  status: 'editing' | 'verifying' | 'verified' | 'locked';
  error: 'wrong' | 'expired' | 'other' | null;
  /** The sentence that goes with "expired" and "other". */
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

/** The sixth digit submits by itself, but a refused code is not sent again until it is changed. */
export const shouldAutoSubmitOtp = (state: OtpState, ready: boolean, lastSubmitted: string | null) =>
  ready && canSubmitOtp(state) && state.code !== lastSubmitted;

/** An action that does not apply gives back the very same state. */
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

/** A code that arrived cannot be replaced while it is valid. */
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
