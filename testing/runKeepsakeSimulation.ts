import assert from 'node:assert/strict';
import type { Keepsake, KeepsakeInput } from '@/src/keepsakes/keepsake';
import { cacheFolder, writeBytes } from '@/src/platform/files';
import { TandryApiClient } from '@/src/session/apiClient';
import type { AuthSession } from '@/src/session/useAuth';
import { pick, randomInteger, seededRandom } from './random';
import { aNewKeepsake } from './records';
import type { FakeServer } from './server/startFakeServer';
import { stopApp } from './testPhone';

/** The expected state of a keepsake. */
interface KeepsakeExpectation {
  /** Null if it is unknown, because the other phone changed the keepsake or the user discarded a change. */
  note: string | null;
  photo: string | null;
  /** Null if the user tried to delete it, but the result is unknown. */
  deleted: 'here' | 'elsewhere' | false | null;
  changedOnOtherPhone?: true;
  /** The note that was written on the other phone, until the user has seen it on this phone and replaced it. */
  otherPhoneNote?: string;
}

interface KeepsakeSimulation {
  server: FakeServer;
  random: () => number;
  account: { id: string };
  session: AuthSession;
  app: Awaited<ReturnType<typeof startApp>>;
  /** The keepsakes that the screen shows. */
  items: Keepsake[];
  /** Counts the refreshes, so that results of an earlier refresh can be ignored. */
  refreshCount: number;
  expectations: Map<string, KeepsakeExpectation>;
  photoCount: number;
}

/** Simulates a restart of the app: only stored data remains. */
async function startApp(session: AuthSession) {
  stopApp();
  jest.resetModules();
  const { createAccountRepository } = await import('@/src/keepsakes/keepsakeRepository');
  return {
    keepsakes: createAccountRepository(session),
    store: await import('@/src/keepsakes/keepsakeStore'),
  };
}

/**
 * Simulates a user who creates, edits and deletes keepsakes with photos, while the connection is unreliable, replies
 * are lost, uploads are slow, the app restarts, and another phone changes the same keepsakes. Throws if a keepsake is
 * lost, duplicated, or shown again after it was deleted.
 */
export async function runKeepsakeSimulation(
  server: FakeServer,
  account: { id: string },
  seed: number,
  steps: number,
): Promise<void> {
  const session = server.signIn(account) as AuthSession;
  const simulation: KeepsakeSimulation = {
    server,
    account,
    session,
    random: seededRandom(seed),
    app: await startApp(session),
    items: [],
    refreshCount: 0,
    expectations: new Map(),
    photoCount: 0,
  };
  for (let step = 0; step < steps; step += 1) await pick(simulation.random, actions)(simulation);
  simulateGoodConnection(simulation);
  await sendAndResolveRejections(simulation);
  await checkFinalState(simulation);
}

type KeepsakeAction = (simulation: KeepsakeSimulation) => Promise<void>;

const photoContent = (name: string) => `\xff\xd8\xff ${name}`;

async function takePhoto(simulation: KeepsakeSimulation): Promise<{ name: string; uri: string }> {
  simulation.photoCount += 1;
  const name = `photo ${simulation.photoCount}`;
  const uri = `${cacheFolder}${simulation.account.id}-${simulation.photoCount}.jpg`;
  await writeBytes(
    uri,
    Uint8Array.from(photoContent(name), (character) => character.charCodeAt(0)),
  );
  return { name, uri };
}

/**
 * Saves a keepsake. In half of the cases, the user doesn't wait for the server, but continues as soon as the keepsake
 * is stored on the device.
 */
async function saveKeepsake(
  { app, account, random }: KeepsakeSimulation,
  item: KeepsakeInput,
): Promise<void> {
  const isStored = new Promise<void>((resolve) => {
    const isSaved = ({ title, note }: Keepsake) => title === item.title && note === item.note;
    const unsubscribe = app.store.onKeepsakesChanged(async () => {
      const saved = await app.store.listKeepsakes(account.id).catch(() => []);
      if (!saved.some(isSaved)) return;
      unsubscribe();
      resolve();
    });
  });
  const saving = app.keepsakes.save(item).catch((error) => {
    if (error?.name !== 'KeepsakePendingError') throw error;
  });
  await (random() < 0.5 ? saving : Promise.race([saving, isStored]));
}

