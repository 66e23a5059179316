import { purgeRetiredOwner } from '@/src/photos/eraseOwnerData';
import { captureDatabase } from './captureDatabase';
import { decryptedPhotoFolder, encryptedPhotoFolder } from './capturePhotos';

/** Deletes all photographed receipts of an owner whose local data is being erased. */
export const purgeRetiredCaptureOwner = async (owner: string): Promise<void> =>
  purgeRetiredOwner({
    store: 'Capture',
    owner,
    folders: [encryptedPhotoFolder(owner), decryptedPhotoFolder(owner)],
    database: captureDatabase,
    tables: {
      capture_drafts: 'owner_id',
      capture_ocr_intents: 'owner_id',
      capture_picker_attempts: 'owner_id',
    },
  });
