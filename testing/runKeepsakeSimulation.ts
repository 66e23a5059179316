/*
 * Runs a seeded series of random user actions against a fake server and compares the app with a
 * model of what must be true. The actions change the app or the server and record the result per
 * title, where null means that the outcome is unknown. The shown list is checked after each
 * refresh, the stored data once at the end. Before that last check, the connection is repaired,
 * pending changes are sent and permitted rejections are discarded, because the check requires an
 * empty local store.
 */
import assert from 'node:assert/strict';
import type { Keepsake, KeepsakeInput } from '@/src/keepsakes/keepsake';
import { cacheFolder, writeBytes } from '@/src/platform/files';
import { TandryApiClient } from '@/src/session/apiClient';
import type { AuthSession } from '@/src/session/useAuth';
import { createSeededRandom, pickRandomInteger, pickRandomItem } from './random';
import { aNewKeepsake } from './records';
import type { FakeServer } from './server/startFakeServer';
import { stopApp } from './testPhone';

/** The expected state of a keepsake, which is a purchased item with its warranty. */
interface KeepsakeExpectation {
  /** The expected note, or null if it is unknown. */
  note: string | null;
  /**
   * Null means that no photo is expected, or that it is no longer known which one is stored.
   */
  photoName: string | null;
  /** The phone on which the keepsake was deleted, or false if it still exists. Null means unknown. */
  deletedOn: 'this phone' | 'other phone' | false | null;
  /**
   * Stays set once it is set. The list then no longer has to show the keepsake with a certain
   * note, and the server may reject a change from this phone.
   */
  changedOnOtherPhone?: true;
  /** A note that the user entered on the other phone. */
  otherPhoneNote?: string;
}

interface KeepsakeSimulation {
  server: FakeServer;
  random: () => number;
  account: { id: string };
  session: AuthSession;
  app: Awaited<ReturnType<typeof startApp>>;
  /** The keepsakes that the screen shows. */
  shownKeepsakes: Keepsake[];
  /** Counts how often the list was loaded. */
  refreshCount: number;
  /**
   * The key is the title, which no action edits. Entries are never removed, so the size can be
   * used to number the next title.
   */
  expectations: Map<string, KeepsakeExpectation>;
  photoCount: number;
}

/** Starts or restarts the app. Only stored data remains. */
async function startApp(session: AuthSession) {
  // The reset must come before the imports, so that the modules start without the state that the
  // previous app held in memory. Both imports follow the same reset, so the repository and the
  // store come from the same set of modules.
  stopApp();
  jest.resetModules();
  const { createAccountRepository } = await import('@/src/keepsakes/keepsakeRepository');
  return {
    keepsakes: createAccountRepository(session),
    store: await import('@/src/keepsakes/keepsakeStore'),
  };
}

/**
 * Simulates a user who changes keepsakes on two phones with a bad connection. Throws if a keepsake is lost, duplicated,
 * or shown again after it was deleted.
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
    random: createSeededRandom(seed),
    app: await startApp(session),
    shownKeepsakes: [],
    refreshCount: 0,
    expectations: new Map(),
    photoCount: 0,
  };
  for (let step = 0; step < steps; step += 1)
    await pickRandomItem(simulation.random, possibleActions)(simulation);
  // Remaining faults could make the final sending fail, and the check would then report changes
  // that are merely pending.
  simulateGoodConnection(simulation);
  await sendAndResolveRejections(simulation);
  await checkFinalState(simulation);
}

type KeepsakeAction = (simulation: KeepsakeSimulation) => Promise<void>;

/**
 * No character code exceeds 0xff, so each character becomes exactly one byte. The final check can
 * then compare this string with the output of atob.
 */
const getPhotoContent = (name: string) => `\xff\xd8\xff ${name}`;

async function takePhoto(simulation: KeepsakeSimulation): Promise<{ name: string; uri: string }> {
  simulation.photoCount += 1;
  const name = `photo ${simulation.photoCount}`;
  const uri = `${cacheFolder}${simulation.account.id}-${simulation.photoCount}.jpg`;
  await writeBytes(
    uri,
    Uint8Array.from(getPhotoContent(name), (character) => character.charCodeAt(0)),
  );
  return { name, uri };
}

