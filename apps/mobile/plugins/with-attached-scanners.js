// Many scanners announce arrow keys. Android counts that as a change of "navigation", and would start the activity anew
// whenever one is plugged in or wakes up: in the middle of a sale.
const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins');

module.exports = (config) =>
  withAndroidManifest(config, (mod) => {
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults).$;
    const handled = new Set([...activity['android:configChanges'].split('|'), 'navigation']);
    activity['android:configChanges'] = [...handled].join('|');
    return mod;
  });
