import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { workFolder } from './places.mjs';

const COMPILER = 'kotlin-compiler@2.2.21';
const DOWNLOAD_MS = 180_000;

const run = (cwd, program, ...args) =>
  execFileSync(program, args, { cwd, encoding: 'utf8', stdio: 'pipe', timeout: DOWNLOAD_MS });
const fileEnding = (folder, ending) => readdirSync(folder).find((name) => name.endsWith(ending));

/** Filled under another name, so that a download which was cut off never passes for a whole one. */
function provide(name, fill) {
  const folder = `${workFolder}/${name}`;
  if (existsSync(folder)) return folder;
  const partial = `${folder}.partial`;
  rmSync(partial, { recursive: true, force: true });
  mkdirSync(partial, { recursive: true });
  fill(partial);
  renameSync(partial, folder);
  return folder;
}

function fetchCompiler(folder) {
  run(folder, 'npm', 'pack', '--silent', '--pack-destination', folder, COMPILER);
  run(folder, 'tar', 'xzf', fileEnding(folder, '.tgz'));
  rmSync(`${folder}/${fileEnding(folder, '.tgz')}`);
}

/** Debian 11 is the last to have them. They come from the system's own mirror, and nothing is installed. */
function fetchAndroidClasses(folder) {
  const sources = run(folder, 'apt-get', 'indextargets', '--no-release-info', '--format', '$(REPO_URI)');
  const mirror = sources.split('\n').find((address) => address.endsWith('/debian/'));
  if (!mirror) throw new Error('This system has no Debian mirror.');
  writeFileSync(`${folder}/old.list`, `deb ${mirror} bullseye main\n`);
  mkdirSync(`${folder}/lists/partial`, { recursive: true });
  const apart = [
    `Dir::Etc::sourcelist=${folder}/old.list`,
    'Dir::Etc::sourceparts=-',
    `Dir::State::lists=${folder}/lists`,
    `Dir::Cache=${folder}/lists`,
  ].flatMap((option) => ['-o', option]);
  run(folder, 'apt-get', ...apart, 'update');
  run(folder, 'apt-get', ...apart, 'download', 'libandroid-23-java');
  run(folder, 'dpkg', '-x', fileEnding(folder, '.deb'), '.');
  rmSync(`${folder}/lists`, { recursive: true });
}

/** Throws where Java, the compiler or the classes can't be had. */
export function provideKotlinTools() {
  run('.', 'java', '-version');
  return {
    kotlin: `${provide(COMPILER, fetchCompiler)}/package`,
    androidJar: `${provide('android-23', fetchAndroidClasses)}/usr/share/java/com.android.android-23.jar`,
  };
}
