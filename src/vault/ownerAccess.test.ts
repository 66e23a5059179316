import { stopApp, wipePhone } from '@/testing/phone';

async function startApp() {
  stopApp();
  jest.resetModules();
  return {
    ...(await import('./ownerAccess')),
    ...(await import('./offlineCache')),
    ...(await import('./startNote')),
  };
}

beforeEach(wipePhone);

const retired = 'Owner cache is retired';
const always = () => true;

test("one owner's tasks run in order, also after a failure, and nobody waits for another owner", async () => {
  const { withLocalOwnerAccess } = await startApp();
  const log: string[] = [];
  let finish = () => {};
  const first = withLocalOwnerAccess('lan', async () => {
    log.push('first begins');
    await new Promise<void>((resolve) => {
      finish = resolve;
    });
    log.push('first ends');
    throw new Error('first failed');
  });
  const second = withLocalOwnerAccess('lan', async () => log.push('second'));
  await withLocalOwnerAccess('minh', async () => log.push('minh'));
  finish();
  await expect(first).rejects.toThrow('first failed');
  await second;
  expect(log).toEqual(['first begins', 'minh', 'first ends', 'second']);
});

test('a retirement lets the running task finish, refuses all others and erases what is cached, for good', async () => {
  const app = await startApp();
  await app.writeOfflineCache('lan', 'bills', [1]);
  await app.writeStartNote('lan', { balance: 1 });
  let retirement: Promise<void> | undefined;
  const running = app.withLocalOwnerAccess('lan', async () => {
    retirement = app.retireOfflineCacheOwner('lan');
    return 'finished';
  });
  const waiting = app.withLocalOwnerAccess('lan', async () => 'too late');
  await Promise.all([expect(running).resolves.toBe('finished'), expect(waiting).rejects.toThrow(retired)]);
  await retirement;
  expect(await app.isOfflineCacheOwnerRetired('lan')).toBe(true);
  await expect(app.readOfflineCache('lan', 'bills')).rejects.toThrow(retired);

  const back = await startApp();
  expect(await back.isOfflineCacheOwnerRetired('lan')).toBe(true);
  expect(await back.isOfflineCacheOwnerRetired('minh')).toBe(false);
  expect(await back.readStartNote('lan')).toBeNull();
  await expect(back.readOfflineCache('lan', 'bills')).rejects.toThrow(retired);
  expect(await back.recoverOfflineCacheOwner('lan', async () => 'lan', always)).toBe(true);
  expect(await back.readOfflineCache('lan', 'bills')).toBeNull();
});

test('a retirement waits for what is on its way to the server, and nothing else does', async () => {
  const app = await startApp();
  const log: string[] = [];
  let arrive = () => {};
  const photo = () =>
    new Promise<void>((resolve) => {
      arrive = resolve;
    });
  const upload = app.besideLocalOwnerAccess('lan', photo).then(() => log.push('photo'));
  await app.withLocalOwnerAccess('lan', async () => log.push('entry'));
  const retirement = app.retireOfflineCacheOwner('lan').then(() => log.push('retired'));
  await expect(app.besideLocalOwnerAccess('lan', photo)).rejects.toThrow(retired);
  await new Promise(setImmediate);
  arrive();
  await Promise.all([upload, retirement]);
  expect(log).toEqual(['entry', 'photo', 'retired']);
});

test('only the owner who is still there lifts a retirement', async () => {
  const app = await startApp();
  const recover = (verify: () => Promise<string>, isCurrent = always) =>
    app.recoverOfflineCacheOwner('lan', verify, isCurrent);
  expect(await recover(async () => 'lan')).toBe(true);

  await app.writeOfflineCache('lan', 'bills', [1]);
  app.askOfflineCacheAhead('lan', 'bills');
  // By then the rows have come, and nobody has read them.
  await app.withLocalOwnerAccess('lan', async () => {});
  await app.retireOfflineCacheOwner('lan');
  expect(await recover(async () => 'minh')).toBe(false);
  await expect(recover(() => Promise.reject(new Error('offline')))).rejects.toThrow('offline');
  let current = true;
  const leaves = async () => {
    current = false;
    return 'lan';
  };
  expect(await recover(leaves, () => current)).toBe(false);
  const retiresAgain = async () => {
    void app.retireOfflineCacheOwner('lan');
    return 'lan';
  };
  expect(await recover(retiresAgain)).toBe(false);
  expect(await app.isOfflineCacheOwnerRetired('lan')).toBe(true);

  const both = await Promise.all([recover(async () => 'lan'), recover(async () => 'lan')]);
  expect(both).toEqual([true, false]);
  expect(await app.withLocalOwnerAccess('lan', async () => 'back')).toBe('back');
  expect(await app.readOfflineCache('lan', 'bills')).toBeNull();
});

test.each(['', 'a.b', 'a/b', 'x'.repeat(129)])('refuses the owner %p', async (owner) => {
  const app = await startApp();
  await expect(app.withLocalOwnerAccess(owner, async () => 1)).rejects.toThrow('Invalid cache owner');
  await expect(app.isOfflineCacheOwnerRetired(owner)).rejects.toThrow('Invalid cache owner');
});
