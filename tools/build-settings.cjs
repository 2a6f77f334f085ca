// CommonJS, because Expo's app config has to load it too.
const { spawnSync } = require('node:child_process');
const { readFileSync } = require('node:fs');
const { join } = require('node:path');

const SETTINGS_FILE = 'packages/core/src/build-settings.ts';

/** Read off the one place that documents them, which plain Node can't import. A test holds the two together. */
function settingNames() {
  const source = readFileSync(join(__dirname, '..', SETTINGS_FILE), 'utf8');
  return Array.from(source.matchAll(/^ {2}get ([A-Z0-9_]+)\(\)/gm), ([, name]) => name);
}

/** Nothing for a copy of the source that has no history. */
function buildId() {
  const git = spawnSync('git', ['rev-parse', 'HEAD'], { cwd: __dirname, encoding: 'utf8' });
  return git.status === 0 ? { NATIVE_BUILD_ID: `${git.stdout.slice(0, 12)}-${new Date().toISOString()}` } : {};
}

/**
 * The build settings in an environment: `BRIVEL_<NAME>` becomes `device.buildConfig.<NAME>`. Known names only,
 * since whatever is passed ends up readable in the app, and an environment holds passwords too.
 */
function buildSettingsFrom(env) {
  const names = settingNames();
  const settings = buildId();
  for (const [variable, value] of Object.entries(env)) {
    const name = /^BRIVEL_(?!HOST_)(.+)/.exec(variable)?.[1];
    if (name === undefined) continue;
    if (names.includes(name)) settings[name] = value;
    else console.warn(`${variable} is ignored: ${SETTINGS_FILE} has no such setting.`);
  }
  // The one setting that is also taken under its customary name. The key is public by design.
  if (!settings.STRIPE_PUBLISHABLE_KEY && env.STRIPE_PUBLISHABLE_KEY) {
    settings.STRIPE_PUBLISHABLE_KEY = env.STRIPE_PUBLISHABLE_KEY;
  }
  return settings;
}

module.exports = { buildSettingsFrom, settingNames };
