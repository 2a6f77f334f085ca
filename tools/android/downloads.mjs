import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { workFolder } from './places.mjs';

const DOWNLOAD_MS = 180_000;

export const run = (cwd, program, ...args) =>
  execFileSync(program, args, { cwd, encoding: 'utf8', stdio: 'pipe', timeout: DOWNLOAD_MS });
export const fileEnding = (folder, ending) => readdirSync(folder).find((name) => name.endsWith(ending));

/** Filled under another name, so that a download which was cut off never passes for a whole one. */
export function provide(name, fill) {
  const folder = `${workFolder}/${name}`;
  if (existsSync(folder)) return folder;
  const partial = `${folder}.partial`;
  rmSync(partial, { recursive: true, force: true });
  mkdirSync(partial, { recursive: true });
  fill(partial);
  renameSync(partial, folder);
  return folder;
}

/** What an npm package holds, or one file of it. No dependency, since it is large and only this check needs it. */
export function providePackage(name, file = 'package') {
  const folder = provide(name, (partial) => {
    run(partial, 'npm', 'pack', '--silent', '--pack-destination', partial, name);
    run(partial, 'tar', 'xzf', fileEnding(partial, '.tgz'), file);
    rmSync(`${partial}/${fileEnding(partial, '.tgz')}`);
  });
  return `${folder}/${file}`;
}
