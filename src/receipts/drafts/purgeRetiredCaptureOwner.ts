import { purgeRetiredOwner } from '@/src/photos/purgeRetiredOwner';
import { captureDatabase } from './captureDatabase';
import { plainCopiesOf, sealedPhotosOf } from './capturePhotos';

/** Erases an owner's captures. */
export const purgeRetiredCaptureOwner = async (owner: string): Promise<void> =>
  purgeRetiredOwner({
    store: 'Capture',
    owner,
    folders: [sealedPhotosOf(owner), plainCopiesOf(owner)],
    database: captureDatabase,
    tables: {
      capture_drafts: 'owner_id',
      capture_ocr_intents: 'owner_id',
      capture_picker_attempts: 'owner_id',
    },
  });
