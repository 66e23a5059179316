import { fieldsOf } from '@/src/ledger/documentChecks';
import { isAmount, isMoney } from '@/src/ledger/money';
import { isCurrency } from '@/src/ledger/recordChecks';
import { type MutationPayload, makesRecord, type QueuedMutation } from '../queue/queuedMutation';

/** A change that somebody has edited as text. */
export function parseEditedConflictPayload(text: string): MutationPayload {
  try {
    const payload: unknown = JSON.parse(text);
    if (typeof payload === 'object' && payload !== null && !Array.isArray(payload)) {
      return payload as MutationPayload;
    }
  } catch {
    // The sentence below says it all.
  }
  throw new Error('Conflict payload must be a JSON object.');
}

/**
 * A refused change as it goes out if nobody edits it: made on the record as it is by now, or it would be refused each time.
 * What this phone had not changed stays as the record has it: some edits have to name every field. Where nobody knows what
 * that was, the edit stays as it is.
 */
export function sentAgain(
  { kind, payload }: QueuedMutation,
  record: { version: number } | undefined,
): MutationPayload {
  if (!record || makesRecord(kind)) return payload;
  const expectedVersion = record.version;
  if (kind.endsWith('.archive')) return { ...payload, expectedVersion };
  const before = fieldsOf(payload.before);
  const fields = Object.keys(before);
  if (kind.endsWith('.update') && fields.length === 0) return payload;
  const now = Object.fromEntries(fields.map((name) => [name, Reflect.get(record, name)]));
  const changed = Object.entries(fieldsOf(payload.request)).filter(([name, value]) => value !== before[name]);
  return {
    ...payload,
    request: { ...now, ...Object.fromEntries(changed), expectedVersion },
    ...(fields.length > 0 && { before: now }),
  };
}

/** What a record can do without. */
const optional = ['categoryId', 'walletId', 'color', 'icon'];

/**
 * Whether an edited change can wait in place of the original. The lists show what waits before the server has had its
 * say, and none of them could read a record that lacks a field, or holds a word for an amount.
 */
export function canReplace(edited: unknown, original: unknown, name = ''): boolean {
  if (Array.isArray(original)) {
    return Array.isArray(edited) && edited.every((item) => canReplace(item, original[0]));
  }
  if (optional.includes(name)) return typeof (edited ?? '') === 'string';
  if (typeof original === 'object') {
    const fields = fieldsOf(edited);
    return Object.entries(fieldsOf(original)).every(([key, value]) => canReplace(fields[key], value, key));
  }
  if (typeof original === 'number') return name === 'amount' ? isAmount(edited) : isMoney(edited);
  if (typeof edited !== 'string') return typeof edited === typeof original;
  if (name === 'currencyCode') return isCurrency(edited);
  if (name.endsWith('At')) return !Number.isNaN(Date.parse(edited));
  return typeof original === 'string' && (edited !== '' || name === 'note');
}