/** Saves a keepsake. In some cases, it doesn't wait for the server's reply. */
async function saveKeepsake(
  { app, account, random }: KeepsakeSimulation,
  item: KeepsakeInput,
): Promise<void> {
  // Resolves as soon as the local store holds an item with the same title and note, which needs no
  // reply from the server. The store is read again after each change, and a failed read counts as
  // an empty list.
  const deviceSavePromise = new Promise<void>((resolve) => {
    const isSaved = ({ title, note }: Keepsake) => title === item.title && note === item.note;
    const unsubscribe = app.store.onKeepsakesChanged(async () => {
      const savedKeepsakes = await app.store.listKeepsakes(account.id).catch(() => []);
      if (!savedKeepsakes.some(isSaved)) return;
      unsubscribe();
      resolve();
    });
  });
  // A pending error counts as a normal end of the save, because a bad connection is expected here.
  // Other errors are rethrown.
  const savePromise = app.keepsakes.save(item).catch((error) => {
    if (error?.name !== 'KeepsakePendingError') throw error;
  });
  await (random() < 0.5 ? savePromise : Promise.race([savePromise, deviceSavePromise]));
}

const createKeepsake: KeepsakeAction = async (simulation) => {
  const title = `#${simulation.expectations.size + 1}`;
  const photo = simulation.random() < 0.6 ? await takePhoto(simulation) : null;
  // The expectation is set before the save, so the keepsake must exist even if the server's reply
  // is lost.
  simulation.expectations.set(title, { note: '', photoName: photo?.name ?? null, deletedOn: false });
  const date = new Date().toISOString();
  const keepsakeFields = { userId: simulation.account.id, title, date, note: '', pickedPhotoUri: photo?.uri };
  await saveKeepsake(simulation, aNewKeepsake(keepsakeFields));
  await refreshList(simulation);
};

/** Picks one of the first three keepsakes in the list. */
const pickRecentKeepsake = ({ shownKeepsakes, random }: KeepsakeSimulation): Keepsake | null =>
  shownKeepsakes.length > 0 ? pickRandomItem(random, shownKeepsakes.slice(0, 3)) : null;

const editKeepsake: KeepsakeAction = async (simulation) => {
  const keepsake = pickRecentKeepsake(simulation);
  const expectation = keepsake && simulation.expectations.get(keepsake.title);
  if (!keepsake || !expectation) return;
  const note = `${pickRandomInteger(simulation.random, 1, 1_000_000)}`;
  const photo = simulation.random() < 0.4 ? await takePhoto(simulation) : null;
  // True if this phone edits without having seen the other phone's note. If the list shows 12
  // while the other phone wrote theirs 7, the edit may be rejected: the note becomes unknown, and
  // theirs 7 stays required at the end. If the list already shows theirs 7, the edit replaces it
  // and the new note is required.
  const hasUnseenChange =
    expectation.otherPhoneNote !== undefined && keepsake.note !== expectation.otherPhoneNote;
  await saveKeepsake(simulation, { ...keepsake, note, pickedPhotoUri: photo?.uri });
  expectation.note = hasUnseenChange ? null : note;
  if (!hasUnseenChange) expectation.otherPhoneNote = undefined;
  if (photo) expectation.photoName = photo.name;
  await refreshList(simulation);
};

const deleteKeepsake: KeepsakeAction = async (simulation) => {
  const keepsake = pickRecentKeepsake(simulation);
  const expectation = keepsake && simulation.expectations.get(keepsake.title);
  if (!keepsake || !expectation) return;
  try {
    await simulation.app.keepsakes.remove(keepsake);
    expectation.deletedOn = 'this phone';
  } catch {
    // A failed removal may still have reached the server, so later checks accept both outcomes.
    expectation.deletedOn = null;
  }
  await refreshList(simulation);
};

