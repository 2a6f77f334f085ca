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
const brandImage = (name) => `../../packages/branding/src/images/${name}`;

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
    // Restored on another device, a backup would bring this one's identity and its unsent sales along.
    allowBackup: false,
    permissions: ['CAMERA', 'ACCESS_COARSE_LOCATION', 'ACCESS_FINE_LOCATION', 'BLUETOOTH_SCAN', 'BLUETOOTH_CONNECT'],
  },
  extra: { buildSettings: buildSettingsFrom(process.env) },
};
