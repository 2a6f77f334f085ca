// The device host and the app's page in one process, on one port.
import { buildSettingsFrom } from '../build-settings.cjs';
import { root } from '../run.mjs';
import { createBuiltPage } from './built-page.mjs';
import { createHotPage } from './hot-page.mjs';
import { openBrowser } from './open-browser.mjs';
import { hostSettings, RESTART_EXIT_CODE } from './settings.mjs';

let host;
let isStopping = false;

async function stop(exitCode) {
  if (isStopping) return;
  isStopping = true;
  // The page's server holds nothing that outlasts the process, and closing it waits for work that nobody needs any more.
  await host?.close();
  process.exit(exitCode);
}

function onHostChange() {
  console.log('The device host changed and starts again.');
  void stop(RESTART_EXIT_CODE);
}

async function start() {
  const settings = hostSettings(process.env);
  const createPage = settings.page === 'hot' ? createHotPage : createBuiltPage;
  const page = await createPage({ ...settings, pageScript: () => host.pageScript, onHostChange });

  // Node runs no TypeScript; Vite does.
  const { startDeviceHost } = await page.load(`${root}packages/device/src/host/index.ts`);
  host = await startDeviceHost({
    port: settings.port,
    dataDir: settings.dataDir,
    cardReaderUrl: settings.cardReaderUrl,
    buildConfig: buildSettingsFrom(process.env),
    serveFiles: page.serveFiles,
    takeUpgrade: page.takeUpgrade,
  });

  console.log(`Brivel is running at ${host.url}\nIts data is in ${settings.dataDir}. Ctrl+C stops it.`);
  process.send?.({ url: host.url });
  if (settings.opensBrowser) openBrowser(host.url);
}

// "disconnect": whoever started this is gone, and must not leave the port and the data folder taken.
for (const event of ['SIGINT', 'SIGTERM', 'disconnect']) process.on(event, () => void stop(0));

await start().catch((error) => {
  console.error(`Brivel could not start. ${error.message}`);
  return stop(1);
});
