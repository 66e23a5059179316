import { stopApp, wipePhone } from './testPhone';

interface CrashTest<App> {
  /** Imports the modules under test. Called after each simulated start of the app. */
  start(): Promise<App>;
  /** Runs without crashes before `run`. */
  prepare?(app: App): Promise<unknown>;
  /** The code that is interrupted by the crash. */
  run(app: App): Promise<unknown>;
  /** Checks the stored data after the restart. `isFinished` tells whether `run` completed before the crash. */
  check(app: App, run: { isFinished: boolean }): Promise<unknown>;
}

/**
 * Runs a test repeatedly: the first time, the app crashes before its first write to storage, the next time before its
 * second one, and so on, until `run` completes. Returns the number of crashes.
 */
export async function crashAtEveryWrite<App>({
  start,
  prepare,
  run,
  check,
}: CrashTest<App>): Promise<number> {
  for (let writesBeforeCrash = 0; ; writesBeforeCrash += 1) {
    wipePhone();
    jest.resetModules();
    let app = await start();
    await prepare?.(app);

    const allowAccess = await crashAfterWrites(writesBeforeCrash);
    let isFinished = true;
    await run(app).catch((error) => {
      if (!String(error).includes(crashMessage)) throw error;
      isFinished = false;
    });
    allowAccess();

    stopApp();
    jest.resetModules();
    app = await start();
    await check(app, { isFinished });
    if (isFinished) return writesBeforeCrash;
  }
}

const crashMessage = 'Simulated crash';

/**
 * After this number of writes, all access to databases, files and secrets fails, so that no cleanup code can run
 * either. Returns a function that allows access again.
 */
export async function crashAfterWrites(writesBeforeCrash: number): Promise<() => void> {
  const { failDatabase } = await import('./platform/database');
  const { failFiles } = await import('./platform/files');
  const { failSecrets } = await import('./platform/secrets');
  let writeCount = 0;
  const getError = (isWrite: boolean) => {
    if (isWrite && writeCount <= writesBeforeCrash) writeCount += 1;
    return writeCount > writesBeforeCrash ? new Error(crashMessage) : null;
  };
  failDatabase((sql) => getError(!/^\s*(?:SELECT|OPEN|PRAGMA)/i.test(sql)));
  failFiles((call) => getError(!['read', 'info', 'list'].includes(call)));
  failSecrets((call) => getError(call !== 'get'));
  return () => {
    failDatabase(null);
    failFiles(null);
    failSecrets(null);
  };
}
