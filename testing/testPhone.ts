import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

interface Phone {
  folder: string;
  secrets: Map<string, string>;
  stops: Set<() => void>;
}

// On globalThis, so that it outlasts jest.resetModules(): that, after stopApp(), starts the app anew.
const shared = globalThis as { testPhone?: Phone };
shared.testPhone ??= makePhone();

/** What the test versions of the platform store on, a new one for each file of tests. */
export const phone: Phone = shared.testPhone;

/** The app that is imported meanwhile runs on another phone, beside the one that is started afterwards. */
export async function onOtherPhone<Result>(work: () => Promise<Result>): Promise<Result> {
  const own = shared.testPhone;
  shared.testPhone = newPhone('-other');
  jest.resetModules();
  return work().finally(() => {
    shared.testPhone = own;
    jest.resetModules();
  });
}

/** Ends the app as a crash does: what the databases have not committed is lost, what was stored stays. */
export function stopApp(): void {
  for (const stop of phone.stops) stop();
}

/** Leaves a phone on which the app has never run. */
export function wipePhone(): void {
  stopApp();
  phone.secrets.clear();
  rmSync(phone.folder, { recursive: true, force: true });
  mkdirSync(phone.folder);
}

function makePhone(): Phone {
  // A process runs one file of tests after another. Jest gives it no moment to clean up after the last one,
  // so the next process does.
  for (const name of readdirSync(tmpdir())) {
    const pid = Number(/^tandry-test-(\d+)(-other)?$/.exec(name)?.[1]);
    if (pid && (pid === process.pid || !isRunning(pid))) {
      rmSync(join(tmpdir(), name), { recursive: true, force: true });
    }
  }
  return newPhone();
}

function newPhone(name = ''): Phone {
  const folder = join(tmpdir(), `tandry-test-${process.pid}${name}`);
  mkdirSync(folder);
  return { folder, secrets: new Map(), stops: new Set() };
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
