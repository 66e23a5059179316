import { stopApp, wipePhone } from './testPhone';

interface Story<App> {
  /** Imports what the story plays with. Called anew for every start of the app. */
  start(): Promise<App>;
  /** What has happened before, without a stop. */
  before?(app: App): Promise<unknown>;
  /** What is cut short. */
  work(app: App): Promise<unknown>;
  /** What must hold after the next start, however far the work came. */
  after(app: App, work: { finished: boolean }): Promise<unknown>;
}

/**
 * Plays a story once for each thing that it writes down: the app stops right before it, and is started again. The last
 * time it comes to its end. Gives the number of stops.
 */
export async function stopAtEveryStep<App>({ start, before, work, after }: Story<App>): Promise<number> {
  for (let steps = 0; ; steps += 1) {
    wipePhone();
    jest.resetModules();
    let app = await start();
    await before?.(app);

    const end = await stopAfter(steps);
    let finished = true;
    await work(app).catch((error) => {
      if (!String(error).includes(powerIsGone)) throw error;
      finished = false;
    });
    end();

    stopApp();
    jest.resetModules();
    app = await start();
    await after(app, { finished });
    if (finished) return steps;
  }
}

const powerIsGone = 'The power is gone.';

/** From then on nothing is read or written any more, and so nothing is tidied up either. */
export async function stopAfter(steps: number): Promise<() => void> {
  const { failDatabase } = await import('./platform/database');
  const { failFiles } = await import('./platform/files');
  const { failSecrets } = await import('./platform/secrets');
  let written = 0;
  const failure = (writes: boolean) => {
    if (writes && written <= steps) written += 1;
    return written > steps ? new Error(powerIsGone) : null;
  };
  failDatabase((sql) => failure(!/^\s*(?:SELECT|OPEN|PRAGMA)/i.test(sql)));
  failFiles((call) => failure(!['read', 'info', 'list'].includes(call)));
  failSecrets((call) => failure(call !== 'get'));
  return () => {
    failDatabase(null);
    failFiles(null);
    failSecrets(null);
  };
}
