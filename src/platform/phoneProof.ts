import { optionalNativeModule } from './device';

/** What happens to an SMS on its way. "error" and "verified" end it; any other state is a step. */
export type PhoneProofState = {
  state: string;
  verificationId: string | null;
  /** The code, when the phone read it from the SMS by itself. */
  code: string | null;
  error?: unknown;
};

/** Proves that the person holds a phone number. A proof is an ID token that the server can check. */
export type PhoneProofDriver = {
  verifyPhoneNumber(
    phone: string,
    autoVerifySeconds: number,
    forceResend: boolean,
    onState: (state: PhoneProofState) => void,
    onFailure: (error: unknown) => void,
  ): void;
  signInWithCode(verificationId: string, code: string): Promise<string>;
  currentIdToken(): Promise<string | null>;
  /** A proof when the phone user signed in on this device has this number. */
  instantIdToken(phone: string): Promise<string | null>;
  /** The phone user serves as a proof only: deletes it and signs out. Never fails. */
  cleanup(): Promise<void>;
};

/** Firebase Authentication, as the builds that have it offer it. */
type FirebasePhoneModule = Omit<PhoneProofDriver, 'verifyPhoneNumber'> & {
  /** False when the build names no Firebase project. */
  configured: boolean;
  /** Resolves once no more states will follow. */
  verifyPhoneNumber(
    request: number,
    phone: string,
    autoVerifySeconds: number,
    forceResend: boolean,
    language: string,
  ): Promise<void>;
  addListener(
    event: 'state',
    listener: (state: PhoneProofState & { request: number }) => void,
  ): { remove(): void };
};

let driver: PhoneProofDriver | null | undefined;

/** Null where numbers cannot be proven, because the build has no Firebase Authentication. */
export function phoneProof(): PhoneProofDriver | null {
  if (driver === undefined) driver = findDriver();
  return driver;
}

function findDriver(): PhoneProofDriver | null {
  const firebase = optionalNativeModule<FirebasePhoneModule>('TandryPhoneProof');
  if (!firebase) {
    console.warn('[TandryFirebase] unavailable; SMS sign-up hidden: this build has no Firebase');
    return null;
  }
  if (!firebase.configured) {
    console.warn('[TandryFirebase] no default Firebase app; SMS sign-up hidden');
    return null;
  }
  let requests = 0;
  return {
    verifyPhoneNumber(phone, autoVerifySeconds, forceResend, onState, onFailure) {
      requests += 1;
      const own = requests;
      const subscription = firebase.addListener('state', ({ request, ...state }) => {
        if (request === own) onState(state);
      });
      firebase
        .verifyPhoneNumber(own, phone, autoVerifySeconds, forceResend, 'vi')
        .catch(onFailure)
        .finally(() => subscription.remove());
    },
    signInWithCode: (verificationId, code) => firebase.signInWithCode(verificationId, code),
    currentIdToken: () => firebase.currentIdToken(),
    instantIdToken: (phone) => firebase.instantIdToken(phone),
    cleanup: () => firebase.cleanup(),
  };
}
