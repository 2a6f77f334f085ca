import { copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { runTool } from '../run.mjs';
import { app, expoEnv, workFolder } from './places.mjs';

/** Generated from a stand-in for the app's folder: prebuild rewrites package.json and a developer's own project. */
export async function checkProject() {
  const folder = `${workFolder}/app`;
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  copyFileSync(`${app}/package.json`, `${folder}/package.json`);
  writeFileSync(`${folder}/app.config.js`, `module.exports = require(${JSON.stringify(`${app}/app.config.js`)});\n`);

  const prebuild = ['prebuild', '--platform', 'android', '--no-install'];
  const { ok, output } = await runTool('expo', prebuild, { cwd: folder, env: expoEnv });
  if (!ok) throw new Error(`${output}\nThe Android project could not be generated.`);

  const read = (path) => readFileSync(`${folder}/android/${path}`, 'utf8');
  const starFolder = /flatDir \{ dirs "\$rootDir\/(.+)" \}/.exec(read('build.gradle'))?.[1];
  const faults = Object.entries({
    "Gradle is not told where Star's archive is.": existsSync(`${folder}/android/${starFolder}/stario10.aar`),
    'The Kotlin compiler and its standard library differ in version.': read('build.gradle').includes(
      `kotlin-gradle-plugin:${/^android\.kotlinVersion=(.+)$/m.exec(read('gradle.properties'))?.[1]}'`,
    ),
    'Gradle gets too little memory for a release.': read('gradle.properties').includes(
      'org.gradle.jvmargs=-Xmx4096m -XX:MaxMetaspaceSize=1536m\n',
    ),
    'The Tap to Pay guard is not the first thing that the app does, before it starts the card reader.':
      /super\.onCreate\(\)\s+if \(TapToPay\.isInTapToPayProcess\(\)\) \{ return \}\s+TerminalApplicationDelegate/.test(
        read('app/src/main/java/com/brivel/mobile/MainApplication.kt'),
      ),
    "The app's data could be copied to another device.":
      read('app/src/main/AndroidManifest.xml').includes('android:dataExtractionRules="@xml/data_extraction_rules"') &&
      read('app/src/main/res/xml/data_extraction_rules.xml').includes('<device-transfer>'),
  }).flatMap(([fault, holds]) => (holds ? [] : [fault]));
  if (faults.length > 0) throw new Error(`${faults.join('\n')}\nThe generated project is in ${folder}/android.`);
  return 'Android project: generated.';
}
