import { whyNotSaved } from '@/src/i18n/whyNotSaved';
import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';

export const archiveFailed = 'Không xóa được. Dữ liệu có thể đã đổi trên thiết bị khác.';
export const updateFailed = 'Không cập nhật được. Dữ liệu có thể đã đổi trên thiết bị khác.';

/** The sentence that tells why a change is not safe, neither on the server nor on this device; null when it is. */
export const whyNotWritten = (change: Promise<unknown>, otherwise: string): Promise<string | null> =>
  change.then(
    () => null,
    (error: unknown) => (isOfflineQueuedError(error) ? null : whyNotSaved(error, otherwise)),
  );
