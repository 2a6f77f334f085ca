import { createServer } from 'vite';
import { createHotReload, dropUnsoundSockets } from './hot-reload.mjs';
import { developmentServer } from './vite-config.mjs';

/** Serves the sources one by one, and swaps a changed view into the running page. */
export async function createHotPage({ onHostChange, ...settings }) {
  const { server, takeUpgrade } = createHotReload();
  const vite = await createServer(developmentServer({ ...settings, server }));
  dropUnsoundSockets(vite);
  vite.watcher.on('change', (file) => {
    if (vite.environments.ssr.moduleGraph.getModulesByFile(file)) onHostChange();
  });
  return { serveFiles: vite.middlewares, takeUpgrade, load: (path) => vite.ssrLoadModule(path) };
}
