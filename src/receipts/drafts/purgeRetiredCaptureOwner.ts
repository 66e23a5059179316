import { eraseOwnerData } from '@/src/photos/eraseOwnerData';
import { openCaptureDatabase } from './captureDatabase';
import { getDecryptedPhotoFolder, getEncryptedPhotoFolder } from './capturePhotos';

/** Deletes all photographed receipts of an owner whose local data is being erased. */
export const purgeRetiredCaptureOwner = async (owner: string): Promise<void> =>
  eraseOwnerData({
    storeName: 'Capture',
    owner,
    photoFolders: [getEncryptedPhotoFolder(owner), getDecryptedPhotoFolder(owner)],
    database: openCaptureDatabase,
    ownerIdColumnByTable: {
      capture_drafts: 'owner_id',
      capture_ocr_intents: 'owner_id',
      capture_picker_attempts: 'owner_id',
    },
  });
