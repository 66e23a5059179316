/**
 * Compares the exports of the Android, browser and test versions of a module. A missing export causes a compiler error.
 */
type SameExports<Phone, Web extends Phone, Test extends Phone> = [Phone, Web, Test];

export type PlatformVariants = [
  SameExports<
    typeof import('../src/platform/bodyLength'),
    typeof import('../src/platform/bodyLength.web'),
    typeof import('../src/platform/bodyLength')
  >,
  SameExports<
    typeof import('../src/platform/database'),
    typeof import('../src/platform/database.web'),
    typeof import('./platform/database')
  >,
  SameExports<
    typeof import('../src/platform/fetchUncached'),
    typeof import('../src/platform/fetchUncached.web'),
    typeof import('../src/platform/fetchUncached')
  >,
  SameExports<
    typeof import('../src/platform/files'),
    typeof import('../src/platform/files.web'),
    typeof import('./platform/files')
  >,
  SameExports<
    typeof import('../src/platform/encryption'),
    typeof import('../src/platform/encryption.web'),
    typeof import('./platform/encryption')
  >,
  SameExports<
    typeof import('../src/platform/secrets'),
    typeof import('../src/platform/secrets.web'),
    typeof import('./platform/secrets')
  >,
  SameExports<
    typeof import('../src/platform/camera'),
    typeof import('../src/platform/camera.web'),
    typeof import('./platform/camera')
  >,
  SameExports<
    typeof import('../src/platform/device'),
    typeof import('../src/platform/device.web'),
    typeof import('./platform/device')
  >,
  SameExports<
    typeof import('../src/platform/images'),
    typeof import('../src/platform/images.web'),
    typeof import('./platform/images')
  >,
  SameExports<
    typeof import('../src/platform/notifications'),
    typeof import('../src/platform/notifications.web'),
    typeof import('./platform/notifications')
  >,
  SameExports<
    typeof import('../src/platform/phoneAuth'),
    typeof import('../src/platform/phoneAuth.web'),
    typeof import('./platform/phoneAuth')
  >,
  SameExports<
    typeof import('../src/platform/picker'),
    typeof import('../src/platform/picker.web'),
    typeof import('./platform/picker')
  >,
  SameExports<
    typeof import('../src/platform/questions'),
    typeof import('../src/platform/questions.web'),
    typeof import('./platform/questions')
  >,
  SameExports<
    typeof import('../src/platform/screenReader'),
    typeof import('../src/platform/screenReader.web'),
    typeof import('./platform/screenReader')
  >,
  SameExports<
    typeof import('../src/platform/sharing'),
    typeof import('../src/platform/sharing.web'),
    typeof import('./platform/sharing')
  >,
  SameExports<
    typeof import('../src/platform/Overlay'),
    typeof import('../src/platform/Overlay.web'),
    typeof import('../src/platform/Overlay')
  >,
  SameExports<
    typeof import('../src/platform/textReader'),
    typeof import('../src/platform/textReader.web'),
    typeof import('./platform/textReader')
  >,
  SameExports<
    typeof import('../src/platform/screenLock'),
    typeof import('../src/platform/screenLock.web'),
    typeof import('./platform/screenLock')
  >,
  SameExports<
    typeof import('../src/platform/webPages'),
    typeof import('../src/platform/webPages.web'),
    typeof import('./platform/webPages')
  >,
];
