/*
 * Serves the requests that list, create, change and archive a user's keepsakes. Request bodies go
 * through `readFields` with one shared set of checks, so creating and changing demand the same
 * fields. Both writes check the photo before the record helpers store the row, and replies leave
 * out the user id.
 */
import { keepsakeCategories } from '@/src/keepsakes/keepsake';
import { MAX_MONEY } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import {
  isId,
  isIntegerBetween,
  isNonBlankText,
  isNullOr,
  isOneOf,
  isTextUpTo,
  isUtcTime,
  isVersion,
  readFields,
} from './fields';
import {
  addRecord,
  archiveRecord,
  findRecord,
  getUndeletedRecords,
  updateRecord,
  withoutUserId,
} from './records';
import { RequestError, type Routes, type ServerCall } from './routing';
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

const requiredFields = {
  title: isNonBlankText(),
  amount: isIntegerBetween(0, MAX_MONEY),
  purchasedAt: isUtcTime,
  note: isTextUpTo(2000),
  category: isOneOf(...keepsakeCategories),
  warrantyUntil: isNullOr(isDay),
  returnUntil: isNullOr(isDay),
  mediaPath: isNullOr(isNonBlankText(400)),
};

function checkPhoto({ tables, user }: ServerCall, path: string | null): void {
  // A null path passes because a photo is optional. For a missing file the lookup gives
  // `undefined`, which doesn't equal the user's id, so it is refused just like a file of another
  // user.
  const isUploaded = !path || tables.get('files', `tandry-media/${path}`)?.userId === user.id;
  if (!isUploaded) throw new RequestError(422, 'The photo was not uploaded');
}

const createReply = (row: Rows['keepsakes']) => ({ keepsake: withoutUserId(row) });

export const keepsakeRoutes: Routes = {
  'GET /v1/keepsakes': (call) => ({ keepsakes: getUndeletedRecords(call, 'keepsakes').map(withoutUserId) }),

  // The app chooses the id, so a repeated request doesn't create a second keepsake.
  'POST /v1/keepsakes': (call) => {
    const input = readFields(call.body, { id: isId, ...requiredFields });
    const existingKeepsake = call.tables.get('keepsakes', input.id);
    // Ids are looked up across all users, so the owner must be compared before the stored row is
    // returned.
    if (existingKeepsake && existingKeepsake.userId !== call.user.id)
      throw new RequestError(409, 'This id belongs to another user');
    // The stored row is returned unchanged, even if it is archived or the repeated body has other
    // values.
    if (existingKeepsake) return createReply(existingKeepsake);
    checkPhoto(call, input.mediaPath);
    // `addRecord` spreads the fields after its own random id, so the id from the app wins.
    return createReply(addRecord(call, 'keepsakes', input));
  },

  'PATCH /v1/keepsakes/:id': (call) => {
    // `expectedVersion` is split off so that it is only compared and doesn't end up in the stored
    // row.
    const { expectedVersion, ...input } = readFields(call.body, {
      expectedVersion: isVersion,
      ...requiredFields,
    });
    const row = findRecord(call, 'keepsakes', call.params.id);
    checkPhoto(call, input.mediaPath);
    return createReply(updateRecord(call, 'keepsakes', row, expectedVersion, input));
  },

  'DELETE /v1/keepsakes/:id': (call) => createReply(archiveRecord(call, 'keepsakes')),
};