/** Loads the list of keepsakes and checks it. In some cases, it doesn't wait for the server's reply. */
const refreshList: KeepsakeAction = async (simulation) => {
  // The number identifies this load. If load 4 is still running when load 5 starts, its late items
  // no longer match the count and are ignored.
  simulation.refreshCount += 1;
  const { refreshCount } = simulation;
  await new Promise<void>((resolve) => {
    // Without waiting, the first list that load passes to the callback is enough. A failed load
    // also resolves the promise, and the previously shown list is then checked.
    const waitsForServer = simulation.random() < 0.7;
    const updateShownKeepsakes = (items: Keepsake[]) => {
      if (refreshCount === simulation.refreshCount) simulation.shownKeepsakes = items;
      if (!waitsForServer) resolve();
    };
    simulation.app.keepsakes
      .load(updateShownKeepsakes)
      .then(({ items }) => updateShownKeepsakes(items))
      .then(resolve, () => resolve());
  });
  // Items with the same title collapse into one entry here, so duplicates are found only by the
  // final check.
  const shownByTitle = new Map(simulation.shownKeepsakes.map((item) => [item.title, item]));
  for (const [title, { note, deletedOn, changedOnOtherPhone }] of simulation.expectations) {
    const shownKeepsake = shownByTitle.get(title);
    if (deletedOn === 'this phone') assert(!shownKeepsake, `${title} is shown although it was deleted`);
    // A keepsake that was deleted on the other phone, or whose deletion is uncertain, may be shown
    // or not. The same applies after a change on the other phone, which this phone may not have
    // loaded yet.
    if (deletedOn !== false || changedOnOtherPhone) continue;
    assert(shownKeepsake, `${title} is not shown`);
    if (note !== null) assert.equal(shownKeepsake.note, note, `${title} shows another note`);
  }
};

const restartApp: KeepsakeAction = async (simulation) => {
  simulation.app = await startApp(simulation.session);
  // With an empty list, the next check can pass only with what the restarted app loads. The
  // refresh count is kept, so late replies to the previous app stay outdated.
  simulation.shownKeepsakes = [];
  await refreshList(simulation);
};

const changeConnection: KeepsakeAction = async (simulation) => {
  const { server, random } = simulation;
  // Removes the earlier faults first, so that they don't add up. It also ends an offline period
  // that a previous call started.
  simulateGoodConnection(simulation);
  const faults = ['lose-reply', 'lose-reply', 'cut-reply', 'disconnect', 500] as const;
  const seed = pickRandomInteger(random, 1, 1_000_000);
  server.injectFault({
    on: 'POST /storage/*',
    fault: { delay: pickRandomInteger(random, 50, 500) },
    chance: 0.5,
    seed,
  });
  // The seed comes from the simulation's own generator, so the faults are derived from the seed of
  // the run.
  server.injectFault({ fault: [...faults], chance: 0.4, seed });
  if (random() < 0.3) server.goOffline();
};

function simulateGoodConnection({ server }: KeepsakeSimulation): void {
  server.clearFaults();
  server.goOnline();
}

const changeOnOtherPhone: KeepsakeAction = async (simulation) => {
  const { server, account, session, random, expectations } = simulation;
  const accessToken = session.access_token;
  const undeletedKeepsakes = server.stored('keepsakes', account).filter(({ deletedAt }) => !deletedAt);
  if (!undeletedKeepsakes.length) return;
  // The other phone uses the same server, so a remaining fault could also hit its request, and the
  // error would end the simulation. A new bad connection is set up at the end.
  simulateGoodConnection(simulation);
  // Separates the values that don't belong in the update. The version is sent as expectedVersion
  // instead, and the other fields go back unchanged except for the note.
  const {
    id,
    userId: _,
    version,
    createdAt,
    updatedAt,
    deletedAt,
    ...fields
  } = pickRandomItem(random, undeletedKeepsakes);
  const otherPhoneApi = new TandryApiClient(server.address);
  const expectation = expectations.get(fields.title)!;
  expectation.changedOnOtherPhone = true;
  if (random() < 0.7) {
    // This phone's note no longer counts. The final check uses the other phone's note, which takes
    // precedence.
    expectation.note = null;
    expectation.otherPhoneNote = `theirs ${pickRandomInteger(random, 1, 1_000_000)}`;
    await otherPhoneApi.updateKeepsake(accessToken, id, {
      ...fields,
      expectedVersion: version,
      note: expectation.otherPhoneNote,
    });
  } else {
    expectation.deletedOn = 'other phone';
    await otherPhoneApi.archiveKeepsake(accessToken, id, version);
  }
  await changeConnection(simulation);
};

