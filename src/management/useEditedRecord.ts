import { useState } from 'react';

/**
 * Returns the record that the user is editing, even if it was deleted on another device and the form has unsaved input.
 */
export function useEditedRecord<RecordType>(
  listedRecord: RecordType | undefined,
  hasUnsavedInput: boolean,
): RecordType | undefined {
  const [lastRecord, setLastRecord] = useState(listedRecord);
  if (listedRecord && listedRecord !== lastRecord) setLastRecord(listedRecord);
  return listedRecord ?? (hasUnsavedInput ? lastRecord : undefined);
}
