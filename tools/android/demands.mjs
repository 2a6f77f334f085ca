import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { inflateRawSync } from 'node:zlib';
import { root } from '../run.mjs';
import { nativeLibraries } from './linking.mjs';
import { workFolder } from './places.mjs';

const libraries = `${root}node_modules`;
const ARCHIVE_FILES = ['AndroidManifest.xml', 'META-INF/com/android/build/gradle/aar-metadata.properties'];
const LIBRARY_FILES = ['build.gradle', 'build.gradle.kts', 'gradle.properties', 'src/main/AndroidManifest.xml'];
/** Expo's Gradle plugin knows these Kotlin compilers. */
const KNOWN_COMPILERS =
  'expo-modules-autolinking/android/expo-gradle-plugin/expo-autolinking-plugin/src/main/kotlin/expo/modules/plugin/KSPLookup.kt';

/** A small file of a zip archive, by the table of contents at its end; the empty text where there is none. */
function readFromZip(path, wanted) {
  const zip = readFileSync(path);
  let entry = zip.readUInt32LE(zip.lastIndexOf('PK\x05\x06') + 16);
  while (zip.toString('latin1', entry, entry + 4) === 'PK\x01\x02') {
    const [nameLength, extraLength, commentLength] = [28, 30, 32].map((offset) => zip.readUInt16LE(entry + offset));
    const end = entry + 46 + nameLength;
    if (zip.toString('utf8', entry + 46, end) === wanted) {
      const file = zip.readUInt32LE(entry + 42);
      const start = file + 30 + zip.readUInt16LE(file + 26) + zip.readUInt16LE(file + 28);
      const content = zip.subarray(start, start + zip.readUInt32LE(entry + 20));
      return (zip.readUInt16LE(entry + 10) === 0 ? content : inflateRawSync(content)).toString();
    }
    entry = end + extraLength + commentLength;
  }
  return '';
}

const readIfThere = (path) => (existsSync(path) ? readFileSync(path, 'utf8') : '');

/** As Gradle files, manifests and archives write them, also where they stand for an app that names none. */
const findVersions = (text, name) =>
  Array.from(text.matchAll(new RegExp(`${name}(?:Version)?['", (=]+(\\d[\\d.]*)`, 'gi')), ([, version]) => version);

function readDemands() {
  const archives = readdirSync(libraries, { recursive: true, encoding: 'utf8' })
    .filter((path) => path.endsWith('.aar'))
    .map((path) => [path, ARCHIVE_FILES.map((file) => readFromZip(`${libraries}/${path}`, file))]);
  const sources = nativeLibraries().map((name) => [
    name,
    LIBRARY_FILES.map((file) => readIfThere(`${libraries}/${name}/android/${file}`)),
  ]);
  return [...archives, ...sources].map(([name, texts]) => [name, texts.join('\n')]);
}

/** Gradle stops at a library that demands more than the generated project has. This finds what their files tell. */
export function checkDemands() {
  const project = `${workFolder}/app/android`;
  const settings = readFileSync(`${project}/gradle.properties`, 'utf8');
  const reactNative = readFileSync(`${libraries}/react-native/gradle/libs.versions.toml`, 'utf8');
  const ofApp = (name) => findVersions(settings, name)[0] ?? findVersions(reactNative, name)[0];
  const has = { minSdk: ofApp('minSdk'), compileSdk: ofApp('compileSdk'), kotlin: ofApp('kotlin') };
  const [major, minor] = has.kotlin.split('.').map(Number);

  function isMet(name, version) {
    if (name !== 'kotlin') return Number(version) <= Number(has[name]);
    const [wantedMajor, wantedMinor] = version.split('.').map(Number);
    // A compiler also reads what the next minor version has written.
    return wantedMajor < major || (wantedMajor === major && wantedMinor <= minor + 1);
  }

  const manifest = readFileSync(`${project}/app/src/main/AndroidManifest.xml`, 'utf8');
  const overruled = /tools:overrideLibrary="([^"]+)"/.exec(manifest)?.[1].split(',') ?? [];
  const demands = readDemands();
  const faults = demands.flatMap(([library, text]) =>
    Object.keys(has)
      .filter((name) => name !== 'minSdk' || !overruled.some((one) => text.includes(`"${one}"`)))
      .flatMap((name) => findVersions(text, name).map((version) => ({ name, version })))
      .filter(({ name, version }) => !isMet(name, version))
      .map(({ name, version }) => `${library} demands ${name} ${version}, and the app has ${has[name]}.`),
  );
  if (!readFileSync(`${libraries}/${KNOWN_COMPILERS}`, 'utf8').includes(`"${has.kotlin}" to`)) {
    faults.push(`Expo does not know Kotlin ${has.kotlin}.`);
  }
  if (faults.length > 0) throw new Error(faults.join('\n'));
  const { minSdk, compileSdk, kotlin } = has;
  return `Demands: ${demands.length} libraries and archives go with minSdk ${minSdk}, compileSdk ${compileSdk} and Kotlin ${kotlin}.`;
}
