// What the card reader's and the Star printers' libraries need of the Android project, beyond their own plugins.
const { dirname, join, relative } = require('node:path');
const { withMainApplication, withProjectBuildGradle } = require('expo/config-plugins');

const TAP_TO_PAY_GUARD = '\n    if (TapToPay.isInTapToPayProcess()) { return }';

function replaceOnce(text, old, replacement) {
  if (text.includes(replacement)) return text;
  if (!text.includes(old)) throw new Error(`The generated Android project no longer contains: ${old}`);
  return text.replace(old, () => replacement);
}

/** The build property alone changes the standard library, and leaves the compiler at React Native's version. */
const withKotlinCompiler = (gradle, version) =>
  replaceOnce(gradle, "kotlin:kotlin-gradle-plugin'", `kotlin:kotlin-gradle-plugin:${version}'`);

/** The library looks for its own archive beside the app, where a workspace has no node_modules. */
function withStarArchive(gradle, androidRoot) {
  const library = dirname(require.resolve('react-native-star-io10/package.json'));
  const folder = relative(androidRoot, join(library, 'android/src/lib')).replaceAll('\\', '/');
  const repositories = 'allprojects {\n  repositories {\n';
  return replaceOnce(gradle, repositories, `${repositories}    flatDir { dirs "$rootDir/${folder}" }\n`);
}

/** Tap to Pay starts the app a second time in a process of its own, where nothing of ours may run. */
function withGuardFirst(application) {
  if (!application.includes(TAP_TO_PAY_GUARD)) throw new Error('The Tap to Pay guard is missing.');
  const start = 'super.onCreate()';
  return replaceOnce(application.replace(TAP_TO_PAY_GUARD, ''), start, `${start}${TAP_TO_PAY_GUARD}`);
}

module.exports = (config, { kotlinVersion }) => {
  const withGradle = withProjectBuildGradle(config, (mod) => {
    const gradle = withKotlinCompiler(mod.modResults.contents, kotlinVersion);
    mod.modResults.contents = withStarArchive(gradle, mod.modRequest.platformProjectRoot);
    return mod;
  });
  return withMainApplication(withGradle, (mod) => {
    mod.modResults.contents = withGuardFirst(mod.modResults.contents);
    return mod;
  });
};
