// Runs SQLite beside the page, on the browser's private files. Asked by src/platform/database.web.ts.
import startSqlite from './sqlite/index.mjs';

const open = new Map();
let pool = null;
let held = null;

const calls = {
  exists: (files, name) => files.getFileNames().includes(`/${name}`),
  open: (files, name) => void open.set(name, new files.OpfsSAHPoolDb(`/${name}`)),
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

async function openPool() {
  try {
    held ??= holdFiles();
    await held;
    const sqlite = await startSqlite();
    // Each database takes a file of the pool, and another one during a transaction.
    return await sqlite.installOpfsSAHPoolVfs({
      directory: 'databases',
      initialCapacity: 24,
      forceReinitIfPreviouslyFailed: true,
    });
  } catch (error) {
    pool = null;
    throw error;
  }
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
