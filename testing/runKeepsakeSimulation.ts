import assert from 'node:assert/strict';
import type { Keepsake, KeepsakeInput } from '@/src/keepsakes/keepsake';
import { cacheFolder, writeBytes } from '@/src/platform/files';
import { TandryApiClient } from '@/src/session/apiClient';
import type { AuthSession } from '@/src/session/useAuth';
import { between, pick, seededRandom } from './random';
import { aNewKeepsake } from './records';
import type { FakeServer } from './server/startFakeServer';
import { stopApp } from './testPhone';

/** What the person may count on for an item of theirs. */
interface Belief {
  /** Null: somewhere on the way they let go of a change, or another phone made one. */
  note: string | null;
  photo: string | null;
  /** Null: it was asked for, and nobody knows whether it came to pass. */
  deleted: 'here' | 'elsewhere' | false | null;
  /** Another phone has changed it. */
  contested?: true;
  /** The note of another phone, until the person has read it and written another one. */
  theirs?: string;
}

interface Life {
  server: FakeServer;
  random: () => number;
  account: { id: string };
  session: AuthSession;
  app: Awaited<ReturnType<typeof startApp>>;
  /** What the screen shows. */
  items: Keepsake[];
  /** How often the person has looked: what an earlier look still brings is not shown. */
  looks: number;
  beliefs: Map<string, Belief>;
  photos: number;
}

/** As after the end of the process: only what is on the device is still there. */
async function startApp(session: AuthSession) {
  stopApp();
  jest.resetModules();
  const { accountShelf } = await import('@/src/keepsakes/keepsakeRepository');
  return { shelf: accountShelf(session), store: await import('@/src/keepsakes/keepsakeStore') };
}

/**
 * Somebody who keeps things with photos, changes them and gives them away, while the connection comes and goes, answers
 * get lost, photos are long on their way, the app ends, and a second phone changes the same items. Fails when anything was
 * lost, doubled or came back.
 */
export async function playKeepsakes(
  server: FakeServer,
  account: { id: string },
  seed: number,
  steps: number,
): Promise<void> {
  const session = server.signIn(account) as AuthSession;
  const life: Life = {
    server,
    account,
    session,
    random: seededRandom(seed),
    app: await startApp(session),
    items: [],
    looks: 0,
    beliefs: new Map(),
    photos: 0,
  };
  for (let step = 0; step < steps; step += 1) await pick(life.random, ideas)(life);
  haveGoodConnection(life);
  await settle(life);
  await compare(life);
}

type Idea = (life: Life) => Promise<void>;

const photoOf = (name: string) => `\xff\xd8\xff ${name}`;

async function takePhoto(life: Life): Promise<{ name: string; uri: string }> {
  life.photos += 1;
  const name = `photo ${life.photos}`;
  const uri = `${cacheFolder}${life.account.id}-${life.photos}.jpg`;
  await writeBytes(
    uri,
    Uint8Array.from(photoOf(name), (letter) => letter.charCodeAt(0)),
  );
  return { name, uri };
}

/** Whatever the account says: once it is on the device, it is saved. Now and then the person goes on right then. */
async function save({ app, account, random }: Life, item: KeepsakeInput): Promise<void> {
  const isStored = new Promise<void>((resolve) => {
    const isThis = ({ title, note }: Keepsake) => title === item.title && note === item.note;
    const stop = app.store.onKeepsakesChanged(async () => {
      const kept = await app.store.listKeepsakes(account.id).catch(() => []);
      if (!kept.some(isThis)) return;
      stop();
      resolve();
    });
  });
  const saving = app.shelf.save(item).catch((error) => {
    if (error?.name !== 'KeepsakePendingError') throw error;
  });
  await (random() < 0.5 ? saving : Promise.race([saving, isStored]));
}

const keep: Idea = async (life) => {
  const title = `#${life.beliefs.size + 1}`;
  const photo = life.random() < 0.6 ? await takePhoto(life) : null;
  life.beliefs.set(title, { note: '', photo: photo?.name ?? null, deleted: false });
  const date = new Date().toISOString();
  const item = { userId: life.account.id, title, date, note: '', pickedPhotoUri: photo?.uri };
  await save(life, aNewKeepsake(item));
  await look(life);
};

/** What was just kept is what most needs another word. */
const oneOfTheLatest = ({ items, random }: Life): Keepsake | null =>
  items.length > 0 ? pick(random, items.slice(0, 3)) : null;

const edit: Idea = async (life) => {
  const item = oneOfTheLatest(life);
  const belief = item && life.beliefs.get(item.title);
  if (!item || !belief) return;
  const note = `${between(life.random, 1, 1_000_000)}`;
  const photo = life.random() < 0.4 ? await takePhoto(life) : null;
  const isBlind = belief.theirs !== undefined && item.note !== belief.theirs;
  await save(life, { ...item, note, pickedPhotoUri: photo?.uri });
  belief.note = isBlind ? null : note;
  if (!isBlind) belief.theirs = undefined;
  if (photo) belief.photo = photo.name;
  await look(life);
};

