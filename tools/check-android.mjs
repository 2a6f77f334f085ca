// What can be known about the Android app without its SDK: the project is generated, every native library is linked,
// our own Kotlin is type-checked, and the app's script sells on Android's engine. Nothing here is compiled by Gradle or
// run on a device.
import { checkDemands } from './android/demands.mjs';
import { checkEngine } from './android/engine.mjs';
import { checkKotlin } from './android/kotlin.mjs';
import { checkLinking } from './android/linking.mjs';
import { checkProject } from './android/project.mjs';

async function report(check) {
  try {
    console.log(await check());
  } catch (error) {
    console.error(error.message);
    process.exitCode = 1;
  }
}

async function checkProjectAndDemands() {
  await report(checkProject);
  await report(checkDemands);
}

await Promise.all([checkProjectAndDemands(), ...[checkLinking, checkKotlin, checkEngine].map(report)]);
