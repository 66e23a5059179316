import type { MutationPayload } from '../queue/mutationQueue';

/** A change that somebody has edited as text. */
export function parseEditedConflictPayload(text: string): MutationPayload {
  try {
    const payload: unknown = JSON.parse(text);
    if (typeof payload === 'object' && payload !== null && !Array.isArray(payload)) {
      return payload as MutationPayload;
    }
  } catch {
    // The sentence below says it all.
  }
  throw new Error('Conflict payload must be a JSON object.');
}

/** A change that no longer says which record it means could never be sent, and would hold up all that wait behind it. */
export function canBeSent(edited: MutationPayload, original: MutationPayload): boolean {
  const hasId = typeof edited.id === 'string' && edited.id !== '';
  const hasVersion = Number.isFinite(edited.expectedVersion);
  return (hasId || !('id' in original)) && (hasVersion || !('expectedVersion' in original));
}
