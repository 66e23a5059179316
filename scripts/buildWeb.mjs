import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expoEnvironment, makeFolder, root, run, tool, UserError } from './environment.mjs';

const sources = [
  'src',
  'assets',
  'public',
  'app.json',
  'babel.config.js',
  'metro.config.js',
  'package-lock.json',
];

function newestChange(path) {
  if (!existsSync(path)) return 0;
  const info = statSync(path);
  if (!info.isDirectory()) return info.mtimeMs;
  return Math.max(info.mtimeMs, ...readdirSync(path).map((name) => newestChange(join(path, name))));
}

const hashSettings = (settings) =>
  createHash('sha256').update(JSON.stringify(settings)).digest('hex').slice(0, 8);

/**
 * Builds the app for the browser and returns the output folder. `settings` are the EXPO_PUBLIC_… variables of the
 * build. If neither they nor the sources have changed, the existing build is used.
 */
export async function buildWeb(name = 'app', settings = {}) {
  await run(process.execPath, [join(root, 'scripts/copy-web-assets.mjs')]);
  const folder = join(makeFolder('web'), name);
  const stateFile = join(folder, '.built-from');
  const state = JSON.stringify([
    settings,
    Math.max(...sources.map((path) => newestChange(join(root, path)))),
  ]);
  if (existsSync(stateFile) && readFileSync(stateFile, 'utf8') === state) return folder;

  console.log(`Building the app${name === 'app' ? '' : ` (${name})`} …`);
  const temporaryFolder = `${folder}.${process.pid}`;
  const { code, output } = await run(
    tool('expo'),
    ['export', '--platform', 'web', '--output-dir', temporaryFolder],
    {
      // Metro's cache can contain the settings of another build, so each combination has its own.
      env: { ...expoEnvironment, TMPDIR: makeFolder('metro', hashSettings(settings)), ...settings },
      quiet: true,
    },
  );
  if (code !== 0) {
    rmSync(temporaryFolder, { recursive: true, force: true });
    throw new UserError(`The app could not be built:\n${output.trim()}`);
  }
  writeFileSync(join(temporaryFolder, '.built-from'), state);
  rmSync(folder, { recursive: true, force: true });
  renameSync(temporaryFolder, folder);
  return folder;
}
