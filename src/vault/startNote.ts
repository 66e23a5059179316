import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

/*
 * What the next start shows before any database is open: in a browser that takes longer than the first screen. There is
 * room for one owner, the last to use the app.
 */

const item = 'tandry_start_note_v1';

export async function readStartNote<Note>(owner: string): Promise<Note | null> {
  const kept = JSON.parse((await getSecret(item)) ?? 'null') as { owner: string; note: Note } | null;
  return kept?.owner === owner ? kept.note : null;
}

export const writeStartNote = (owner: string, note: unknown): Promise<void> =>
  setSecret(item, JSON.stringify({ owner, note }));

export const dropStartNote = (): Promise<void> => deleteSecret(item);
