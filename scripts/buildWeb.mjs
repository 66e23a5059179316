import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expoEnvironment, getToolPath, makeFolder, root, run, UserError } from './environment.mjs';

const sourcePaths = [
  'src',
  'assets',
  'public',
  'app.json',
  'babel.config.js',
  'metro.config.js',
  'package-lock.json',
];

function getLastChangeMs(path) {
  if (!existsSync(path)) return 0;
  const fileInfo = statSync(path);
  if (!fileInfo.isDirectory()) return fileInfo.mtimeMs;
  return Math.max(fileInfo.mtimeMs, ...readdirSync(path).map((name) => getLastChangeMs(join(path, name))));
}

const hashSettings = (settings) =>
  createHash('sha256').update(JSON.stringify(settings)).digest('hex').slice(0, 8);

/** Builds the app for the browser and returns the output folder. If nothing has changed, uses the existing build. */
export async function buildWeb(name = 'app', settings = {}) {
  await run(process.execPath, [join(root, 'scripts/copy-web-assets.mjs')]);
  const folder = join(makeFolder('web'), name);
  const buildInputsFile = join(folder, '.built-from');
  const buildInputs = JSON.stringify([
    settings,
    Math.max(...sourcePaths.map((path) => getLastChangeMs(join(root, path)))),
  ]);
  if (existsSync(buildInputsFile) && readFileSync(buildInputsFile, 'utf8') === buildInputs) return folder;

  console.log(`Building the app${name === 'app' ? '' : ` (${name})`} …`);
  const temporaryFolder = `${folder}.${process.pid}`;
  const { code, output } = await run(
    getToolPath('expo'),
    ['export', '--platform', 'web', '--output-dir', temporaryFolder],
    {
      // Uses a separate cache for each combination of settings, because Metro doesn't notice changed settings.
      env: { ...expoEnvironment, TMPDIR: makeFolder('metro', hashSettings(settings)), ...settings },
      quiet: true,
    },
  );
  if (code !== 0) {
    rmSync(temporaryFolder, { recursive: true, force: true });
    throw new UserError(`The app could not be built:\n${output.trim()}`);
  }
  writeFileSync(join(temporaryFolder, '.built-from'), buildInputs);
  rmSync(folder, { recursive: true, force: true });
  renameSync(temporaryFolder, folder);
  return folder;
}
