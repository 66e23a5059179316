/*
 * Removes what the device stores for one account, one kind of data after another.
 */
import { purgeRetiredKeepsakeOwner } from '@/src/keepsakes/keepsakeStore';
import { purgeRetiredCaptureOwner } from '@/src/receipts/drafts/purgeRetiredCaptureOwner';
import { purgeRetiredReceiptOwner } from '@/src/receipts/drafts/purgeRetiredReceiptOwner';
import { purgeRetiredOwnerPreferences } from '@/src/reminders/purgeRetiredOwnerPreferences';
import { purgeRetiredMutationOwner } from '@/src/sync/queue/mutationQueue';
import { retireOfflineCacheOwner } from '@/src/vault/ownerAccess';

/** Deletes all data of an account from the device. */
export async function retireAccountLocalData(owner: string): Promise<void> {
  // Each step waits for the one before it. If one fails, the later ones don't run and the error
  // reaches the caller, which then reports `local-cleanup-failed` and doesn't ask the server to
  // delete the account.
  await retireOfflineCacheOwner(owner);
  await purgeRetiredMutationOwner(owner);
  await purgeRetiredCaptureOwner(owner);
  await purgeRetiredReceiptOwner(owner);
  await purgeRetiredKeepsakeOwner(owner);
  await purgeRetiredOwnerPreferences(owner);
}
