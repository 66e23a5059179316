import { randomUuid } from '@/src/platform/sealing';
import {
  type OwnerDocument,
  type OwnerStorage,
  ownerDocument,
  sealedStorage,
} from '@/src/vault/ownerDocument';

/** A reconciliation whose outcome nobody has confirmed yet. */
export interface JournalRow {
  /** The details as one text, which tells one request from another. */
  payload: string;
  /** What the receiver knows the request by, however often it comes. */
  id: string;
}

interface JournalStore extends OwnerStorage {
  newId(): string;
}

const mostRows = 100;

/** Gives each reconciliation its id before it is first sent, so that one whose answer was lost is never booked twice. */
export class ReconciliationJournal {
  /** Oldest first. */
  readonly rows: OwnerDocument<JournalRow[]>;

  constructor(private readonly store: JournalStore) {
    this.rows = ownerDocument(store, checkRows);
  }

  list(owner: string): Promise<JournalRow[]> {
    return this.serialized(owner, (rows) => rows);
  }

  /** The id under which to send these details. With `expectedId`, only if they still wait under that one. */
  async reserve(owner: string, payload: string, expectedId?: string): Promise<string> {
    const after = await this.serialized(owner, (rows) => {
      const known = rows.find((row) => row.payload === payload);
      if (expectedId !== undefined && known?.id !== expectedId) {
        throw new Error('Saved reconciliation is no longer pending');
      }
      if (known) return rows;
      if (rows.length >= mostRows) throw new Error('Too many unconfirmed reconciliations');
      return [...rows, { payload, id: this.store.newId() }];
    });
    return after.find((row) => row.payload === payload)!.id;
  }

  /** Lets go of a request whose outcome is known. */
  async complete(owner: string, payload: string, id: string): Promise<void> {
    await this.serialized(owner, (rows) => {
      const left = rows.filter((row) => row.payload !== payload || row.id !== id);
      return left.length < rows.length ? left : rows;
    });
  }

  private async serialized(owner: string, task: (rows: JournalRow[]) => JournalRow[]): Promise<JournalRow[]> {
    if (!owner) throw new Error('Missing reconciliation owner');
    return this.rows.change(owner, task);
  }
}

function checkRows(rows: unknown = []): JournalRow[] {
  const valid =
    Array.isArray(rows) &&
    rows.every((row) => typeof row?.payload === 'string' && typeof row.id === 'string' && row.id !== '');
  if (!valid) throw new Error('Invalid reconciliation journal');
  return rows;
}

export const reconciliationJournal = new ReconciliationJournal({
  ...sealedStorage('reconciliation-requests'),
  newId: randomUuid,
});
