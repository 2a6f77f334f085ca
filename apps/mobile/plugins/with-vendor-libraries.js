// What the card reader's and the Star printers' libraries need of the Android project, beyond their own plugins.
const { dirname, join, relative } = require('node:path');
const {
  AndroidConfig,
  withAndroidManifest,
  withMainApplication,
  withProjectBuildGradle,
} = require('expo/config-plugins');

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

/** The libraries' manifests would otherwise stop the build, or take something from the app. */
function overruleLibraries({ manifest }) {
  AndroidConfig.Manifest.ensureToolsAvailable({ manifest });
  // The Star library asks for Android 10, but the archive that it wraps for Android 8.
  manifest['uses-sdk'] = [{ $: { 'tools:overrideLibrary': 'com.stario10module' } }];
  // The card reader's library ends this permission with Android 11.
  const location = manifest['uses-permission'].find(({ $ }) => $['android:name'].endsWith('.ACCESS_FINE_LOCATION'));
  location.$['tools:remove'] = 'android:maxSdkVersion';
  // It claims the same address as the web view's, whose pages then get no camera. Only one of the two is registered.
  const provider = { 'android:name': 'com.reactnativestripesdk.StripeFileProvider', 'tools:node': 'remove' };
  manifest.application[0].provider = [{ $: provider }];
}

module.exports = (config, { kotlinVersion }) => {
  const withGradle = withProjectBuildGradle(config, (mod) => {
    const gradle = withKotlinCompiler(mod.modResults.contents, kotlinVersion);
    mod.modResults.contents = withStarArchive(gradle, mod.modRequest.platformProjectRoot);
    return mod;
  });
  const withManifest = withAndroidManifest(withGradle, (mod) => {
    overruleLibraries(mod.modResults);
    return mod;
  });
  return withMainApplication(withManifest, (mod) => {
    mod.modResults.contents = withGuardFirst(mod.modResults.contents);
    return mod;
  });
};
