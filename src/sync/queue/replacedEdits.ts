import { makesRecord, type QueuedMutation } from './queuedMutation';

type Change = Pick<QueuedMutation, 'kind' | 'payload'>;

/** Edits that gave way to later ones before they were answered, by what they say. The server may have made them. */
export const replacedEdits = new Map<string, Change>();

/** To be told of what waits for a record before another change to it takes that in. */
export function rememberReplaced({ kind, payload }: Change): void {
  if (!makesRecord(kind)) replacedEdits.set(JSON.stringify([kind, payload]), { kind, payload });
}
