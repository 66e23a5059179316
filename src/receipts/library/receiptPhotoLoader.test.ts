import { waitUntil } from '@/testing/waitUntil';
import { createReceiptPhotoLoader, RECEIPT_SIGNED_URL_REUSE_MS } from './receiptPhotoLoader';

const path = 'lan/receipts/pho.jpg';

/** A device and a server in which the test has its hand. */
function play() {
  const files = new Set<string>();
  const happened: string[] = [];
  const world = { time: 0, status: 200, retired: false, sign: async () => {}, download: async () => {} };
  const note = (what: string) => {
    happened.push(what);
  };
  const inOwnersTurn = (what: string) => {
    if (world.retired) throw new Error('Owner cache is retired');
    note(what);
  };
  const loader = createReceiptPhotoLoader({
    photoFile: (name) => (name.endsWith('.jpg') ? `cache/${name}` : null),
    fileExists: async (file) => files.has(file),
    async createSignedUrl() {
      note('sign');
      await world.sign();
      return `link ${happened.filter((what) => what === 'sign').length}`;
    },
    async downloadToTemp(_url, temp) {
      note('download');
      files.add(temp);
      await world.download();
      return { status: world.status };
    },
    async moveIntoCache(_owner, temp, file) {
      inOwnersTurn('keep');
      files.delete(temp);
      files.add(file);
    },
    async deleteCachedFile(_owner, file) {
      inOwnersTurn('delete');
      files.delete(file);
    },
    deleteTempFile: async (temp) => void files.delete(temp),
    tempPath: (file) => `${file}.part`,
    now: () => world.time,
    signedUrlTimeoutMs: 20,
    downloadTimeoutMs: 20,
  });
  return { world, files, happened, load: loader.load };
}

const forever = () => new Promise<void>(() => {});

test('a photo is fetched once for all who want it, and is on the device from then on', async () => {
  const { load, happened } = play();
  expect(await Promise.all([load('lan', path), load('lan', path)])).toEqual([
    `cache/${path}`,
    `cache/${path}`,
  ]);
  expect(await load('lan', path)).toBe(`cache/${path}`);
  expect(happened).toEqual(['sign', 'download', 'keep']);
  expect(await load('minh', path)).toBeNull();
});

test('the fetch ends when the last one has lost interest', async () => {
  const { load, world, files, happened } = play();
  let arrive = () => {};
  world.download = () => new Promise((resolve) => (arrive = resolve));
  const [lan, minh, hoa] = [new AbortController(), new AbortController(), new AbortController()];
  const both = [load('lan', path, lan.signal), load('lan', path, minh.signal)];
  await waitUntil(() => happened.includes('download'));
  lan.abort();
  expect(await both[0]).toBeNull();
  arrive();
  expect(await both[1]).toBe(`cache/${path}`);

  const alone = load('lan', path, hoa.signal, { forceRefresh: true });
  await waitUntil(() => happened.filter((what) => what === 'download').length === 2);
  hoa.abort();
  expect(await alone).toBeNull();
  arrive();
  await waitUntil(() => files.size === 0);
});

test('who wants a photo anew gets it anew, and the older fetch has lost', async () => {
  const { load, world, happened } = play();
  let arrive = () => {};
  world.download = () => new Promise((resolve) => (arrive = resolve));
  const older = load('lan', path);
  await waitUntil(() => happened.includes('download'));
  world.download = async () => {};
  const newer = load('lan', path, undefined, { forceRefresh: true });
  arrive();
  expect(await Promise.all([older, newer, load('lan', path)])).toEqual([
    null,
    `cache/${path}`,
    `cache/${path}`,
  ]);
  expect(happened).toEqual(['sign', 'download', 'delete', 'sign', 'download', 'keep']);
});

test('a photo that does not come is shown by its link, which lasts for a while', async () => {
  const { load, world, files } = play();
  world.download = forever;
  expect(await load('lan', path)).toBe('link 1');
  expect(files.size).toBe(0);
  world.time = RECEIPT_SIGNED_URL_REUSE_MS - 1;
  expect(await load('lan', path)).toBe('link 1');
  world.time += 1;
  expect(await load('lan', path)).toBe('link 2');

  world.download = async () => {};
  world.status = 404;
  expect(await load('lan', path)).toBe('link 2');
  expect(await load('lan', path)).toBe('link 3');
  expect(await load('lan', 'lan/receipts/pho')).toBe('link 4');
});

test('without a link, or once the owner is retired, there is nothing to show', async () => {
  const { load, world } = play();
  world.sign = forever;
  expect(await load('lan', path)).toBeNull();
  world.sign = async () => {};
  world.retired = true;
  expect(await load('lan', path)).toBeNull();
  expect(await load('lan', path, undefined, { forceRefresh: true })).toBeNull();
});
