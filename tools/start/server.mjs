// The device host and the development server in one process, on one port.
import { createServer as createViteServer } from 'vite';
import { buildSettingsFrom } from '../build-settings.cjs';
import { root } from '../run.mjs';
import { createHotReload } from './hot-reload.mjs';
import { openBrowser } from './open-browser.mjs';
import { hostSettings, RESTART_EXIT_CODE } from './settings.mjs';
import { developmentServer } from './vite-config.mjs';

let vite;
let host;
let isStopping = false;

async function stop(exitCode) {
  if (isStopping) return;
  isStopping = true;
  // Vite holds nothing that outlasts the process, and closing it waits for work that nobody needs any more.
  await host?.close();
  process.exit(exitCode);
}

function restartOnHostChange() {
  vite.watcher.on('change', (file) => {
    if (!vite.environments.ssr.moduleGraph.getModulesByFile(file)) return;
    console.log('The device host changed and starts again.');
    void stop(RESTART_EXIT_CODE);
  });
}

async function start() {
  const settings = hostSettings(process.env);
  const { server, takeUpgrade } = createHotReload();
  vite = await createViteServer(developmentServer({ ...settings, server, pageScript: () => host.pageScript }));

  // Node runs no TypeScript; Vite is here anyway and does.
  const { startDeviceHost } = await vite.ssrLoadModule(`${root}packages/device/src/host/index.ts`);
  host = await startDeviceHost({
    port: settings.port,
    dataDir: settings.dataDir,
    buildConfig: buildSettingsFrom(process.env),
    serveFiles: vite.middlewares,
    takeUpgrade,
  });
  restartOnHostChange();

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
