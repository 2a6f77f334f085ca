// What can be known about the Android app without its SDK: the project is generated, every native library is linked,
// and our own Kotlin is type-checked. Nothing here is compiled by Gradle or run on a device.
import { checkKotlin } from './android/kotlin.mjs';
import { checkLinking } from './android/linking.mjs';
import { checkProject } from './android/project.mjs';

for (const check of [checkProject, checkLinking, checkKotlin]) {
  try {
    console.log(await check());
  } catch (error) {
    console.error(error.message);
    process.exitCode = 1;
  }
}
