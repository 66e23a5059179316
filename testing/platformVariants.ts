/**
 * Rooms are checked against the Android versions only. Here the compiler proves that the versions for
 * the browser and for tests can stand in for them.
 */
type Agree<Phone, Page extends Phone, Node extends Phone> = [Phone, Page, Node];

export type Twins = [
  Agree<
    typeof import('../src/platform/bodyLength'),
    typeof import('../src/platform/bodyLength.web'),
    typeof import('../src/platform/bodyLength')
  >,
  Agree<
    typeof import('../src/platform/database'),
    typeof import('../src/platform/database.web'),
    typeof import('./platform/database')
  >,
  Agree<
    typeof import('../src/platform/fetchUncached'),
    typeof import('../src/platform/fetchUncached.web'),
    typeof import('../src/platform/fetchUncached')
  >,
  Agree<
    typeof import('../src/platform/files'),
    typeof import('../src/platform/files.web'),
    typeof import('./platform/files')
  >,
  Agree<
    typeof import('../src/platform/encryption'),
    typeof import('../src/platform/encryption.web'),
    typeof import('./platform/encryption')
  >,
  Agree<
    typeof import('../src/platform/secrets'),
    typeof import('../src/platform/secrets.web'),
    typeof import('./platform/secrets')
  >,
  Agree<
    typeof import('../src/platform/camera'),
    typeof import('../src/platform/camera.web'),
    typeof import('./platform/camera')
  >,
  Agree<
    typeof import('../src/platform/device'),
    typeof import('../src/platform/device.web'),
    typeof import('./platform/device')
  >,
  Agree<
    typeof import('../src/platform/images'),
    typeof import('../src/platform/images.web'),
    typeof import('./platform/images')
  >,
  Agree<
    typeof import('../src/platform/notifications'),
    typeof import('../src/platform/notifications.web'),
    typeof import('./platform/notifications')
  >,
  Agree<
    typeof import('../src/platform/phoneAuth'),
    typeof import('../src/platform/phoneAuth.web'),
    typeof import('./platform/phoneAuth')
  >,
  Agree<
    typeof import('../src/platform/picker'),
    typeof import('../src/platform/picker.web'),
    typeof import('./platform/picker')
  >,
  Agree<
    typeof import('../src/platform/questions'),
    typeof import('../src/platform/questions.web'),
    typeof import('./platform/questions')
  >,
  Agree<
    typeof import('../src/platform/screenReader'),
    typeof import('../src/platform/screenReader.web'),
    typeof import('./platform/screenReader')
  >,
  Agree<
    typeof import('../src/platform/sharing'),
    typeof import('../src/platform/sharing.web'),
    typeof import('./platform/sharing')
  >,
  Agree<
    typeof import('../src/platform/Overlay'),
    typeof import('../src/platform/Overlay.web'),
    typeof import('../src/platform/Overlay')
  >,
  Agree<
    typeof import('../src/platform/textReader'),
    typeof import('../src/platform/textReader.web'),
    typeof import('./platform/textReader')
  >,
  Agree<
    typeof import('../src/platform/screenLock'),
    typeof import('../src/platform/screenLock.web'),
    typeof import('./platform/screenLock')
  >,
  Agree<
    typeof import('../src/platform/webPages'),
    typeof import('../src/platform/webPages.web'),
    typeof import('./platform/webPages')
  >,
];