const createKeepsake: KeepsakeAction = async (simulation) => {
  const title = `#${simulation.expectations.size + 1}`;
  const photo = simulation.random() < 0.6 ? await takePhoto(simulation) : null;
  simulation.expectations.set(title, { note: '', photo: photo?.name ?? null, deleted: false });
  const date = new Date().toISOString();
  const item = { userId: simulation.account.id, title, date, note: '', pickedPhotoUri: photo?.uri };
  await saveKeepsake(simulation, aNewKeepsake(item));
  await refreshList(simulation);
};

/** One of the first three in the list. */
const pickRecentKeepsake = ({ items, random }: KeepsakeSimulation): Keepsake | null =>
  items.length > 0 ? pick(random, items.slice(0, 3)) : null;

const editKeepsake: KeepsakeAction = async (simulation) => {
  const item = pickRecentKeepsake(simulation);
  const expectation = item && simulation.expectations.get(item.title);
  if (!item || !expectation) return;
  const note = `${randomInteger(simulation.random, 1, 1_000_000)}`;
  const photo = simulation.random() < 0.4 ? await takePhoto(simulation) : null;
  const hasUnseenChange =
    expectation.otherPhoneNote !== undefined && item.note !== expectation.otherPhoneNote;
  await saveKeepsake(simulation, { ...item, note, pickedPhotoUri: photo?.uri });
  expectation.note = hasUnseenChange ? null : note;
  if (!hasUnseenChange) expectation.otherPhoneNote = undefined;
  if (photo) expectation.photo = photo.name;
  await refreshList(simulation);
};

const deleteKeepsake: KeepsakeAction = async (simulation) => {
  const item = pickRecentKeepsake(simulation);
  const expectation = item && simulation.expectations.get(item.title);
  if (!item || !expectation) return;
  try {
    await simulation.app.keepsakes.remove(item);
    expectation.deleted = 'here';
  } catch {
    expectation.deleted = null;
  }
  await refreshList(simulation);
};

/**
 * Loads the list, as when the screen opens, and checks it. Mostly waits for the server, and sometimes only for the
 * keepsakes that are stored on the device.
 */
const refreshList: KeepsakeAction = async (simulation) => {
  simulation.refreshCount += 1;
  const { refreshCount } = simulation;
  await new Promise<void>((resolve) => {
    const waitsForServer = simulation.random() < 0.7;
    const show = (items: Keepsake[]) => {
      if (refreshCount === simulation.refreshCount) simulation.items = items;
      if (!waitsForServer) resolve();
    };
    simulation.app.keepsakes
      .load(show)
      .then(({ items }) => show(items))
      .then(resolve, () => resolve());
  });
  const shown = new Map(simulation.items.map((item) => [item.title, item]));
  for (const [title, { note, deleted, changedOnOtherPhone }] of simulation.expectations) {
    const item = shown.get(title);
    if (deleted === 'here') assert(!item, `${title} is shown although it was deleted`);
    if (deleted !== false || changedOnOtherPhone) continue;
    assert(item, `${title} is not shown`);
    if (note !== null) assert.equal(item.note, note, `${title} shows another note`);
  }
};

const restartApp: KeepsakeAction = async (simulation) => {
  simulation.app = await startApp(simulation.session);
  simulation.items = [];
  await refreshList(simulation);
};

const changeConnection: KeepsakeAction = async (simulation) => {
  const { server, random } = simulation;
  simulateGoodConnection(simulation);
  const faults = ['lose-answer', 'lose-answer', 'cut-answer', 'refuse', 500] as const;
  const seed = randomInteger(random, 1, 1_000_000);
  server.injectFault({
    on: 'POST /storage/*',
    fault: { delay: randomInteger(random, 50, 500) },
    chance: 0.5,
    seed,
  });
  server.injectFault({ fault: [...faults], chance: 0.4, seed });
  if (random() < 0.3) server.goOffline();
};

