// Functions that all scripts use. This file must not import packages, because it installs them.
import { spawn, spawnSync } from 'node:child_process';
import { accessSync, constants, mkdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
/** The folder for builds, caches and reports. The default is `.cache`. */
export const workFolder = process.env.TANDRY_WORK || join(root, '.cache');

/** Prevents Expo from waiting for servers that can't be reached. */
export const expoEnvironment = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' };

export class UserError extends Error {}

/** Runs the main function of a script and sets the exit code. */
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

export const getToolPath = (name) => join(root, 'node_modules', '.bin', name);

/** Checks whether the installed packages match package-lock.json. */
function arePackagesInstalled() {
  const readPackages = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;
  try {
    const installedPackages = readPackages('node_modules/.package-lock.json');
    return Object.entries(readPackages('package-lock.json')).every(
      ([path, { version, optional, devOptional }]) =>
        path === '' ||
        (installedPackages[path] ? installedPackages[path].version === version : optional || devOptional),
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
  const runNpm = (...args) => run('npm', [...args, '--loglevel=error'], { quiet: true });
  const isNetworkError = ({ output }) => /ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ETIMEDOUT|network/i.test(output);
  // Without internet access, npm must use its cache, because it would retry for a long time.
  const isOffline = isNetworkError(await runNpm('ping', '--fetch-retries=0', '--fetch-timeout=15000'));
  const installResult = await runNpm('ci', '--no-audit', '--no-fund', ...(isOffline ? ['--offline'] : []));
  if (installResult.code !== 0) {
    throw new UserError(
      isOffline || isNetworkError(installResult)
        ? 'The npm registry cannot be reached. Connect to the internet once, so that packages can be installed.'
        : `Packages could not be installed:\n${installResult.output.trim()}`,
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
/** The headless shell is preferred, because it is faster. Only the full browsers can show notifications. */
const preferredBrowsers = ['chromium-headless-shell', ...fullBrowsers];

/** Returns environment variables that tell Playwright where the browsers are. Installs missing browsers. */
export function prepareBrowser() {
  const findBrowsers = () => ({
    CHROMIUM: process.env.CHROMIUM || preferredBrowsers.map(findOnPath).find(Boolean),
    WHOLE_CHROMIUM:
      process.env.WHOLE_CHROMIUM || fullBrowsers.map(findOnPath).find(Boolean) || process.env.CHROMIUM,
  });
  const hasBothBrowsers = ({ CHROMIUM, WHOLE_CHROMIUM }) => CHROMIUM && WHOLE_CHROMIUM;
  const existingBrowsers = findBrowsers();
  if (hasBothBrowsers(existingBrowsers)) return existingBrowsers;
  if (process.getuid?.() === 0 && findOnPath('apt-get')) {
    console.log('Installing Chromium …');
    const installOptions = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
    spawnSync('apt-get', ['update'], installOptions);
    const systemPackages = ['chromium', 'chromium-headless-shell', 'fonts-noto-core'];
    spawnSync('apt-get', ['install', '-y', ...systemPackages], installOptions);
  }
  const installedBrowsers = findBrowsers();
  if (hasBothBrowsers(installedBrowsers)) return installedBrowsers;
  throw new UserError(
    'The end-to-end tests need Chromium. Install it (Debian: apt-get install chromium), or set CHROMIUM to its path.',
  );
}

/** Returns the port for the app: the environment variable PORT, the default port, or any free port. */
export async function findAppPort(defaultPort) {
  const { PORT } = process.env;
  if (PORT) {
    const isValidPort = /^\d{1,5}$/.test(PORT) && Number(PORT) < 65536;
    if (!isValidPort)
      throw new UserError(
        `PORT=${PORT} is not a valid port. Choose a number up to 65535, for example PORT=8095.`,
      );
    return findFreePort(Number(PORT));
  }
  try {
    return await findFreePort(defaultPort);
  } catch {
    const port = await findFreePort();
    console.log(
      `Port ${defaultPort} is in use, so the app runs at port ${port}. Data saved at the usual port is not shown there.`,
    );
    return port;
  }
}

/** Returns `port`, or any free port if `port` is 0. Throws if another program uses `port`. */
export function findFreePort(port = 0) {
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
