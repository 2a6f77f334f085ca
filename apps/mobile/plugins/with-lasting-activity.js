// Android starts the activity anew for any change that it doesn't handle itself: in the middle of a sale, or while a card
// is being typed into its form.
const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins');

const CHANGES = [
  // Many scanners announce arrow keys whenever they are plugged in or wake up.
  'navigation',
  // Somebody sets a larger text, another display size or another language.
  'fontScale',
  'density',
  'locale',
  'layoutDirection',
];

module.exports = (config) =>
  withAndroidManifest(config, (mod) => {
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults).$;
    const handled = new Set([...activity['android:configChanges'].split('|'), ...CHANGES]);
    activity['android:configChanges'] = [...handled].join('|');
    return mod;
  });
