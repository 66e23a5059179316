/*
 * Returns the native modules as plain objects keyed by module name, which the engine then wraps
 * for the script. Most answers that can vary are read from the phone at the time of the call, so a
 * test can change the phone while the app runs. Photos are real files in the phone's cache folder,
 * and notifications and the shared file are stored on the phone itself. Encryption is real
 * AES-256-GCM, in which SealedData carries the result of encryptAsync to decrypt with the
 * authentication tag at the end of the ciphertext.
 */
import { createCipheriv, createDecipheriv, createHash, randomBytes, randomUUID } from 'node:crypto';
import { copyFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { ReceiptOcrLine } from '@/src/receipts/parser/receiptTypes';
import { ocrLinesFromText } from '../ocrLinesFromText';
import type { App } from './app';
import { Shared } from './engine';
import type { Phone } from './phone';
import { cameraPhotoSize } from './screen';
import { cloudUri } from './storage';

/** Simulates the native modules of the phone, except those for storage and network. */
export function createDeviceModules(phone: Phone, app: App) {
  // Only makes a new random name. The cache folder must already exist when a caller writes the
  // file.
  const newPhotoUri = () => `file://${phone.folder}/cache/${randomUUID()}.jpg`;

  class Image extends Shared {
    width = cameraPhotoSize.width;
    height = cameraPhotoSize.height;
    constructor(readonly uri: string) {
      super();
    }
    async saveAsync() {
      // The bytes are copied unchanged under a new name, so the source photo stays in place. The
      // reported size is the camera's fixed size, whatever the source contains.
      const uri = newPhotoUri();
      copyFileSync(fileURLToPath(this.uri), fileURLToPath(uri));
      return { uri, ...cameraPhotoSize };
    }
  }

  class ImageContext extends Shared {
    constructor(readonly uri: string) {
      super();
    }
    /**
     * Only passes the address on. No file is touched until saveAsync is called on the image.
     */
    async renderAsync() {
      return new Image(this.uri);
    }
  }

  const grantPermission = async () => ({
    status: 'granted',
    granted: true,
    canAskAgain: true,
    expires: 'never',
  });

  return {
    ExponentConstants: { manifest: '{"scheme":"tandry"}', executionEnvironment: 'bare' },
    ExpoApplication: {
      applicationId: 'app.tandry',
      nativeApplicationVersion: '0.1.0',
      nativeBuildVersion: '100',
    },
    ExpoLinking: { getLinkingURL: () => app.link },
    ExpoLocalization: {
      getLocales: () => [
        { languageTag: 'vi-VN', languageCode: 'vi', regionCode: 'VN', textDirection: 'ltr' },
      ],
      getCalendars: () => [{ timeZone: process.env.TZ }],
    },
    ExpoFontLoader: { getLoadedFonts: () => [], loadAsync: async () => {} },
    ExpoNetwork: {
      getNetworkStateAsync: async () => ({ type: phone.online ? 'WIFI' : 'NONE', isConnected: phone.online }),
    },
    ExpoLocalAuthentication: {
      getEnrolledLevelAsync: async () => (phone.hasFingerprintReader ? 3 : 1),
      async authenticateAsync({ disableDeviceFallback, biometricsSecurityLevel }: UnlockOptions) {
        // A phone with API level 29 rejects strong biometrics combined with the device fallback,
        // and level 30 accepts it. This rejects the promise, while the failures below resolve with
        // success set to false, so the app has to handle both.
        if (!disableDeviceFallback && biometricsSecurityLevel === 'strong' && phone.apiLevel < 30) {
          throw new Error('Authenticator combination is unsupported');
        }
        // With the fallback forbidden and no reader, there is no way left to unlock. If the
        // fallback is allowed, a phone without a reader still goes on to the next line.
        if (disableDeviceFallback && !phone.hasFingerprintReader)
          return { success: false, error: 'not_available' };
        return { success: phone.recognizesUser };
      },
    },
    ExpoSplashScreen: { preventAutoHideAsync: async () => true },
    ExpoSystemUI: { setBackgroundColorAsync: async () => {} },

    ExpoCamera: {
      getCameraPermissionsAsync: grantPermission,
      requestCameraPermissionsAsync: grantPermission,
      ViewPrototypes: {
        ExpoCamera: {
          async takePicture() {
            const uri = newPhotoUri();
            // The random part gives each photo different content. The file is 2 + 2,000 = 2,002
            // bytes long.
            writeFileSync(fileURLToPath(uri), Buffer.concat([Buffer.from([0xff, 0xd8]), randomBytes(2000)]));
            return { uri, ...cameraPhotoSize };
          },
        },
      },
    },
    ExpoImageManipulator: { manipulate: (uri: string) => new ImageContext(uri) },

    ExpoCrypto: {
      randomUUID,
      // Writes into the script's own memory, which works because the engine passes byte arrays as
      // views and not as copies. The void operator keeps the byte count of copy from being
      // returned to the script.
      getRandomValues: (bytes: Buffer) => void randomBytes(bytes.length).copy(bytes),
      // The result goes into the buffer that the caller supplies. It needs 32 bytes to hold a
      // whole SHA-256 hash, because copy stops at the end of a shorter target.
      digest: (_algorithm: string, digest: Buffer, bytes: Buffer) =>
        void createHash('sha256').update(bytes).digest().copy(digest),
    },
    ExpoCryptoAES: {
      EncryptionKey,
      SealedData,
      encryptAsync,
      async decryptAsync(encrypted: SealedData, key: EncryptionKey, options: EncryptionOptions) {
        // Android 9 and older versions add 16 unused bytes to decrypted data.
        const unusedBytes = new Uint8Array(phone.apiLevel < 29 ? 16 : 0);
        // With 100 bytes of plaintext, API level 28 gives 116 bytes and level 29 gives 100. The
        // extra bytes are added before the conversion, so base64 output contains them too.
        return toOutputFormat(
          Buffer.concat([...decrypt(encrypted, key, options), unusedBytes]),
          options.output,
        );
      },
    },

    ExpoNotificationPermissionsModule: {
      getPermissionsAsync: grantPermission,
      requestPermissionsAsync: grantPermission,
    },
    ExpoNotificationsEmitter: { getLastNotificationResponse: () => null },
    ExpoNotificationPresenter: { getPresentedNotificationsAsync: async () => [] },
    ExpoNotificationScheduler: {
      getAllScheduledNotificationsAsync: async () =>
        [...phone.scheduledNotifications].map(([identifier, { content }]) => ({ identifier, content })),
      async scheduleNotificationAsync(id: string, content: object, { timestamp }: { timestamp: number }) {
        // Scheduling an id again replaces the earlier notification. The date stays on the phone
        // and isn't part of what getAllScheduledNotificationsAsync returns.
        phone.scheduledNotifications.set(id, { content, date: new Date(timestamp) });
        return id;
      },
      cancelScheduledNotificationAsync: async (id: string) => void phone.scheduledNotifications.delete(id),
    },

    ExpoSharing: { shareAsync: async (uri: string) => void Object.assign(phone.sharedFile, { uri }) },
    ExpoDocumentPicker: {
      getDocumentAsync: async () => {
        // Picks the file that was shared last, but under a cloud address instead of its file path,
        // so the app can't treat the result as an ordinary local file.
        const uri = phone.sharedFile.uri.replace('file://', cloudUri);
        return { canceled: false, assets: [{ ...phone.sharedFile, uri }] };
      },
    },
    TandryBackupCrypto: {
      // Uses only one round to save time. A real phone uses 210,000 rounds.
      deriveBackupKey: async (password: string, salt: string) =>
        createHash('sha256')
          .update(Buffer.from(password + salt))
          .digest()
          .toString('base64'),
    },

    TextRecognition: { recognize: async () => ({ blocks: [{ lines: recognizeText(phone.paper) }] }) },
    AppState: {
      // The callback is called before this function returns, so the script must be ready for an
      // immediate answer.
      getCurrentAppState: (callback: (state: object) => void) => callback({ app_state: 'active' }),
    },
    Appearance: { getColorScheme: () => 'light' },
    IntentAndroid: { getInitialURL: async () => app.link },
    DeviceEventManager: { invokeDefaultBackPressHandler: () => phone.kill() },
    AccessibilityInfo: {
      isReduceMotionEnabled: (callback: (isEnabled: boolean) => void) => callback(true),
      isTouchExplorationEnabled: (callback: (isEnabled: boolean) => void) => callback(false),
    },
    NativeMicrotasksCxx: {
      // Functions of modules whose names end in Cxx aren't wrapped, so the task is the script's
      // own function. Going through engine.call turns its errors into crashes and drops it after
      // the app has ended.
      queueMicrotask: (task: () => void) => queueMicrotask(() => app.engine.call(task)),
    },
  };
}

/** Simulates the text recognition of the phone. */
const recognizeText = (paper: string) =>
  ocrLinesFromText(paper).map((line) => ({
    ...toMlKitLine(line),
    elements: line.elements?.map(toMlKitLine),
  }));

/**
 * Turns edges into a position and a size: left 10, right 110, top 20 and bottom 50 give a width of
 * 100 and a height of 30. Missing edges count as 0.
 */
function toMlKitLine({ text, left = 0, top = 0, right = 0, bottom = 0 }: ReceiptOcrLine) {
  return { text, frame: { left, top, width: right - left, height: bottom - top } };
}

class EncryptionKey extends Shared {
  /**
   * AES-256 needs a key of exactly 32 bytes, and the cipher throws on another length. The buffer
   * can share memory with the script's array, so later changes to that array change the key as
   * well.
   */
  constructor(readonly key: Buffer) {
    super();
  }
  static async import(key: Buffer) {
    return new EncryptionKey(key);
  }
}

class SealedData extends Shared {
  constructor(
    readonly nonce: Buffer,
    readonly ciphertext: Buffer,
  ) {
    super();
  }
  /**
   * A number as the tag means that the ciphertext already ends with it, and a buffer is appended.
   * Both forms of 20 encrypted bytes with a 16-byte tag give 36 bytes.
   */
  static fromParts(nonce: Buffer, ciphertext: string, tag: number | Buffer) {
    const ciphertextAndTag =
      typeof tag === 'number' ? [decodeBase64(ciphertext)] : [decodeBase64(ciphertext), tag];
    return new SealedData(nonce, Buffer.concat(ciphertextAndTag));
  }
  /**
   * Counts the tag too, as it is part of the ciphertext: a 12-byte nonce, 100 encrypted bytes and
   * a 16-byte tag give 128.
   */
  get combinedSize() {
    return this.nonce.length + this.ciphertext.length;
  }
  async combined(output?: 'base64') {
    return toOutputFormat(Buffer.concat([this.nonce, this.ciphertext]), output);
  }
}

interface UnlockOptions {
  disableDeviceFallback: boolean;
  biometricsSecurityLevel: 'weak' | 'strong';
}

/** The nonce and the additional data are base64 texts. */
interface EncryptionOptions {
  nonce: string;
  additionalData?: string;
  output?: 'base64' | 'bytes';
}

const decodeBase64 = (base64 = '') => Buffer.from(base64, 'base64');
const toOutputFormat = (bytes: Buffer, output?: EncryptionOptions['output']) =>
  output === 'base64' ? bytes.toString('base64') : bytes;

async function encryptAsync(plaintext: Buffer, { key }: EncryptionKey, options: EncryptionOptions) {
  const nonce = decodeBase64(options.nonce);
  const cipher = createCipheriv('aes-256-gcm', key, nonce).setAAD(decodeBase64(options.additionalData));
  // The array is evaluated from left to right, which matters here: the tag is available only after
  // final has been called.
  return new SealedData(
    nonce,
    Buffer.concat([cipher.update(plaintext), cipher.final(), cipher.getAuthTag()]),
  );
}

/**
 * Takes the nonce from the sealed data and not from the options. The last 16 bytes are the tag, so
 * 36 bytes are split into 20 encrypted bytes and 16 for the tag. The final call throws if the key,
 * nonce, additional data or ciphertext doesn't match, so no plaintext is returned in that case.
 */
function decrypt({ nonce, ciphertext }: SealedData, { key }: EncryptionKey, options: EncryptionOptions) {
  const cipher = createDecipheriv('aes-256-gcm', key, nonce).setAAD(decodeBase64(options.additionalData));
  cipher.setAuthTag(ciphertext.subarray(-16));
  return [cipher.update(ciphertext.subarray(0, -16)), cipher.final()];
}