/** The possible actions. An action that is listed twice is chosen twice as often. */
const possibleActions: KeepsakeAction[] = [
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

/** Sends all pending changes. Discards changes that the server rejects. */
async function sendAndResolveRejections({ account, app, expectations }: KeepsakeSimulation): Promise<void> {
  // Loads the list twice, because the first attempt may fail.
  await app.keepsakes.load(() => {});
  // Only the rejections of this second attempt count.
  const { items, rejectedIds } = await app.keepsakes.load(() => {});
  for (const id of rejectedIds) {
    const { title } = items.find((item) => item.id === id)!;
    const expectation = expectations.get(title)!;
    // A rejection is plausible only after a change on the other phone or a failed removal on this
    // one. In other cases, it would mean that the app lost a change by itself.
    const mayBeRejected = expectation.changedOnOtherPhone || expectation.deletedOn === null;
    assert(mayBeRejected, `${title} was rejected, although only this phone changed it`);
    // Discarding the change makes this phone's note and photo unknown. The other phone's note
    // stays in the expectation, because it must survive the conflict.
    Object.assign(expectation, { note: null, photoName: null });
    await app.store.deleteKeepsake(id, account.id);
  }
}

async function checkFinalState({ server, account, app, expectations }: KeepsakeSimulation): Promise<void> {
  const { items } = await app.keepsakes.load(() => {});
  // The local store must be empty, because sent changes leave it and rejected ones were deleted
  // above.
  assert.deepEqual(await app.store.listKeepsakes(account.id), [], 'Some changes are still pending');
  const storedKeepsakes = server.stored('keepsakes', account);
  const fileContents = new Map(server.stored('files', account).map(({ id, content }) => [id, atob(content)]));
  for (const [title, { note, photoName, deletedOn, otherPhoneNote }] of expectations) {
    // Deleted records are included, so a second copy is reported even if one of them was deleted.
    const [storedKeepsake, ...duplicates] = storedKeepsakes.filter((item) => item.title === title);
    assert.equal(duplicates.length, 0, `${title} is stored more than once`);
    // The duplicate check above still applies if the deletion is uncertain, but nothing further
    // can be required.
    if (deletedOn === null) continue;
    const isStored = storedKeepsake !== undefined && !storedKeepsake.deletedAt;
    assert.equal(isStored, !deletedOn, `${title} is ${isStored ? 'still' : 'not'} stored`);
    if (!isStored) continue;
    const expectedNote = otherPhoneNote ?? note;
    if (expectedNote !== null) assert.equal(storedKeepsake.note, expectedNote, `${title} has another note`);
    const photoOnServer = fileContents.get(`tandry-media/${storedKeepsake.mediaPath}`);
    // The content is compared only if the expected photo is known. Otherwise, a keepsake with a
    // media path must at least still have a file on the server.
    if (photoName) assert.equal(photoOnServer, getPhotoContent(photoName), `${title} has another photo`);
    if (storedKeepsake.mediaPath) assert(photoOnServer, `${title} has lost its photo`);
  }
  const undeletedKeepsakes = storedKeepsakes.filter(({ deletedAt }) => !deletedAt);
  // Both lists are sorted, because only the set of ids matters. The app must show exactly the
  // keepsakes that are undeleted on the server.
  assert.deepEqual(items.map(({ id }) => id).sort(), undeletedKeepsakes.map(({ id }) => id).sort());
}