function simulateGoodConnection({ server }: KeepsakeSimulation): void {
  server.clearFaults();
  server.goOnline();
}

const changeOnOtherPhone: KeepsakeAction = async (simulation) => {
  const { server, account, session, random, expectations } = simulation;
  const token = session.access_token;
  const undeleted = server.stored('keepsakes', account).filter(({ deletedAt }) => !deletedAt);
  if (!undeleted.length) return;
  simulateGoodConnection(simulation);
  const { id, userId: _, version, createdAt, updatedAt, deletedAt, ...fields } = pick(random, undeleted);
  const other = new TandryApiClient(server.address);
  const expectation = expectations.get(fields.title)!;
  expectation.changedOnOtherPhone = true;
  if (random() < 0.7) {
    expectation.note = null;
    expectation.otherPhoneNote = `theirs ${randomInteger(random, 1, 1_000_000)}`;
    await other.updateKeepsake(token, id, {
      ...fields,
      expectedVersion: version,
      note: expectation.otherPhoneNote,
    });
  } else {
    expectation.deleted = 'elsewhere';
    await other.archiveKeepsake(token, id, version);
  }
  await changeConnection(simulation);
};

/** An action that is listed more often is chosen more often. */
const actions: KeepsakeAction[] = [
  createKeepsake,
  createKeepsake,
  createKeepsake,
  editKeepsake,
  editKeepsake,
  editKeepsake,
  editKeepsake,
  deleteKeepsake,
  refreshList,
  changeConnection,
  changeOnOtherPhone,
  restartApp,
];

/** Sends all pending changes, and discards those that the server rejects. */
async function sendAndResolveRejections({ account, app, expectations }: KeepsakeSimulation): Promise<void> {
  // The first load waits for requests that were already running and may fail.
  await app.keepsakes.load(() => {});
  const { items, rejectedIds } = await app.keepsakes.load(() => {});
  for (const id of rejectedIds) {
    const { title } = items.find((item) => item.id === id)!;
    const expectation = expectations.get(title)!;
    const hasReason = expectation.changedOnOtherPhone || expectation.deleted === null;
    assert(hasReason, `${title} was rejected, although only this phone changed it`);
    Object.assign(expectation, { note: null, photo: null });
    await app.store.deleteKeepsake(id, account.id);
  }
}

async function checkFinalState({ server, account, app, expectations }: KeepsakeSimulation): Promise<void> {
  const { items } = await app.keepsakes.load(() => {});
  assert.deepEqual(await app.store.listKeepsakes(account.id), [], 'Some changes are still pending');
  const stored = server.stored('keepsakes', account);
  const files = new Map(server.stored('files', account).map(({ id, content }) => [id, atob(content)]));
  for (const [title, { note, photo, deleted, otherPhoneNote }] of expectations) {
    const [found, ...duplicates] = stored.filter((item) => item.title === title);
    assert.equal(duplicates.length, 0, `${title} is stored more than once`);
    if (deleted === null) continue;
    const isStored = found !== undefined && !found.deletedAt;
    assert.equal(isStored, !deleted, `${title} is ${isStored ? 'still' : 'not'} stored`);
    if (!isStored) continue;
    const expectedNote = otherPhoneNote ?? note;
    if (expectedNote !== null) assert.equal(found.note, expectedNote, `${title} has another note`);
    const photoOnServer = files.get(`tandry-media/${found.mediaPath}`);
    if (photo) assert.equal(photoOnServer, photoContent(photo), `${title} has another photo`);
    if (found.mediaPath) assert(photoOnServer, `${title} has lost its photo`);
  }
  const undeleted = stored.filter(({ deletedAt }) => !deletedAt);
  assert.deepEqual(items.map(({ id }) => id).sort(), undeleted.map(({ id }) => id).sort());
}
