/** The change could not be sent now. It is kept on the device and goes out later: for the person it is saved. */
export class OfflineQueuedError extends Error {
  override name = 'OfflineQueuedError';

  constructor(
    /** Of the change that waits, such as "bill.update". */
    readonly kind: string,
    /** By which a new record goes until the server gives it an id. */
    readonly newId?: string,
  ) {
    super('Thay đổi đã được lưu trên thiết bị và đang chờ đồng bộ.');
  }
}

export function isOfflineQueuedError(value: unknown): value is OfflineQueuedError {
  return value instanceof OfflineQueuedError;
}

/** Whether a change is safe, be it on the server or, until there is a connection, on this device. */
export const isWritten = (change: Promise<unknown>): Promise<boolean> =>
  change.then(() => true, isOfflineQueuedError);
