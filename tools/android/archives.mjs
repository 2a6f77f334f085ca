import { readdirSync, readFileSync } from 'node:fs';
import { inflateRawSync } from 'node:zlib';
import { root } from '../run.mjs';

const DEMANDS = 'META-INF/com/android/build/gradle/aar-metadata.properties';
const libraries = `${root}node_modules`;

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

/** Gradle stops at a library that demands a later SDK than the app is compiled with, which is React Native's. */
export function checkArchives() {
  const versions = readFileSync(`${libraries}/react-native/gradle/libs.versions.toml`, 'utf8');
  const compileSdk = Number(/^compileSdk = "(\d+)"/m.exec(versions)?.[1]);
  const archives = readdirSync(libraries, { recursive: true, encoding: 'utf8' }).filter((path) =>
    path.endsWith('.aar'),
  );
  const faults = archives.flatMap((path) => {
    const demanded = Number(/^minCompileSdk=(\d+)/m.exec(readFromZip(`${libraries}/${path}`, DEMANDS))?.[1]);
    return demanded <= compileSdk ? [] : [`${path} demands compileSdk ${demanded}, and the app has ${compileSdk}.`];
  });
  if (faults.length > 0) throw new Error(faults.join('\n'));
  return `Archives: ${archives.length} can be compiled with SDK ${compileSdk}.`;
}
