import { askedAhead } from '@/src/platform/askedAhead';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

/*
 * What the next start shows before any database is open: in a browser that takes longer than the first screen. There is
 * room for one owner, the last to use the app.
 */

const item = 'tandry_start_note_v1';
const kept = askedAhead(() => getSecret(item));
let foundFor: string | null = null;

export const askStartNoteAhead = kept.ask;

export async function readStartNote<Note>(owner: string): Promise<Note | null> {
  const found = JSON.parse((await kept.take()) ?? 'null') as { owner: string; note: Note } | null;
  foundFor = found?.owner ?? null;
  return foundFor === owner ? found!.note : null;
}

/** Whoever has a note had data here a moment ago: it is the first thing to be erased. */
export const startNoteFound = (owner: string): boolean => foundFor === owner;

/** Only in the owner's turn, so that none is written once the owner is retired. */
export const writeStartNote = (owner: string, note: unknown): Promise<void> =>
  setSecret(item, JSON.stringify({ owner, note }));

export function dropStartNote(): Promise<void> {
  foundFor = null;
  return deleteSecret(item);
}
