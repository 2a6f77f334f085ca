import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { createModuleLoader } from '../module-loader.mjs';
import { runTool } from '../run.mjs';
import { providePackage } from './downloads.mjs';
import { readDeclaredModules } from './engine/declared.mjs';
import { app, expoEnv, workFolder } from './places.mjs';

/** The newest on npm that runs scripts. React Native's own is newer: inside/language.js adds what that one has more. */
const ENGINE = 'hermes-engine-cli@0.12.0';
const PROGRAMS = { linux: 'package/linux64-bin/hermes', darwin: 'package/osx-bin/hermes' };

/** The app's script as Gradle gets it, before it is turned into bytecode. */
async function bundleScript() {
  const folder = `${workFolder}/bundle`;
  rmSync(folder, { recursive: true, force: true });
  const args = ['export', '--platform', 'android', '--no-minify', '--no-bytecode', '--output-dir', folder];
  const { ok, output } = await runTool('expo', args, { cwd: app, env: expoEnv });
  if (!ok) throw new Error(`${output}\nThe bundle failed. Code for one place only belongs in a .web or .node file.`);
  const scripts = `${folder}/_expo/static/js/android`;
  return readFileSync(`${scripts}/${readdirSync(scripts)[0]}`, 'utf8');
}

/** Types and the browser tests know neither this engine nor the Android side of the device. */
export async function checkEngine() {
  const program = PROGRAMS[process.platform];
  if (!program) return `Engine: NOT RUN, since it can't be had for ${process.platform}.`;
  const engine = providePackage(ENGINE, program);
  const [script, declared] = await Promise.all([bundleScript(), readDeclaredModules()]);

  const loader = await createModuleLoader();
  try {
    const { playStories } = await loader.ssrLoadModule('/tools/android/engine/stories.ts');
    return `Engine: ${await playStories({ engine, script, declared })}`;
  } finally {
    await loader.close();
  }
}
