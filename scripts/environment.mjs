// Shared by all commands: packages, browsers, ports and folders. This file must not import packages, because it
// installs them.
import { spawn, spawnSync } from 'node:child_process';
import { accessSync, constants, mkdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
/** For builds, caches and reports. Set TANDRY_WORK to use another folder for a second run. */
export const workFolder = process.env.TANDRY_WORK || join(root, '.cache');

/** Without these settings, Expo may wait for servers that can't be reached. */
export const expoEnvironment = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' };

export class UserError extends Error {}

/** Runs a command. Expected errors are printed without a stack trace. The exit code is 1 after any error. */
export async function main(run) {
  try {
    process.exitCode = (await run()) ?? 0;
  } catch (error) {
    if (error instanceof UserError) console.error(error.message);
    else if (error.code === 'EADDRINUSE')
      console.error(`Another program has started to use port ${error.port}. Run the command again.`);
    else console.error(error);
    process.exitCode = 1;
  }
}

export function run(command, args, { env, quiet = false, cwd = root } = {}) {
  return new Promise((resolve) => {
    const child = spawn(command, args, {
      cwd,
      env: { ...process.env, ...env },
      stdio: quiet ? ['ignore', 'pipe', 'pipe'] : ['ignore', 'inherit', 'inherit'],
    });
    let output = '';
    child.stdout?.on('data', (text) => (output += text));
    child.stderr?.on('data', (text) => (output += text));
    child.on('error', (error) => resolve({ code: 1, output: String(error) }));
    child.on('close', (code) => resolve({ code: code ?? 1, output }));
  });
}

export const tool = (name) => join(root, 'node_modules', '.bin', name);

/** Compares npm's list of installed packages with package-lock.json. */
function arePackagesInstalled() {
  const readPackages = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;
  try {
    const installed = readPackages('node_modules/.package-lock.json');
    return Object.entries(readPackages('package-lock.json')).every(
      ([path, { version, optional, devOptional }]) =>
        path === '' || (installed[path] ? installed[path].version === version : optional || devOptional),
    );
  } catch {
    return false;
  }
}

export async function preparePackages() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new UserError(`TanDry needs Node 20.19 or newer; this is ${process.version}.`);
  }
  if (arePackagesInstalled()) return;

  console.log('Installing packages …');
  const npm = (...args) => run('npm', [...args, '--loglevel=error'], { quiet: true });
  const isNetworkError = ({ output }) => /ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ETIMEDOUT|network/i.test(output);
  // Without a connection, npm would retry each package several times. Its cache may contain all packages.
  const isOffline = isNetworkError(await npm('ping', '--fetch-retries=0', '--fetch-timeout=15000'));
  const installed = await npm('ci', '--no-audit', '--no-fund', ...(isOffline ? ['--offline'] : []));
  if (installed.code !== 0) {
    throw new UserError(
      isOffline || isNetworkError(installed)
        ? 'The npm registry cannot be reached. Connect to the internet once, so that packages can be installed.'
        : `Packages could not be installed:\n${installed.output.trim()}`,
    );
  }
}

const findOnPath = (name) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find((file) => {
      try {
        accessSync(file, constants.X_OK);
        return true;
      } catch {
        return false;
      }
    });

const fullBrowsers = ['chromium', 'chromium-browser', 'google-chrome'];
/** The headless shell comes first, because it needs much less CPU time. It can't show notifications. */
const preferredBrowsers = ['chromium-headless-shell', ...fullBrowsers];

/**
 * Returns the environment variables with the paths of the browsers for Playwright. If they are missing and the user may
 * run apt-get, installs Debian's packages.
 */
export function prepareBrowser() {
  const findBrowsers = () => ({
    CHROMIUM: process.env.CHROMIUM || preferredBrowsers.map(findOnPath).find(Boolean),
    WHOLE_CHROMIUM:
      process.env.WHOLE_CHROMIUM || fullBrowsers.map(findOnPath).find(Boolean) || process.env.CHROMIUM,
  });
  const hasBoth = ({ CHROMIUM, WHOLE_CHROMIUM }) => CHROMIUM && WHOLE_CHROMIUM;
  const found = findBrowsers();
  if (hasBoth(found)) return found;
  if (process.getuid?.() === 0 && findOnPath('apt-get')) {
    console.log('Installing Chromium …');
    const options = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
    spawnSync('apt-get', ['update'], options);
    const packages = ['chromium', 'chromium-headless-shell', 'fonts-noto-core'];
    spawnSync('apt-get', ['install', '-y', ...packages], options);
  }
  const installed = findBrowsers();
  if (hasBoth(installed)) return installed;
  throw new UserError(
    'The end-to-end tests need Chromium. Install it (Debian: apt-get install chromium), or set CHROMIUM to its path.',
  );
}

/**
 * Returns the value of PORT or, if it isn't set, the default port. A browser stores data separately for each port, so
 * the app should always use the same one. If the default port is in use, prints a warning and returns another one.
 */
export async function appPort(defaultPort) {
  const { PORT } = process.env;
  if (PORT) {
    const isPort = /^\d{1,5}$/.test(PORT) && Number(PORT) < 65536;
    if (!isPort)
      throw new UserError(
        `PORT=${PORT} is not a valid port. Choose a number up to 65535, for example PORT=8095.`,
      );
    return freePort(Number(PORT));
  }
  try {
    return await freePort(defaultPort);
  } catch {
    const port = await freePort();
    console.log(
      `Port ${defaultPort} is in use, so the app runs at port ${port}. Data saved at the usual port is not shown there.`,
    );
    return port;
  }
}

/** Returns the given port, or any free one for 0. Throws if the port is in use. */
export function freePort(port = 0) {
  return new Promise((resolve, reject) => {
    const server = createServer();
    server.once('error', () =>
      reject(new UserError(`Port ${port} is in use. Choose another one, for example PORT=8095.`)),
    );
    server.listen(port, 'localhost', () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });
}

export function makeFolder(...parts) {
  const folder = join(workFolder, ...parts);
  mkdirSync(folder, { recursive: true });
  return folder;
}
