import { keepsakeCategories } from '@/src/keepsakes/keepsake';
import { MAX_MONEY } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import { filled, id, instant, integer, nullable, oneOf, read, text, version } from './fields';
import { add, archive, change, find, live, shown } from './records';
import { type Call, Refusal, type Routes } from './routing';
import type { Rows } from './tables';

export interface Keepsake {
  id: string;
  title: string;
  amount: number;
  purchasedAt: string;
  note: string;
  category: string;
  warrantyUntil: string | null;
  returnUntil: string | null;
  mediaPath: string | null;
  version: number;
  createdAt: string;
  updatedAt: string;
  deletedAt: string | null;
}

const fields = {
  title: filled(),
  amount: integer(0, MAX_MONEY),
  purchasedAt: instant,
  note: text(2000),
  category: oneOf(...keepsakeCategories),
  warrantyUntil: nullable(isDay),
  returnUntil: nullable(isDay),
  mediaPath: nullable(filled(400)),
};

function checkPhoto({ tables, person }: Call, path: string | null): void {
  const isThere = !path || tables.get('files', `tandry-media/${path}`)?.userId === person.id;
  if (!isThere) throw new Refusal(422, 'The photo was not uploaded');
}

const reply = (row: Rows['keepsakes']) => ({ keepsake: shown(row) });

export const keepsakeRoutes: Routes = {
  'GET /v1/keepsakes': (call) => ({ keepsakes: live(call, 'keepsakes').map(shown) }),

  // The device names the item. So however often it is sent, it is there once.
  'POST /v1/keepsakes': (call) => {
    const given = read(call.body, { id, ...fields });
    const known = call.tables.get('keepsakes', given.id);
    if (known && known.userId !== call.person.id) throw new Refusal(409, 'This id is taken');
    if (known) return reply(known);
    checkPhoto(call, given.mediaPath);
    return reply(add(call, 'keepsakes', given));
  },

  'PATCH /v1/keepsakes/:id': (call) => {
    const { expectedVersion, ...given } = read(call.body, { expectedVersion: version, ...fields });
    const row = find(call, 'keepsakes', call.params.id);
    checkPhoto(call, given.mediaPath);
    return reply(change(call, 'keepsakes', row, expectedVersion, given));
  },

  'DELETE /v1/keepsakes/:id': (call) => reply(archive(call, 'keepsakes')),
};
