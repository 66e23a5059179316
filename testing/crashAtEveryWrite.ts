import { stopApp, wipePhone } from './testPhone';

interface CrashTest<App> {
  /** Imports the modules that are tested. Called each time the simulated app starts. */
  start(): Promise<App>;
  /** Runs before `run`. The app doesn't crash here. */
  prepare?(app: App): Promise<unknown>;
  /** The code during which the app crashes. */
  run(app: App): Promise<unknown>;
  /** Checks the stored data after a restart. `isFinished` is false if the app crashed during `run`. */
  check(app: App, run: { isFinished: boolean }): Promise<unknown>;
}

/**
 * Repeats a test. The app crashes at the first write to storage, then at the second, and so on, until `run` ends
 * without a crash. Returns the number of crashes.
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

/**
 * Simulates a crash after the given number of writes: from then on, the app can't use its databases, files and secrets.
 * Returns a function that ends the simulation.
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
