import { stopApp, wipePhone } from './testPhone';

interface CrashTest<App> {
  /** Starts the simulated app and returns its modules. */
  start(): Promise<App>;
  /** Prepares the test. The app doesn't crash here. */
  prepare?(app: App): Promise<unknown>;
  /** The action that is tested. The app crashes here. */
  run(app: App): Promise<unknown>;
  /** Checks the stored data after a restart. `isFinished` is false if the app crashed. */
  check(app: App, run: { isFinished: boolean }): Promise<unknown>;
}

/** Repeats a test until the app has crashed once at each write to storage. Returns the number of crashes. */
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

    const stopCrashing = await crashAfterWrites(writesBeforeCrash);
    let isFinished = true;
    await run(app).catch((error) => {
      if (!String(error).includes(crashMessage)) throw error;
      isFinished = false;
    });
    stopCrashing();

    stopApp();
    jest.resetModules();
    app = await start();
    await check(app, { isFinished });
    if (isFinished) return writesBeforeCrash;
  }
}

const crashMessage = 'Simulated crash';

/** Makes the app crash after the given number of writes to storage. Returns a function that ends the simulation. */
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
