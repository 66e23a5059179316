import { useState } from 'react';

/** Returns the listed record. If it disappears while the user is editing, returns its last known state. */
export function useEditedRecord<RecordType>(
  listedRecord: RecordType | undefined,
  hasUnsavedInput: boolean,
): RecordType | undefined {
  const [lastRecord, setLastRecord] = useState(listedRecord);
  if (listedRecord && listedRecord !== lastRecord) setLastRecord(listedRecord);
  return listedRecord ?? (hasUnsavedInput ? lastRecord : undefined);
}
