/** A purchased item that the user wants to remember, with its photo and warranty. */
export interface Keepsake {
  id: string;
  userId: string;
  title: string;
  /** In whole Vietnamese dong. */
  amount: number;
  date: string;
  note: string;
  /** The encrypted photo file on this device, or null if there is none. */
  photoUri: string | null;
  /** One of `keepsakeCategories`. */
  category: string;
  /** The last day of the warranty, as "YYYY-MM-DD". */
  warrantyUntil: string | null;
  returnUntil: string | null;
  /** The version number on the server. Not set until the server has saved the keepsake. */
  version?: number;
  /** The path of the photo on the server. */
  mediaPath: string | null;
  /** Whether the photo must still be uploaded. Not set by older versions of the app. */
  photoUploadRequired?: boolean;
}

/** Maps the fields of a keepsake to columns of the device's database. */
export const keepsakeColumns = {
  id: 'id',
  userId: 'user_id',
  title: 'title',
  amount: 'amount',
  date: 'date',
  note: 'note',
  photoUri: 'photo_uri',
  category: 'category',
  warrantyUntil: 'warranty_until',
  returnUntil: 'return_until',
  version: 'remote_version',
  mediaPath: 'media_path',
  photoUploadRequired: 'photo_upload_required',
} satisfies Record<keyof Keepsake, string>;

/** The Vietnamese names are stored, and translated when they are shown. */
export const keepsakeCategories = ['Khác', 'Công nghệ', 'Trang phục', 'Đồ dùng', 'Kỷ niệm'];

/** The data for saving a keepsake. A new keepsake has no id yet. */
export interface KeepsakeInput extends Omit<Keepsake, 'id'> {
  id?: string;
  /** An unencrypted photo that was just picked. */
  pickedPhotoUri?: string | null;
}

/** A replaced photo that must be deleted from the server. */
export interface KeepsakePhotoCleanup {
  itemId: string;
  obsoletePath: string;
  replacementPath: string;
}
