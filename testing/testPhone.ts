import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

interface TestPhone {
  folder: string;
  secrets: Map<string, string>;
  stopListeners: Set<() => void>;
}

// Uses globalThis, because the phone must keep its data after jest.resetModules().
const globals = globalThis as { testPhone?: TestPhone };
globals.testPhone ??= createFirstPhone();

/** The storage of the simulated phone. It is empty at the start of each test file. */
export const testPhone: TestPhone = globals.testPhone;

/** Runs a function on another simulated phone. The function has to import its modules itself. */
export async function runOnOtherPhone<Result>(work: () => Promise<Result>): Promise<Result> {
  const originalPhone = globals.testPhone;
  globals.testPhone = createPhone('-other');
  jest.resetModules();
  return work().finally(() => {
    globals.testPhone = originalPhone;
    jest.resetModules();
  });
}

/** Simulates a crash of the app. To start the app again, call jest.resetModules(). */
export function stopApp(): void {
  for (const stopListener of testPhone.stopListeners) stopListener();
}

/** Stops the app and deletes all stored data. */
export function wipePhone(): void {
  stopApp();
  testPhone.secrets.clear();
  rmSync(testPhone.folder, { recursive: true, force: true });
  mkdirSync(testPhone.folder);
}

function createFirstPhone(): TestPhone {
  // Deletes temporary folders of earlier test runs.
  for (const folderName of readdirSync(tmpdir())) {
    const pid = Number(/^tandry-test-(\d+)(-other)?$/.exec(folderName)?.[1]);
    if (pid && (pid === process.pid || !isRunning(pid))) {
      rmSync(join(tmpdir(), folderName), { recursive: true, force: true });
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
