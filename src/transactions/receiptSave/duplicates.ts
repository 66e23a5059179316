/** What the person wants when a receipt seems to be saved already. */
export type DuplicateChoice = 'view' | 'save' | 'cancel';

/** The very same photo is never saved twice. */
export const duplicateChoices = (exact: boolean): DuplicateChoice[] =>
  exact ? ['view', 'cancel'] : ['view', 'save', 'cancel'];

/** A stored receipt that may be the one at hand. */
export interface StoredDuplicate {
  id: string;
  /** It has the same photo; otherwise the same shop, day and total. */
  exact: boolean;
}

interface DuplicateCapture {
  exact: boolean;
  owner: string;
  receiptOwner: string;
  captureId: string | undefined;
}

/** Clears away a capture whose receipt was saved before. One that only looks alike stays: it may be wanted yet. */
export async function completeDuplicateCapture(
  { exact, owner, receiptOwner, captureId }: DuplicateCapture,
  steps: { complete(owner: string, captureId: string): Promise<unknown>; remove(): Promise<unknown> },
): Promise<void> {
  if (!exact) return;
  if (owner !== receiptOwner) throw new Error('Receipt owner changed');
  if (captureId) await steps.complete(owner, captureId);
  await steps.remove();
}
