import { TurboModuleRegistry } from 'react-native';

/** The progress of checking a phone number by SMS. */
export type PhoneAuthState = {
  state: string;
  verificationId: string | null;
  /** The code from the SMS, or null if Android couldn't read it automatically. */
  code: string | null;
  error?: unknown;
};

/** Checks with Firebase that a phone number belongs to the user. */
export type PhoneAuthDriver = {
  verifyPhoneNumber(
    phone: string,
    autoVerifySeconds: number,
    forceResend: boolean,
    onState: (state: PhoneAuthState) => void,
    onFailure: (error: unknown) => void,
  ): void;
  signInWithCode(verificationId: string, code: string): Promise<string>;
  currentIdToken(): Promise<string | null>;
  /** Returns an ID token if this phone number is already verified on this device, or null. */
  instantIdToken(phone: string): Promise<string | null>;
  /** Deletes the temporary Firebase user after the verification. Never rejects. */
  cleanup(): Promise<void>;
};

type Firebase = typeof import('@react-native-firebase/auth');

let phoneAuthDriver: PhoneAuthDriver | null | undefined;

/** Returns null if this version of the app can't verify phone numbers. */
export function getPhoneAuthDriver(): PhoneAuthDriver | null {
  if (phoneAuthDriver === undefined) phoneAuthDriver = createPhoneAuthDriver();
  return phoneAuthDriver;
}

/** Returns null if this version of the app doesn't use Firebase. */
function createPhoneAuthDriver(): PhoneAuthDriver | null {
  try {
    // Without the native module, loading the package would crash the app.
    if (!TurboModuleRegistry.get('NativeRNFBTurboApp')) throw new Error('this build has no Firebase');
    const { getApps } = require('@react-native-firebase/app') as typeof import('@react-native-firebase/app');
    if (getApps().length === 0) {
      console.warn('[TandryFirebase] no default Firebase app; SMS sign-up hidden');
      return null;
    }
    return createFirebaseDriver(require('@react-native-firebase/auth'));
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    console.warn('[TandryFirebase] unavailable; SMS sign-up hidden:', reason);
    return null;
  }
}

function createFirebaseDriver(firebase: Firebase): PhoneAuthDriver {
  const auth = firebase.getAuth();
  const getIdToken = (user: typeof auth.currentUser) => (user ? firebase.getIdToken(user) : null);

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
    currentIdToken: async () => getIdToken(auth.currentUser),
    async instantIdToken(phone) {
      const user = auth.currentUser;
      const hasPhoneNumber =
        user?.phoneNumber === phone ||
        user?.providerData.some(
          ({ providerId, phoneNumber }) => providerId === 'phone' && phoneNumber === phone,
        );
      return hasPhoneNumber ? getIdToken(user) : null;
    },
    async cleanup() {
      const user = auth.currentUser;
      if (user) await firebase.deleteUser(user).catch(() => {});
      await firebase.signOut(auth).catch(() => {});
    },
  };
}
