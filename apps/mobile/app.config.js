const { readFileSync } = require('node:fs');
const { buildSettingsFrom } = require('../../tools/build-settings.cjs');

/** The installed version is the one that the app reports to the service. Plain Node can't import that file. */
function appVersion() {
  const file = `${__dirname}/../../packages/core/src/device-state/app-version.ts`;
  const version = /BRIVEL_MOBILE_APP_VERSION = '(\d+\.\d+\.\d+)'/.exec(readFileSync(file, 'utf8'))?.[1];
  if (!version) throw new Error(`BRIVEL_MOBILE_APP_VERSION was not found in ${file}.`);
  return version;
}

const version = appVersion();
const [major, minor, patch] = version.split('.').map(Number);
const brandImage = (name) => `${__dirname}/../../packages/branding/src/images/${name}`;
/** The card reader's library needs a later one than React Native brings. */
const kotlinVersion = '2.2.21';
const buildSettings = buildSettingsFrom(process.env);

/** Android sends the web links that pair a menu board to the app, once their host vouches for it. */
function pairingLinks() {
  const { MENU_BOARD_PAIRING_HOST = '', WEB_APP_URL = '' } = buildSettings;
  const host = MENU_BOARD_PAIRING_HOST.trim() || /^https:\/\/([^/?#:]+)/i.exec(WEB_APP_URL.trim())?.[1];
  if (!host) return [];
  const data = { scheme: 'https', host: host.toLowerCase(), pathPrefix: '/pair/menuboard' };
  return [{ action: 'VIEW', autoVerify: true, category: ['BROWSABLE', 'DEFAULT'], data }];
}

module.exports = {
  name: 'Brivel',
  slug: 'brivel',
  version,
  scheme: 'brivel',
  platforms: ['android'],
  icon: brandImage('icon.png'),
  android: {
    package: 'com.brivel.mobile',
    versionCode: major * 1_000_000 + minor * 1000 + patch,
    adaptiveIcon: { foregroundImage: brandImage('icon-foreground.png'), backgroundColor: '#2563eb' },
    // See with-no-copies, which does the same for later versions of Android.
    allowBackup: false,
    permissions: ['CAMERA', 'ACCESS_COARSE_LOCATION', 'ACCESS_FINE_LOCATION', 'BLUETOOTH_SCAN', 'BLUETOOTH_CONNECT'],
    intentFilters: pairingLinks(),
  },
  plugins: [
    // First in the list, so that it runs last and finds what the others have written.
    [require.resolve('./plugins/with-vendor-libraries'), { kotlinVersion }],
    require.resolve('./plugins/with-lasting-activity'),
    require.resolve('./plugins/with-no-copies'),
    require.resolve('./plugins/with-build-memory'),
    [
      'expo-build-properties',
      {
        android: {
          // Android 8: the card reader's and the Star printers' libraries go no lower.
          minSdkVersion: 26,
          kotlinVersion,
          // Several libraries may bring these files, and Gradle takes no file twice.
          packagingOptions: { pickFirst: ['org/bouncycastle/**', 'META-INF/versions/9/OSGI-INF/MANIFEST.MF'] },
        },
      },
    ],
    ['@stripe/stripe-terminal-react-native', { appDelegate: true, tapToPayCheck: true }],
    ['@stripe/stripe-react-native', { enableGooglePay: true }],
    ['expo-camera', { recordAudioAndroid: false }],
    ['expo-image-picker', { microphonePermission: false }],
    // The colour is that of the loading cover, which follows.
    ['expo-splash-screen', { image: brandImage('icon.png'), backgroundColor: '#252a2b' }],
  ],
  extra: { buildSettings },
};
