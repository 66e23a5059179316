/** What a person wants to remember having bought. */
export interface Keepsake {
  id: string;
  userId: string;
  title: string;
  /** Whole dong. */
  amount: number;
  date: string;
  note: string;
  /** A sealed file of the owner's. */
  photoUri: string | null;
  /** One of `keepsakeCategories`. */
  category: string;
  /** The last day, "YYYY-MM-DD". */
  warrantyUntil: string | null;
  returnUntil: string | null;
  /** Absent until the server has confirmed the item. */
  version?: number;
  /** Where the photo lies on the server. */
  mediaPath: string | null;
  /** Absent on items of older versions. */
  photoUploadRequired?: boolean;
}

/** All fields of an item, with the columns in which the device keeps them. */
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

/** As they are stored, in every language. */
export const keepsakeCategories = ['Khác', 'Công nghệ', 'Trang phục', 'Đồ dùng', 'Kỷ niệm'];

/** An item that is to be saved. A new one gets its id then. */
export interface KeepsakeInput extends Omit<Keepsake, 'id'> {
  id?: string;
  /** A photo that was just picked: a plain file, not the owner's yet. */
  pickedPhotoUri?: string | null;
}

/** A photo on the server that may go once the server names another one in its place. */
export interface KeepsakePhotoCleanup {
  itemId: string;
  obsoletePath: string;
  replacementPath: string;
}
