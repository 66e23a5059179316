// Runs SQLite in a worker, on the browser's private file system. src/platform/database.web.ts sends the calls.

const openDatabases = new Map();
let pool = null;
let fileLockPromise = null;
/** SQLite starts to load immediately, because that takes a while. */
const sqlite = startSqlite();
// Reports the error to the page, which then starts a new worker.
sqlite.catch(reportError);

const calls = {
  exists: (files, name) => files.getFileNames().includes(`/${name}`),
  async open(files, name) {
    const database = new files.OpfsSAHPoolDb(`/${name}`);
    fixFileMethods(await sqlite, database);
    // Large pages make long values faster to read. This takes effect only for a new database file.
    database.exec('PRAGMA page_size = 65536');
    openDatabases.set(name, database);
  },
  execute: (_, name, script) => void openDatabases.get(name).exec(script),
  run(_, name, sql, values) {
    openDatabases.get(name).exec({ sql, bind: toBindings(values) });
    return { changes: openDatabases.get(name).changes() };
  },
  all: (_, name, sql, values) => openDatabases.get(name).selectObjects(sql, toBindings(values)),
  close(_, name) {
    openDatabases.get(name).close();
    openDatabases.delete(name);
  },
};

let hasFixedFileMethods = false;

/**
 * Corrects two file methods of the SQLite storage pool:
 * - `xCheckReservedLock` always reports another writer. SQLite then doesn't roll back interrupted transactions.
 * - `xWrite` reports a full disk as a general I/O error.
 */
function fixFileMethods({ capi, vfs, wasm }, database) {
  if (hasFixedFileMethods) return;
  const savedStackPointer = wasm.pstack.pointer;
  const filePointer = wasm.pstack.allocPtr();
  database.checkRc(capi.sqlite3_file_control(database, 'main', capi.SQLITE_FCNTL_FILE_POINTER, filePointer));
  const file = new capi.sqlite3_file(wasm.peekPtr(filePointer));
  wasm.pstack.restore(savedStackPointer);
  const fileMethods = new capi.sqlite3_io_methods(file.$pMethods);
  const reportNoOtherWriter = (_file, resultPointer) => {
    wasm.poke32(resultPointer, 0);
    return 0;
  };
  const write = wasm.functionEntry(fileMethods.$xWrite);
  const writeOrReportFull = (...args) => write(...args) && capi.SQLITE_FULL;
  const methods = { xCheckReservedLock: reportNoOtherWriter, xWrite: writeOrReportFull };
  vfs.installVfs({ io: { struct: fileMethods, methods } });
  hasFixedFileMethods = true;
}

// SQLite throws an error for an empty list of values if the statement has no parameters.
const toBindings = (values) => (values.length > 0 ? values : undefined);

addEventListener('message', async ({ data: { id, call, details } }) => {
  try {
    pool ??= openPool();
    postMessage({ id, result: await calls[call](await pool, ...details) });
  } catch (error) {
    postMessage({ id, error: { name: error.name, message: error.message } });
  }
});

/** Loads SQLite's script and its WebAssembly file at the same time, which is faster than one after the other. */
async function startSqlite() {
  const wasmModule = WebAssembly.compileStreaming(fetch('./sqlite/sqlite3.wasm'));
  const [{ default: initSqlite }, compiledModule] = await Promise.all([import('./sqlite/index.mjs'), wasmModule]);
  return initSqlite({
    instantiateWasm(imports, onInstance) {
      WebAssembly.instantiate(compiledModule, imports).then((instance) => onInstance(instance, compiledModule));
    },
  });
}

async function openPool() {
  try {
    fileLockPromise ??= lockFiles();
    await fileLockPromise;
    // Each database needs one file of the pool, and a second one during a transaction.
    const files = await (await sqlite).installOpfsSAHPoolVfs({
      directory: 'databases',
      initialCapacity: 12,
      forceReinitIfPreviouslyFailed: true,
    });
    setInterval(keepFilesAlive, 2 * 60_000);
    return files;
  } catch (error) {
    pool = null;
    throw error;
  }
}

/** Reads the folder, because a private window deletes its files about ten minutes after the last access. */
async function keepFilesAlive() {
  const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('databases');
  for await (const _ of folder.keys());
}

/** Waits until no other tab uses the databases. The lock is kept until this worker ends. */
function lockFiles() {
  return new Promise((resolve) => {
    const onLock = (lock) => {
      if (!lock) {
        postMessage({ busy: true });
        return void navigator.locks.request('databases', onLock);
      }
      postMessage({ busy: false });
      resolve();
      return new Promise(() => {});
    };
    navigator.locks.request('databases', { ifAvailable: true }, onLock);
  });
}
