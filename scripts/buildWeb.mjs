import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expoEnvironment, makeFolder, root, run, Trouble, tool } from './environment.mjs';

const sources = [
  'src',
  'assets',
  'public',
  'app.json',
  'babel.config.js',
  'metro.config.js',
  'package-lock.json',
];

function newest(path) {
  if (!existsSync(path)) return 0;
  const info = statSync(path);
  if (!info.isDirectory()) return info.mtimeMs;
  return Math.max(info.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))));
}

const fingerprint = (settings) =>
  createHash('sha256').update(JSON.stringify(settings)).digest('hex').slice(0, 8);

/**
 * Builds the app for the browser and returns the folder that holds it.
 * `settings` are the build's own (EXPO_PUBLIC_…); an unchanged build is used again.
 */
export async function buildWeb(name = 'app', settings = {}) {
  await run(process.execPath, [join(root, 'scripts/copy-web-assets.mjs')]);
  const folder = join(makeFolder('web'), name);
  const stamp = join(folder, '.built-from');
  const state = JSON.stringify([settings, Math.max(...sources.map((path) => newest(join(root, path))))]);
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === state) return folder;

  console.log(`Building the app${name === 'app' ? '' : ` (${name})`} …`);
  const fresh = `${folder}.${process.pid}`;
  const { code, output } = await run(tool('expo'), ['export', '--platform', 'web', '--output-dir', fresh], {
    // Metro's cache would bring back the settings of another build.
    env: { ...expoEnvironment, TMPDIR: makeFolder('metro', fingerprint(settings)), ...settings },
    quiet: true,
  });
  if (code !== 0) {
    rmSync(fresh, { recursive: true, force: true });
    throw new Trouble(`The app could not be built:\n${output.trim()}`);
  }
  writeFileSync(join(fresh, '.built-from'), state);
  rmSync(folder, { recursive: true, force: true });
  renameSync(fresh, folder);
  return folder;
}
