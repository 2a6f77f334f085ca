// Copied to another device, the app's data would bring this one's identity and its unsent sales along. From Android 12 on
// `allowBackup: false` stops only backups, and not the transfer to a new tablet.
const { mkdirSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins');

const RULES = 'data_extraction_rules';
const WAYS = ['cloud-backup', 'device-transfer'];
const STORES = ['root', 'file', 'database', 'sharedpref'];
const DOMAINS = [...STORES, ...STORES.map((store) => `device_${store}`), 'external'];

const nothingBy = (way) =>
  [`  <${way}>`, ...DOMAINS.map((domain) => `    <exclude domain="${domain}" path="." />`), `  </${way}>`].join('\n');

const rules = `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
${WAYS.map(nothingBy).join('\n')}
</data-extraction-rules>
`;

module.exports = (config) => {
  const withRules = withDangerousMod(config, [
    'android',
    (mod) => {
      const folder = join(mod.modRequest.platformProjectRoot, 'app/src/main/res/xml');
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, `${RULES}.xml`), rules);
      return mod;
    },
  ]);
  return withAndroidManifest(withRules, (mod) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(mod.modResults).$;
    application['android:dataExtractionRules'] = `@xml/${RULES}`;
    return mod;
  });
};
