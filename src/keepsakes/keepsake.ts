/** A purchased item that the user wants to remember, with its photo and warranty. */
export interface Keepsake {
  id: string;
  userId: string;
  title: string;
  /** In Vietnamese dong. */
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
  /** The version number on the server. Not set for keepsakes that exist only on this device. */
  version?: number;
  /** The path of the photo on the server. */
  mediaPath: string | null;
  /** True if the photo must still be uploaded. Not set by older versions of the app. */
  photoUploadRequired?: boolean;
}

/** The database column for each field of a keepsake. */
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

/** The categories are stored in Vietnamese, and translated when they are shown. */
export const keepsakeCategories = ['Khác', 'Công nghệ', 'Trang phục', 'Đồ dùng', 'Kỷ niệm'];

/** The data for saving a keepsake. A new keepsake has no id yet. */
export interface KeepsakeInput extends Omit<Keepsake, 'id'> {
  id?: string;
  /** A photo that the user has just picked. It isn't encrypted yet. */
  pickedPhotoUri?: string | null;
}

/** An old photo that must be deleted from the server. */
export interface KeepsakePhotoCleanup {
  itemId: string;
  obsoletePath: string;
  replacementPath: string;
}