const giveAway: Idea = async (life) => {
  const item = oneOfTheLatest(life);
  const belief = item && life.beliefs.get(item.title);
  if (!item || !belief) return;
  try {
    await life.app.shelf.remove(item);
    belief.deleted = 'here';
  } catch {
    belief.deleted = null;
  }
  await look(life);
};

/** Sees what the device knows, and mostly waits for the server's word. */
const look: Idea = async (life) => {
  life.looks += 1;
  const { looks } = life;
  await new Promise<void>((resolve) => {
    const isPatient = life.random() < 0.7;
    const show = (items: Keepsake[]) => {
      if (looks === life.looks) life.items = items;
      if (!isPatient) resolve();
    };
    life.app.shelf
      .load(show)
      .then(({ items }) => show(items))
      .then(resolve, () => resolve());
  });
  const shown = new Map(life.items.map((item) => [item.title, item]));
  for (const [title, { note, deleted, contested }] of life.beliefs) {
    const item = shown.get(title);
    if (deleted === 'here') assert(!item, `${title} has come back`);
    if (deleted !== false || contested) continue;
    assert(item, `${title} is not shown`);
    if (note !== null) assert.equal(item.note, note, `${title} shows something else`);
  }
};

const endApp: Idea = async (life) => {
  life.app = await startApp(life.session);
  life.items = [];
  await look(life);
};

const loseOrFindConnection: Idea = async (life) => {
  const { server, random } = life;
  haveGoodConnection(life);
  const trouble = ['lose-answer', 'lose-answer', 'cut-answer', 'refuse', 500] as const;
  const seed = between(random, 1, 1_000_000);
  server.misbehave({ on: 'POST /storage/*', trouble: { late: between(random, 50, 500) }, chance: 0.5, seed });
  server.misbehave({ trouble: [...trouble], chance: 0.4, seed });
  if (random() < 0.3) server.cutOff();
};

function haveGoodConnection({ server }: Life): void {
  server.behave();
  server.bringBack();
}

const useOtherPhone: Idea = async (life) => {
  const { server, account, session, random, beliefs } = life;
  const token = session.access_token;
  const live = server.stored('keepsakes', account).filter(({ deletedAt }) => !deletedAt);
  if (!live.length) return;
  haveGoodConnection(life);
  const { id, userId: _, version, createdAt, updatedAt, deletedAt, ...fields } = pick(random, live);
  const other = new TandryApiClient(server.address);
  const belief = beliefs.get(fields.title)!;
  belief.contested = true;
  if (random() < 0.7) {
    belief.note = null;
    belief.theirs = `theirs ${between(random, 1, 1_000_000)}`;
    await other.updateKeepsake(token, id, { ...fields, expectedVersion: version, note: belief.theirs });
  } else {
    belief.deleted = 'elsewhere';
    await other.archiveKeepsake(token, id, version);
  }
  await loseOrFindConnection(life);
};

/** As often as it stands here. */
const ideas: Idea[] = [
  keep,
  keep,
  keep,
  edit,
  edit,
  edit,
  edit,
  giveAway,
  look,
  loseOrFindConnection,
  useOtherPhone,
  endApp,
];

/** Sends everything, and takes the server's word where it refuses. */
async function settle({ account, app, beliefs }: Life): Promise<void> {
  // What was on its way already may fail still.
  await app.shelf.load(() => {});
  const { items, refused } = await app.shelf.load(() => {});
  for (const id of refused) {
    const { title } = items.find((item) => item.id === id)!;
    const belief = beliefs.get(title)!;
    const hasReason = belief.contested || belief.deleted === null;
    assert(hasReason, `${title} is refused, though only this phone has changed it`);
    Object.assign(belief, { note: null, photo: null });
    await app.store.deleteKeepsake(id, account.id);
  }
}

async function compare({ server, account, app, beliefs }: Life): Promise<void> {
  const { items } = await app.shelf.load(() => {});
  assert.deepEqual(await app.store.listKeepsakes(account.id), [], 'Something still waits');
  const stored = server.stored('keepsakes', account);
  const files = new Map(server.stored('files', account).map(({ id, content }) => [id, atob(content)]));
  for (const [title, { note, photo, deleted, theirs }] of beliefs) {
    const [found, ...more] = stored.filter((item) => item.title === title);
    assert.equal(more.length, 0, `${title} is there more than once`);
    if (deleted === null) continue;
    const isThere = found !== undefined && !found.deletedAt;
    assert.equal(isThere, !deleted, `${title} is ${isThere ? 'there' : 'gone'}`);
    if (!isThere) continue;
    const wanted = theirs ?? note;
    if (wanted !== null) assert.equal(found.note, wanted, `${title} says something else`);
    const kept = files.get(`tandry-media/${found.mediaPath}`);
    if (photo) assert.equal(kept, photoOf(photo), `${title} shows another photo`);
    if (found.mediaPath) assert(kept, `${title} has lost its photo`);
  }
  const live = stored.filter(({ deletedAt }) => !deletedAt);
  assert.deepEqual(items.map(({ id }) => id).sort(), live.map(({ id }) => id).sort());
}
