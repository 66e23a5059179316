import { createCipheriv, createDecipheriv, createHash, randomBytes, randomUUID } from 'node:crypto';
import { copyFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { ReceiptOcrLine } from '@/src/receipts/parser/receiptTypes';
import { receiptPaper } from '../ocrLinesFromText';
import type { App } from './app';
import { Shared } from './engine';
import type { Phone } from './phone';
import { photoSize } from './screen';
import { cloud } from './storage';

/** What the phone does for the app beside keeping and sending data. */
export function deviceModules(phone: Phone, app: App) {
  const newPhoto = () => `file://${phone.folder}/cache/${randomUUID()}.jpg`;

  class Image extends Shared {
    width = photoSize.width;
    height = photoSize.height;
    constructor(readonly uri: string) {
      super();
    }
    async saveAsync() {
      const uri = newPhoto();
      copyFileSync(fileURLToPath(this.uri), fileURLToPath(uri));
      return { uri, ...photoSize };
    }
  }

  class ImageContext extends Shared {
    constructor(readonly uri: string) {
      super();
    }
    async renderAsync() {
      return new Image(this.uri);
    }
  }

  const granted = async () => ({ status: 'granted', granted: true, canAskAgain: true, expires: 'never' });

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
      getEnrolledLevelAsync: async () => (phone.hasReader ? 3 : 1),
      async authenticateAsync({ disableDeviceFallback, biometricsSecurityLevel }: UnlockOptions) {
        if (!disableDeviceFallback && biometricsSecurityLevel === 'strong' && phone.apiLevel < 30) {
          throw new Error('Authenticator combination is unsupported');
        }
        if (disableDeviceFallback && !phone.hasReader) return { success: false, error: 'not_available' };
        return { success: phone.knowsPerson };
      },
    },
    ExpoSplashScreen: { preventAutoHideAsync: async () => true },
    ExpoSystemUI: { setBackgroundColorAsync: async () => {} },

    ExpoCamera: {
      getCameraPermissionsAsync: granted,
      requestCameraPermissionsAsync: granted,
      ViewPrototypes: {
        ExpoCamera: {
          async takePicture() {
            const uri = newPhoto();
            writeFileSync(fileURLToPath(uri), Buffer.concat([Buffer.from([0xff, 0xd8]), randomBytes(2000)]));
            return { uri, ...photoSize };
          },
        },
      },
    },
    ExpoImageManipulator: { manipulate: (uri: string) => new ImageContext(uri) },

    ExpoCrypto: {
      randomUUID,
      getRandomValues: (bytes: Buffer) => void randomBytes(bytes.length).copy(bytes),
      digest: (_algorithm: string, digest: Buffer, bytes: Buffer) =>
        void createHash('sha256').update(bytes).digest().copy(digest),
    },
    ExpoCryptoAES: {
      EncryptionKey,
      SealedData,
      encryptAsync,
      async decryptAsync(sealed: SealedData, key: EncryptionKey, options: SealOptions) {
        // Android 9 and older leave the room for the tag behind what was opened.
        const room = new Uint8Array(phone.apiLevel < 29 ? 16 : 0);
        return formatted(Buffer.concat([...decrypt(sealed, key, options), room]), options.output);
      },
    },

    ExpoNotificationPermissionsModule: { getPermissionsAsync: granted, requestPermissionsAsync: granted },
    ExpoNotificationsEmitter: { getLastNotificationResponse: () => null },
    ExpoNotificationPresenter: { getPresentedNotificationsAsync: async () => [] },
    ExpoNotificationScheduler: {
      getAllScheduledNotificationsAsync: async () =>
        [...phone.scheduled].map(([identifier, { content }]) => ({ identifier, content })),
      async scheduleNotificationAsync(id: string, content: object, { timestamp }: { timestamp: number }) {
        phone.scheduled.set(id, { content, at: new Date(timestamp) });
        return id;
      },
      cancelScheduledNotificationAsync: async (id: string) => void phone.scheduled.delete(id),
    },

    ExpoSharing: { shareAsync: async (uri: string) => void Object.assign(phone.file, { uri }) },
    ExpoDocumentPicker: {
      getDocumentAsync: async () => {
        const uri = phone.file.uri.replace('file://', cloud);
        return { canceled: false, assets: [{ ...phone.file, uri }] };
      },
    },
    TandryBackupCrypto: {
      // Another key than a real phone's, which takes 210,000 rounds.
      deriveBackupKey: async (password: string, salt: string) =>
        createHash('sha256')
          .update(Buffer.from(password + salt))
          .digest()
          .toString('base64'),
    },

    TextRecognition: { recognize: async () => ({ blocks: [{ lines: readFrom(phone.paper) }] }) },
    AppState: { getCurrentAppState: (answer: (state: object) => void) => answer({ app_state: 'active' }) },
    Appearance: { getColorScheme: () => 'light' },
    IntentAndroid: { getInitialURL: async () => app.link },
    DeviceEventManager: { invokeDefaultBackPressHandler: () => phone.kill() },
    AccessibilityInfo: {
      isReduceMotionEnabled: (answer: (on: boolean) => void) => answer(true),
      isTouchExplorationEnabled: (answer: (on: boolean) => void) => answer(false),
    },
    NativeMicrotasksCxx: {
      queueMicrotask: (work: () => void) => queueMicrotask(() => app.engine.call(work)),
    },
  };
}

/** ML Kit names the place of a text by its corner and size. */
const readFrom = (paper: string) =>
  receiptPaper(paper).map((line) => ({ ...framed(line), elements: line.elements?.map(framed) }));

function framed({ text, left = 0, top = 0, right = 0, bottom = 0 }: ReceiptOcrLine) {
  return { text, frame: { left, top, width: right - left, height: bottom - top } };
}

class EncryptionKey extends Shared {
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
    readonly sealed: Buffer,
  ) {
    super();
  }
  static fromParts(nonce: Buffer, sealed: string, tag: number | Buffer) {
    const parts = typeof tag === 'number' ? [bytesOf(sealed)] : [bytesOf(sealed), tag];
    return new SealedData(nonce, Buffer.concat(parts));
  }
  get combinedSize() {
    return this.nonce.length + this.sealed.length;
  }
  async combined(output?: 'base64') {
    return formatted(Buffer.concat([this.nonce, this.sealed]), output);
  }
}

interface UnlockOptions {
  disableDeviceFallback: boolean;
  biometricsSecurityLevel: 'weak' | 'strong';
}

/** Both in base64. */
interface SealOptions {
  nonce: string;
  additionalData?: string;
  output?: 'base64' | 'bytes';
}

const bytesOf = (base64 = '') => Buffer.from(base64, 'base64');
const formatted = (bytes: Buffer, output?: SealOptions['output']) =>
  output === 'base64' ? bytes.toString('base64') : bytes;

async function encryptAsync(plain: Buffer, { key }: EncryptionKey, options: SealOptions) {
  const nonce = bytesOf(options.nonce);
  const cipher = createCipheriv('aes-256-gcm', key, nonce).setAAD(bytesOf(options.additionalData));
  return new SealedData(nonce, Buffer.concat([cipher.update(plain), cipher.final(), cipher.getAuthTag()]));
}

function decrypt({ nonce, sealed }: SealedData, { key }: EncryptionKey, options: SealOptions) {
  const cipher = createDecipheriv('aes-256-gcm', key, nonce).setAAD(bytesOf(options.additionalData));
  cipher.setAuthTag(sealed.subarray(-16));
  return [cipher.update(sealed.subarray(0, -16)), cipher.final()];
}
