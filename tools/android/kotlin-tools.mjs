import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { fileEnding, provide, providePackage, run } from './downloads.mjs';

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
    kotlin: providePackage('kotlin-compiler@2.2.21'),
    androidJar: `${provide('android-23', fetchAndroidClasses)}/usr/share/java/com.android.android-23.jar`,
  };
}
