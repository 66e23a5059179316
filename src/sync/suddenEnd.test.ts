import fs from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from '@/src/platform/database';
import { phone, stopApp, wipePhone } from '@/testing/phone';
import { anAccount, aTransaction } from '@/testing/records';
import { createGuestFinanceStore } from './guestFinanceStore';
import { listPendingMutations } from './queue/heldQueue';
import {
  listMutationConflicts,
  moveMutationToConflict,
  retryMutationConflict,
} from './queue/mutationConflicts';
import { enqueueMutation, writeDown } from './queue/mutationQueue';
import { nextPlace } from './queue/queuedMutation';
import { settle } from './queue/settle';

/*
 * The app may be ended at any moment, and what the disk holds then is all that a restart has. So the disk is kept as it
 * was before each single write, and the databases are opened on every one of these disks.
 */

const folder = join(phone.folder, 'documents', 'SQLite');
type Disk = Map<string, Buffer>;

function readDisk(): Disk {
  const files = fs.readdirSync(folder, { withFileTypes: true }).filter((entry) => entry.isFile());
  return new Map(files.map(({ name }) => [name, fs.readFileSync(join(folder, name))]));
}

function restartOn(disk: Disk): void {
  stopApp();
  fs.rmSync(folder, { recursive: true });
  fs.mkdirSync(folder);
  for (const [name, bytes] of disk) fs.writeFileSync(join(folder, name), bytes);
}

/** Node's SQLite takes its own lock for somebody else's, and so would never roll back what was interrupted. */
function letInterruptedWorkRollBack(): void {
  const real = fs.accessSync;
  jest.spyOn(fs, 'accessSync').mockImplementation((path, mode) => {
    if (String(path).endsWith('.lock')) throw new Error('Nobody else is here.');
    real(path, mode);
  });
}

/** Everything that is stored. The rows are sealed, so two that are alike hold the very same change. */
async function stored(): Promise<string> {
  const queue = await openDatabase('tandry-sync.db');
  const cache = await openDatabase('tandry-offline.db');
  return JSON.stringify([
    await queue.all('SELECT * FROM pending_mutations ORDER BY id'),
    await queue.all('SELECT * FROM mutation_conflicts ORDER BY id'),
    await cache.all('SELECT * FROM cached_resources'),
  ]);
}

const change = (kind: string, request: object) => ({
  userId: 'lan',
  kind,
  entityKey: 'transaction:t',
  payload: { id: 't', request },
  idempotencyKey: null,
});
const enqueue = (kind: string, request: object) => enqueueMutation(change(kind, request));

afterEach(() => jest.restoreAllMocks());

test('whenever the app is ended, each change is there once or not at all', async () => {
  wipePhone();
  const guest = createGuestFinanceStore(true);
  await guest.load();
  // From the wallet on the document is so long that only its changes are written.
  const cash = anAccount({ id: 'cash', name: 'Ví'.repeat(50_000) });
  const draft = aTransaction({ id: 'draft', accountId: 'cash' });
  const unanswered = { ...nextPlace(), ...change('transaction.update', { expectedVersion: 1, note: 'x' }) };
  const changes: (() => Promise<unknown>)[] = [
    () => enqueue('transaction.create', { title: 'Phở' }),
    () => enqueue('transaction.update', { expectedVersion: 1, title: 'Phở bò' }),
    () => enqueue('transaction.update', { expectedVersion: 1, amount: 50_000 }),
    () => writeDown(unanswered),
    () => enqueueMutation(unanswered),
    async () => moveMutationToConflict((await listPendingMutations('lan'))[0]!, 'api_409'),
    async () => retryMutationConflict((await listMutationConflicts('lan'))[0]!, { request: {} }),
    () => enqueue('transaction.archive', {}),
    async () => settle('lan', [{ ...(await listPendingMutations('lan'))[0]!, reply: {} }]),
    () => guest.commit({ type: 'account.upsert', value: cash }),
    () => guest.commit({ type: 'transaction.createOnce', value: draft }),
    () => guest.commit({ type: 'transaction.archive', id: 'draft' }),
  ];

  await listPendingMutations('lan');
  const states = [await stored()];
  const moments: { done: number; disk: Disk }[] = [];
  for (const call of ['writeSync', 'ftruncateSync', 'unlinkSync'] as const) {
    const real = fs[call] as (...args: unknown[]) => unknown;
    jest.spyOn(fs, call).mockImplementation(((...args: unknown[]) => {
      moments.push({ done: states.length - 1, disk: readDisk() });
      return real(...args);
    }) as never);
  }
  for (const make of changes) {
    await make();
    states.push(await stored());
  }
  jest.restoreAllMocks();
  expect(states.filter((state, index) => state === states[index - 1])).toEqual([]);
  expect(moments.length).toBeGreaterThan(10 * changes.length);

  letInterruptedWorkRollBack();
  for (const { done, disk } of moments) {
    restartOn(disk);
    expect(states.slice(done, done + 2)).toContain(await stored());
  }
}, 60_000);
