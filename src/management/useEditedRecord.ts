import { useState } from 'react';

/** Returns the record that the user is editing. If another device deletes it, unsaved input isn't lost. */
export function useEditedRecord<RecordType>(
  listedRecord: RecordType | undefined,
  hasUnsavedInput: boolean,
): RecordType | undefined {
  const [lastRecord, setLastRecord] = useState(listedRecord);
  if (listedRecord && listedRecord !== lastRecord) setLastRecord(listedRecord);
  return listedRecord ?? (hasUnsavedInput ? lastRecord : undefined);
}
