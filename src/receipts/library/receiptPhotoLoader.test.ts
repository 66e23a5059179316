import { waitUntil } from '@/testing/waitUntil';
import { createReceiptPhotoLoader, RECEIPT_SIGNED_URL_REUSE_MS } from './receiptPhotoLoader';

const path = 'lan/receipts/pho.jpg';

/** Simulates a device and a server. The test can change how they behave. */
function createTestLoader() {
  const files = new Set<string>();
  const calls: string[] = [];
  const device = { time: 0, status: 200, retired: false, sign: async () => {}, download: async () => {} };
  const record = (call: string) => {
    calls.push(call);
  };
  const recordUnlessRetired = (call: string) => {
    if (device.retired) throw new Error('Owner cache is retired');
    record(call);
  };
  const loader = createReceiptPhotoLoader({
    photoFile: (name) => (name.endsWith('.jpg') ? `cache/${name}` : null),
    fileExists: async (file) => files.has(file),
    async createSignedUrl() {
      record('sign');
      await device.sign();
      return `link ${calls.filter((call) => call === 'sign').length}`;
    },
    async downloadToTemp(_url, temp) {
      record('download');
      files.add(temp);
      await device.download();
      return { status: device.status };
    },
    async moveIntoCache(_owner, temp, file) {
      recordUnlessRetired('keep');
      files.delete(temp);
      files.add(file);
    },
    async deleteCachedFile(_owner, file) {
      recordUnlessRetired('delete');
      files.delete(file);
    },
    deleteTempFile: async (temp) => void files.delete(temp),
    tempPath: (file) => `${file}.part`,
    now: () => device.time,
    signedUrlTimeoutMs: 20,
    downloadTimeoutMs: 20,
  });
  return { device, files, calls, load: loader.load };
}

const forever = () => new Promise<void>(() => {});

test('downloads a photo only once', async () => {
  const { load, calls } = createTestLoader();
  expect(await Promise.all([load('lan', path), load('lan', path)])).toEqual([
    `cache/${path}`,
    `cache/${path}`,
  ]);
  expect(await load('lan', path)).toBe(`cache/${path}`);
  expect(calls).toEqual(['sign', 'download', 'keep']);
  expect(await load('minh', path)).toBeNull();
});

test('stops a download when nobody needs the photo anymore', async () => {
  const { load, device, files, calls } = createTestLoader();
  let arrive = () => {};
  device.download = () => new Promise((resolve) => (arrive = resolve));
  const [lan, minh, hoa] = [new AbortController(), new AbortController(), new AbortController()];
  const both = [load('lan', path, lan.signal), load('lan', path, minh.signal)];
  await waitUntil(() => calls.includes('download'));
  lan.abort();
  expect(await both[0]).toBeNull();
  arrive();
  expect(await both[1]).toBe(`cache/${path}`);

  const last = load('lan', path, hoa.signal, { forceRefresh: true });
  await waitUntil(() => calls.filter((call) => call === 'download').length === 2);
  hoa.abort();
  expect(await last).toBeNull();
  arrive();
  await waitUntil(() => files.size === 0);
});

test('stops the old download of a photo when a new download starts', async () => {
  const { load, device, calls } = createTestLoader();
  let arrive = () => {};
  device.download = () => new Promise((resolve) => (arrive = resolve));
  const older = load('lan', path);
  await waitUntil(() => calls.includes('download'));
  device.download = async () => {};
  const newer = load('lan', path, undefined, { forceRefresh: true });
  arrive();
  expect(await Promise.all([older, newer, load('lan', path)])).toEqual([
    null,
    `cache/${path}`,
    `cache/${path}`,
  ]);
  expect(calls).toEqual(['sign', 'download', 'delete', 'sign', 'download', 'keep']);
});

test('returns a link to the photo if the download fails', async () => {
  const { load, device, files } = createTestLoader();
  device.download = forever;
  expect(await load('lan', path)).toBe('link 1');
  expect(files.size).toBe(0);
  device.time = RECEIPT_SIGNED_URL_REUSE_MS - 1;
  expect(await load('lan', path)).toBe('link 1');
  device.time += 1;
  expect(await load('lan', path)).toBe('link 2');

  device.download = async () => {};
  device.status = 404;
  expect(await load('lan', path)).toBe('link 2');
  expect(await load('lan', path)).toBe('link 3');
  expect(await load('lan', 'lan/receipts/pho')).toBe('link 4');
});

test("returns no photo after the user's data is erased", async () => {
  const { load, device } = createTestLoader();
  device.sign = forever;
  expect(await load('lan', path)).toBeNull();
  device.sign = async () => {};
  device.retired = true;
  expect(await load('lan', path)).toBeNull();
  expect(await load('lan', path, undefined, { forceRefresh: true })).toBeNull();
});
