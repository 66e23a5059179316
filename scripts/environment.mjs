// What every command needs before it can start: packages, a browser, a free port. Plain Node, since it runs first.
import { spawn, spawnSync } from 'node:child_process';
import { accessSync, constants, mkdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
/** Builds, caches and reports; a second checkout or a second run may name its own. */
export const workFolder = process.env.TANDRY_WORK || join(root, '.cache');

/** Expo must not wait for servers that may be out of reach. */
export const expoEnvironment = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' };

export class Trouble extends Error {}

/** Runs a command's main function; what went wrong is one sentence and a non-zero end. */
export async function main(run) {
  try {
    process.exitCode = (await run()) ?? 0;
  } catch (error) {
    if (error instanceof Trouble) console.error(error.message);
    else if (error.code === 'EADDRINUSE')
      console.error(`Port ${error.port} was taken meanwhile: start again.`);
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

/** npm keeps a list of what it installed; it must hold all that the lock file asks for. */
function packagesAreThere() {
  const packages = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;
  try {
    const installed = packages('node_modules/.package-lock.json');
    return Object.entries(packages('package-lock.json')).every(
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
    throw new Trouble(`TanDry needs Node 20.19 or newer; this is ${process.version}.`);
  }
  if (packagesAreThere()) return;

  console.log('Installing packages …');
  const npm = (...args) => run('npm', [...args, '--loglevel=error'], { quiet: true });
  const isOutOfReach = ({ output }) => /ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ETIMEDOUT|network/i.test(output);
  // Without a network, npm would ask for each package several times. What it has kept from before may do.
  const offline = isOutOfReach(await npm('ping', '--fetch-retries=0', '--fetch-timeout=15000'));
  const installed = await npm('ci', '--no-audit', '--no-fund', ...(offline ? ['--offline'] : []));
  if (installed.code !== 0) {
    throw new Trouble(
      offline || isOutOfReach(installed)
        ? 'The npm registry cannot be reached: connect to the network once, so that packages can be installed.'
        : `Packages could not be installed:\n${installed.output.trim()}`,
    );
  }
}

const onPath = (name) =>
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

const whole = ['chromium', 'chromium-browser', 'google-chrome'];
/** Without windows it plays the same journeys with a quarter of the work, but shows no notifications. */
const light = ['chromium-headless-shell', ...whole];

/**
 * The browsers for the journeys, as settings for Playwright's configuration. Debian's packages are installed where this
 * user may do that.
 */
export function prepareBrowser() {
  const find = () => ({
    CHROMIUM: process.env.CHROMIUM || light.map(onPath).find(Boolean),
    WHOLE_CHROMIUM: process.env.WHOLE_CHROMIUM || whole.map(onPath).find(Boolean) || process.env.CHROMIUM,
  });
  const isThere = ({ CHROMIUM, WHOLE_CHROMIUM }) => CHROMIUM && WHOLE_CHROMIUM;
  const found = find();
  if (isThere(found)) return found;
  if (process.getuid?.() === 0 && onPath('apt-get')) {
    console.log('Installing Chromium …');
    const options = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
    spawnSync('apt-get', ['update'], options);
    const packages = ['chromium', 'chromium-headless-shell', 'fonts-noto-core'];
    spawnSync('apt-get', ['install', '-y', ...packages], options);
  }
  const installed = find();
  if (isThere(installed)) return installed;
  throw new Trouble(
    'The journeys need Chromium: install it (Debian: apt-get install chromium), or name it in the setting CHROMIUM.',
  );
}

/**
 * The port of a command that people open in their browser: the one in the setting PORT, else its usual one. A browser
 * keeps data by address, so at another port all that was recorded would seem gone.
 */
export async function appPort(usual) {
  const { PORT } = process.env;
  if (PORT) {
    const isPort = /^\d{1,5}$/.test(PORT) && Number(PORT) < 65536;
    if (!isPort) throw new Trouble(`PORT=${PORT} is no port: choose a number up to 65535, as in PORT=8095.`);
    return freePort(Number(PORT));
  }
  try {
    return await freePort(usual);
  } catch {
    const port = await freePort();
    console.log(
      `Port ${usual} is in use: this time the app is at port ${port}, without what was recorded at the usual one.`,
    );
    return port;
  }
}

/** The port that was asked for, or any free one. */
export function freePort(wanted = 0) {
  return new Promise((resolve, reject) => {
    const probe = createServer();
    probe.once('error', () =>
      reject(new Trouble(`Port ${wanted} is in use: choose another, as in PORT=8095.`)),
    );
    probe.listen(wanted, 'localhost', () => {
      const { port } = probe.address();
      probe.close(() => resolve(port));
    });
  });
}

export function makeFolder(...parts) {
  const folder = join(workFolder, ...parts);
  mkdirSync(folder, { recursive: true });
  return folder;
}
