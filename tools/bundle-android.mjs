// Bundles the app's JavaScript for Android into apps/mobile/dist. It needs no Android SDK, and shows what
// types can't: a module that Android doesn't have, or syntax that its engine refuses.
import { readdirSync, statSync } from 'node:fs';
import { root, runTool } from './run.mjs';

const app = `${root}apps/mobile`;
const { ok, output } = await runTool('expo', ['export', '--platform', 'android', '--output-dir', 'dist'], {
  cwd: app,
  env: { ...process.env, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
});

if (ok) {
  const folder = `${app}/dist/_expo/static/js/android`;
  for (const name of readdirSync(folder)) {
    console.log(`Android bundle: ${(statSync(`${folder}/${name}`).size / 1e6).toFixed(1)} MB (${name})`);
  }
} else {
  console.error(`${output}\nThe Android bundle failed. Code for one place only belongs in a .web or .node file.`);
  process.exitCode = 1;
}
