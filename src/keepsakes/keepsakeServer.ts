import type { CloudKeepsake } from '@/src/session/apiReplies';
import { tandryApi } from '@/src/session/tandryApi';
import type { Keepsake } from './keepsake';

/** Returns the API client. Throws if the app was built without a server address. */
export function getKeepsakeApi(errorMessage = 'Chưa thể thực hiện lúc này. Hãy thử lại sau.') {
  if (!tandryApi) throw new Error(errorMessage);
  return tandryApi;
}

const createKeepsakeFromReply = (owner: string, { purchasedAt, ...item }: CloudKeepsake): Keepsake => ({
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

/** Loads the keepsakes from the server, without downloading their photos. */
export async function listServerKeepsakes(token: string, owner: string): Promise<Keepsake[]> {
  const { keepsakes } = await getKeepsakeApi().listKeepsakes(token);
  return keepsakes.map((keepsake) => createKeepsakeFromReply(owner, keepsake));
}

/** Creates or updates a keepsake on the server. */
export async function saveToServer(token: string, item: Keepsake): Promise<Keepsake> {
  const { id, userId, date, title, amount, note, category, warrantyUntil, returnUntil, mediaPath, version } =
    item;
  const body = { title, amount, purchasedAt: date, note, category, warrantyUntil, returnUntil, mediaPath };
  const { keepsake } = version
    ? await getKeepsakeApi().updateKeepsake(token, id, { expectedVersion: version, ...body })
    : await getKeepsakeApi().createKeepsake(token, { id, ...body });
  return createKeepsakeFromReply(userId, keepsake);
}
