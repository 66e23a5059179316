import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

interface TestPhone {
  folder: string;
  secrets: Map<string, string>;
  stopListeners: Set<() => void>;
}

// Stored in globalThis, so that it survives jest.resetModules(). To simulate a restart of the app, call stopApp() and
// then jest.resetModules().
const globals = globalThis as { testPhone?: TestPhone };
globals.testPhone ??= createFirstPhone();

/** The storage of the simulated phone. Each test file starts with an empty one. */
export const testPhone: TestPhone = globals.testPhone;

/** Modules that are imported inside the function use the storage of another phone. */
export async function runOnOtherPhone<Result>(work: () => Promise<Result>): Promise<Result> {
  const original = globals.testPhone;
  globals.testPhone = createPhone('-other');
  jest.resetModules();
  return work().finally(() => {
    globals.testPhone = original;
    jest.resetModules();
  });
}

/** Simulates a crash: uncommitted database changes are lost, and all other stored data remains. */
export function stopApp(): void {
  for (const stop of testPhone.stopListeners) stop();
}

/** Deletes all stored data. */
export function wipePhone(): void {
  stopApp();
  testPhone.secrets.clear();
  rmSync(testPhone.folder, { recursive: true, force: true });
  mkdirSync(testPhone.folder);
}

function createFirstPhone(): TestPhone {
  // Jest runs several test files in one process, and has no hook to clean up after the last one. So the next process
  // deletes the folders.
  for (const name of readdirSync(tmpdir())) {
    const pid = Number(/^tandry-test-(\d+)(-other)?$/.exec(name)?.[1]);
    if (pid && (pid === process.pid || !isRunning(pid))) {
      rmSync(join(tmpdir(), name), { recursive: true, force: true });
    }
  }
  return createPhone();
}

function createPhone(name = ''): TestPhone {
  const folder = join(tmpdir(), `tandry-test-${process.pid}${name}`);
  mkdirSync(folder);
  return { folder, secrets: new Map(), stopListeners: new Set() };
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
