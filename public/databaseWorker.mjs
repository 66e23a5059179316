// Runs SQLite in a worker, on the browser's private file system. src/platform/database.web.ts sends the calls.

const openDatabases = new Map();
let pool = null;
let filesLocked = null;
/**
 * Loading starts immediately, because it takes a while. Other tabs can use the database files until this worker locks
 * them.
 */
const sqlite = startSqlite();
// The uncaught error reaches the page, which then starts a new worker.
sqlite.catch(reportError);

const calls = {
  exists: (files, name) => files.getFileNames().includes(`/${name}`),
  async open(files, name) {
    const database = new files.OpfsSAHPoolDb(`/${name}`);
    fixFileMethods(await sqlite, database);
    // Takes effect only for a new file. SQLite reads a long value page by page, and each read is slow in a private
    // window.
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
 * - It always reports that another connection is writing. So SQLite wouldn't roll back a transaction that was
 * interrupted, and old and new data would be mixed. But this worker is the only one with access to the files.
 * - It reports a full disk as a general I/O error.
 * All files share one table of methods, which must be corrected before the first file is read.
 */
function fixFileMethods({ capi, vfs, wasm }, database) {
  if (hasFixedFileMethods) return;
  const stack = wasm.pstack.pointer;
  const filePointer = wasm.pstack.allocPtr();
  database.checkRc(capi.sqlite3_file_control(database, 'main', capi.SQLITE_FCNTL_FILE_POINTER, filePointer));
  const file = new capi.sqlite3_file(wasm.peekPtr(filePointer));
  wasm.pstack.restore(stack);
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

// SQLite rejects even an empty list of values if the statement has no parameters.
const toBindings = (values) => (values.length > 0 ? values : undefined);

addEventListener('message', async ({ data: { id, call, details } }) => {
  try {
    pool ??= openPool();
    postMessage({ id, result: await calls[call](await pool, ...details) });
  } catch (error) {
    postMessage({ id, error: { name: error.name, message: error.message } });
  }
});

/**
 * Loads the script and the WebAssembly file at the same time. By default, the script would request the other file only
 * when it runs.
 */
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
    filesLocked ??= lockFiles();
    await filesLocked;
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

/** A private window deletes the files, even open ones, if nothing has accessed their folder for about ten minutes. */
async function keepFilesAlive() {
  const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('databases');
  for await (const _ of folder.keys());
}

/** Only one tab can open the files. This worker keeps the lock until it ends. Then the next waiting tab gets it. */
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
