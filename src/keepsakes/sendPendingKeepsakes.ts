import type { AuthSession } from '@/src/session/useAuth';
import { loadKeepsakeCollection } from './cloudKeepsakes';
import { listKeepsakes } from './keepsakeStore';
import { listDeletedUnconfirmed } from './unconfirmedDeletions';

/** Sends what was kept or deleted without a connection. What can't be sent stays, and holds up nobody. */
export async function sendWaitingKeepsakes(session: AuthSession): Promise<void> {
  const { id } = session.user;
  if ((await listKeepsakes(id)).length + (await listDeletedUnconfirmed(id)).length > 0) {
    await loadKeepsakeCollection(session.access_token, id).catch(() => {});
  }
}
