// Runs SQLite beside the page, on the browser's private files. Asked by src/platform/database.web.ts.

const open = new Map();
let pool = null;
let held = null;
/** Under way before anybody asks, since it takes a while. The files are left to other tabs until then. */
const sqlite = startSqlite();
// The page then starts another worker.
sqlite.catch(reportError);

const calls = {
  exists: (files, name) => files.getFileNames().includes(`/${name}`),
  async open(files, name) {
    const database = new files.OpfsSAHPoolDb(`/${name}`);
    answerTruly(await sqlite, database);
    // Counts for a new file. A long value is read page by page, and in a private window each of them takes a while.
    database.exec('PRAGMA page_size = 65536');
    open.set(name, database);
  },
  execute: (_, name, script) => void open.get(name).exec(script),
  run(_, name, sql, values) {
    open.get(name).exec({ sql, bind: bound(values) });
    return { changes: open.get(name).changes() };
  },
  all: (_, name, sql, values) => open.get(name).selectObjects(sql, bound(values)),
  close(_, name) {
    open.get(name).close();
    open.delete(name);
  },
};

let answersTruly = false;

/**
 * Asked whether somebody else is writing, the pool says yes, and SQLite leaves a write that was cut short as it is: half
 * of the old data, half of the new. Nobody else can be, since this worker holds the files alone. And a write that finds no
 * more room it calls a fault of the disk. All files share one table of answers; it must be right before the first of them
 * is read.
 */
function answerTruly({ capi, vfs, wasm }, database) {
  if (answersTruly) return;
  const stack = wasm.pstack.pointer;
  const found = wasm.pstack.allocPtr();
  database.checkRc(capi.sqlite3_file_control(database, 'main', capi.SQLITE_FCNTL_FILE_POINTER, found));
  const file = new capi.sqlite3_file(wasm.peekPtr(found));
  wasm.pstack.restore(stack);
  const answers = new capi.sqlite3_io_methods(file.$pMethods);
  const nobodyElseWrites = (_file, answer) => {
    wasm.poke32(answer, 0);
    return 0;
  };
  const write = wasm.functionEntry(answers.$xWrite);
  const writeOrFull = (...given) => write(...given) && capi.SQLITE_FULL;
  const methods = { xCheckReservedLock: nobodyElseWrites, xWrite: writeOrFull };
  vfs.installVfs({ io: { struct: answers, methods } });
  answersTruly = true;
}

// SQLite refuses even an empty list for a statement without parameters.
const bound = (values) => (values.length > 0 ? values : undefined);

addEventListener('message', async ({ data: { id, call, details } }) => {
  try {
    pool ??= openPool();
    postMessage({ id, result: await calls[call](await pool, ...details) });
  } catch (error) {
    postMessage({ id, error: { name: error.name, message: error.message } });
  }
});

/** Loads both halves at once; left to itself, the script asks for the other one when it runs. */
async function startSqlite() {
  const compiling = WebAssembly.compileStreaming(fetch('./sqlite/sqlite3.wasm'));
  const [{ default: start }, compiled] = await Promise.all([import('./sqlite/index.mjs'), compiling]);
  return start({
    instantiateWasm(imports, done) {
      WebAssembly.instantiate(compiled, imports).then((instance) => done(instance, compiled));
    },
  });
}

async function openPool() {
  try {
    held ??= holdFiles();
    await held;
    // Each database takes a file of the pool, and another one during a transaction.
    const files = await (await sqlite).installOpfsSAHPoolVfs({
      directory: 'databases',
      initialCapacity: 12,
      forceReinitIfPreviouslyFailed: true,
    });
    setInterval(showInterest, 2 * 60_000);
    return files;
  } catch (error) {
    pool = null;
    throw error;
  }
}

/** A private window throws the files away, open or not, once nobody has asked for their folder for some ten minutes. */
async function showInterest() {
  const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('databases');
  for await (const _ of folder.keys());
}

/** Only one tab can have the files open. The lock is this worker's until it ends, so the next tab follows at once. */
function holdFiles() {
  return new Promise((resolve) => {
    const hold = (lock) => {
      if (!lock) {
        postMessage({ busy: true });
        return void navigator.locks.request('databases', hold);
      }
      postMessage({ busy: false });
      resolve();
      return new Promise(() => {});
    };
    navigator.locks.request('databases', { ifAvailable: true }, hold);
  });
}
