/** The user's choice for a receipt that may be a duplicate. */
export type DuplicateChoice = 'view' | 'save' | 'cancel';

/** Returns the possible choices. A receipt with the same photo can't be saved again. */
export const duplicateChoices = (exact: boolean): DuplicateChoice[] =>
  exact ? ['view', 'cancel'] : ['view', 'save', 'cancel'];

/** A stored receipt that is similar to the new receipt. */
export interface StoredDuplicate {
  id: string;
  /** True if both receipts have the same photo. */
  exact: boolean;
}

interface DuplicateReceipt {
  exact: boolean;
  owner: string;
  receiptOwner: string;
  captureId: string | undefined;
}

/** Deletes the draft of a new receipt if the same photo is already stored. */
export async function completeDuplicateCapture(
  { exact, owner, receiptOwner, captureId }: DuplicateReceipt,
  steps: { complete(owner: string, captureId: string): Promise<unknown>; remove(): Promise<unknown> },
): Promise<void> {
  if (!exact) return;
  if (owner !== receiptOwner) throw new Error('Receipt owner changed');
  if (captureId) await steps.complete(owner, captureId);
  await steps.remove();
}
