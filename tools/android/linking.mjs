import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { root, runTool } from '../run.mjs';
import { app, expoEnv, ownModule } from './places.mjs';

const readJson = (path) => JSON.parse(readFileSync(path, 'utf8'));

export async function askAutolinking(command) {
  const args = [command, '--platform', 'android', '--json'];
  const { ok, output } = await runTool('expo-modules-autolinking', args, { cwd: app, env: expoEnv });
  if (!ok) throw new Error(`${output}\nAutolinking failed.`);
  return JSON.parse(output.split('\n').find((line) => line.startsWith('{')));
}

/** The libraries of the app and of every room that have an Android half. */
export function nativeLibraries() {
  const rooms = readdirSync(`${root}packages`).map((room) => `${root}packages/${room}`);
  const names = [app, ...rooms].flatMap((folder) => Object.keys(readJson(`${folder}/package.json`).dependencies ?? {}));
  const gradleFiles = (name) => ['', '.kts'].map((end) => `${root}node_modules/${name}/android/build.gradle${end}`);
  return [...new Set(names)].filter((name) => gradleFiles(name).some((file) => existsSync(file)));
}

function ownModuleClasses() {
  const folder = `${ownModule}/android/src/main/java/com/brivel/hardware`;
  return readdirSync(folder)
    .filter((file) => file.endsWith('.kt'))
    .flatMap((file) => [...readFileSync(`${folder}/${file}`, 'utf8').matchAll(/^class (\w+) : Module\(\)/gm)])
    .map(([, name]) => `com.brivel.hardware.${name}`);
}

/** A library that isn't linked still bundles, and then fails on the device as it is imported. */
export async function checkLinking() {
  const [expo, reactNative] = await Promise.all(['resolve', 'react-native-config'].map(askAutolinking));
  const linkedClasses = expo.modules
    .flatMap(({ projects = [] }) => projects)
    .flatMap(({ modules = [] }) => modules)
    .map((module) => module.classifier ?? module);
  const linked = [
    ...expo.modules.map(({ packageName }) => packageName),
    ...Object.keys(reactNative.dependencies).filter((name) => reactNative.dependencies[name].platforms.android),
    ...linkedClasses,
  ];

  const libraries = nativeLibraries();
  const own = ownModuleClasses();
  const faults = [
    ...[...libraries, ...own].filter((name) => !linked.includes(name)).map((name) => `${name} is not linked.`),
    ...linkedClasses
      .filter((name) => name.startsWith('com.brivel.') && !own.includes(name))
      .map((name) => `${name} is linked, but there is no such module.`),
  ];
  if (faults.length > 0) throw new Error(faults.join('\n'));
  return `Linked: ${libraries.length} libraries and ${own.length} modules of our own.`;
}
