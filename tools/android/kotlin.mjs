import { execFile } from 'node:child_process';
import { rmSync, writeFileSync } from 'node:fs';
import { root } from '../run.mjs';
import { provideKotlinTools } from './kotlin-tools.mjs';
import { ownModule, workFolder } from './places.mjs';

const SOURCES = `${ownModule}/android/src/main/java`;
const EXPO = `${root}node_modules/expo-modules-core/android/src`;
const REACT = `${root}node_modules/react-native/ReactAndroid/src/main/java/com/facebook/react`;
const LIBRARY_SOURCES = [
  `${root}tools/android/stand-ins`,
  ...['main/java', 'withoutCompose'].map((path) => `${EXPO}/${path}`),
  ...['bridge', 'interfaces', 'views/modal', 'ReactHost.kt', 'ReactApplication.kt'].map((path) => `${REACT}/${path}`),
];

function run(program, ...args) {
  const options = { cwd: root, env: { ...process.env, JAVA_OPTS: '-Xmx3g' }, maxBuffer: 1e8 };
  return new Promise((resolve) => {
    execFile(program, args, options, (error, stdout, stderr) => resolve({ ok: !error, output: `${stdout}${stderr}` }));
  });
}

/**
 * Against the real sources of Expo and React Native. Those lack their own dependencies here, so the compiler always
 * fails, and only its errors in our files count. A planted one shows that it got as far as looking.
 */
async function checkTypes({ kotlin, androidJar }) {
  const planted = `${workFolder}/Planted.kt`;
  writeFileSync(planted, 'fun planted(promise: expo.modules.kotlin.Promise): Int = promise.resolve(null)\n');
  const classes = `${androidJar}:${kotlin}/lib/kotlinx-coroutines-core-jvm.jar`;
  const options = ['-no-jdk', '-nowarn', '-cp', classes, '-d', `${workFolder}/out`];
  const { output } = await run('bash', `${kotlin}/bin/kotlinc`, ...options, SOURCES, planted, ...LIBRARY_SOURCES);

  const errors = output.split('\n').filter((line) => /^\S+: error:/.test(line) && !line.includes('node_modules/'));
  if (!errors.some((line) => /Planted\.kt.*type mismatch/.test(line))) {
    throw new Error(`${output.slice(0, 3000)}\nThe Kotlin compiler missed a planted fault, so it has checked nothing.`);
  }
  const own = errors.filter((line) => !line.includes('Planted.kt'));
  if (own.length > 0) throw new Error(own.join('\n'));
}

async function checkRules({ kotlin }) {
  const out = `${workFolder}/rules`;
  rmSync(out, { recursive: true, force: true });
  const sources = [`${SOURCES}/com/brivel/hardware/rules`, `${ownModule}/checks`];
  const compiled = await run('bash', `${kotlin}/bin/kotlinc`, '-nowarn', '-d', out, ...sources);
  const { ok, output } = compiled.ok
    ? await run('java', '-cp', `${out}:${kotlin}/lib/kotlin-stdlib.jar`, 'com.brivel.hardware.rules.RulesCheckKt')
    : compiled;
  if (!ok) throw new Error(output);
}

export async function checkKotlin() {
  let tools;
  try {
    tools = provideKotlinTools();
  } catch (error) {
    return `Kotlin: NOT CHECKED, since Java, the compiler or Android's classes can't be had here.\n${error.message}`;
  }
  await checkTypes(tools);
  await checkRules(tools);
  return 'Kotlin: types checked, and its rules hold.';
}
