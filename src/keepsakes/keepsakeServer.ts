import type { CloudKeepsake } from '@/src/session/apiReplies';
import { tandryApi } from '@/src/session/tandryApi';
import type { Keepsake } from './keepsake';

/** Fails in a build that names no server. */
export function keepsakeServer(otherwise = 'Chưa thể thực hiện lúc này. Hãy thử lại sau.') {
  if (!tandryApi) throw new Error(otherwise);
  return tandryApi;
}

const itemOf = (owner: string, { purchasedAt, ...item }: CloudKeepsake): Keepsake => ({
  id: item.id,
  userId: owner,
  title: item.title,
  amount: item.amount,
  date: purchasedAt,
  note: item.note,
  photoUri: null,
  category: item.category,
  warrantyUntil: item.warrantyUntil,
  returnUntil: item.returnUntil,
  version: item.version,
  mediaPath: item.mediaPath,
  photoUploadRequired: false,
});

/** As the server has them: their photos are not on this device yet. */
export async function listOnServer(token: string, owner: string): Promise<Keepsake[]> {
  const { keepsakes } = await keepsakeServer().listKeepsakes(token);
  return keepsakes.map((keepsake) => itemOf(owner, keepsake));
}

/** Gives what the server has then. Without a version, it doesn't know the item yet. */
export async function sendToServer(token: string, item: Keepsake): Promise<Keepsake> {
  const { id, userId, date, title, amount, note, category, warrantyUntil, returnUntil, mediaPath, version } =
    item;
  const body = { title, amount, purchasedAt: date, note, category, warrantyUntil, returnUntil, mediaPath };
  const { keepsake } = version
    ? await keepsakeServer().updateKeepsake(token, id, { expectedVersion: version, ...body })
    : await keepsakeServer().createKeepsake(token, { id, ...body });
  return itemOf(userId, keepsake);
}
