import type { AuthSession } from '@/src/session/useAuth';
import { loadKeepsakeCollection } from './cloudKeepsakes';
import { listKeepsakes } from './keepsakeStore';
import { listUnconfirmedDeletions } from './unconfirmedDeletions';

/** Sends keepsakes that were changed while offline. Ignores errors, because the changes are sent again later. */
export async function sendPendingKeepsakes(session: AuthSession): Promise<void> {
  const { id } = session.user;
  if ((await listKeepsakes(id)).length + (await listUnconfirmedDeletions(id)).length > 0) {
    await loadKeepsakeCollection(session.access_token, id).catch(() => {});
  }
}
