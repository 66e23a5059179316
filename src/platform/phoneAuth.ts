import { TurboModuleRegistry } from 'react-native';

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

type Firebase = typeof import('@react-native-firebase/auth');

let driver: PhoneProofDriver | null | undefined;

/** Null where numbers cannot be proven, because the build has no Firebase Authentication. */
export function getPhoneProofDriver(): PhoneProofDriver | null {
  if (driver === undefined) driver = findDriver();
  return driver;
}

/** The packages are there for every build, their native side only where the build names a Firebase project. */
function findDriver(): PhoneProofDriver | null {
  try {
    // Loading a package without its native side ends the app, whatever is caught here.
    if (!TurboModuleRegistry.get('NativeRNFBTurboApp')) throw new Error('this build has no Firebase');
    const { getApps } = require('@react-native-firebase/app') as typeof import('@react-native-firebase/app');
    if (getApps().length === 0) {
      console.warn('[TandryFirebase] no default Firebase app; SMS sign-up hidden');
      return null;
    }
    return firebaseDriver(require('@react-native-firebase/auth'));
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    console.warn('[TandryFirebase] unavailable; SMS sign-up hidden:', reason);
    return null;
  }
}

function firebaseDriver(firebase: Firebase): PhoneProofDriver {
  const auth = firebase.getAuth();
  const proofOf = (user: typeof auth.currentUser) => (user ? firebase.getIdToken(user) : null);

  return {
    verifyPhoneNumber(phone, autoVerifySeconds, forceResend, onState, onFailure) {
      firebase.setLanguageCode(auth, 'vi').catch(() => {});
      try {
        firebase
          .verifyPhoneNumber(auth, phone, autoVerifySeconds, forceResend)
          .on(
            'state_changed',
            ({ error, ...state }) => onState(error ? { ...state, error } : state),
            onFailure,
          );
      } catch (error) {
        onFailure(error);
      }
    },
    async signInWithCode(verificationId, code) {
      const credential = firebase.PhoneAuthProvider.credential(verificationId, code);
      const { user } = await firebase.signInWithCredential(auth, credential);
      return firebase.getIdToken(user);
    },
    currentIdToken: async () => proofOf(auth.currentUser),
    async instantIdToken(phone) {
      const user = auth.currentUser;
      const isTheirs =
        user?.phoneNumber === phone ||
        user?.providerData.some(
          ({ providerId, phoneNumber }) => providerId === 'phone' && phoneNumber === phone,
        );
      return isTheirs ? proofOf(user) : null;
    },
    async cleanup() {
      const user = auth.currentUser;
      if (user) await firebase.deleteUser(user).catch(() => {});
      await firebase.signOut(auth).catch(() => {});
    },
  };
}
