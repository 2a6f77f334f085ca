import { createServer } from 'vite';
import { root } from './run.mjs';

/** Loads the repository's TypeScript into this process (`ssrLoadModule`), which Node can't do by itself. */
export function createModuleLoader() {
  return createServer({
    root,
    configFile: false,
    logLevel: 'error',
    optimizeDeps: { noDiscovery: true },
    server: { middlewareMode: true, ws: false, watch: null },
    environments: { ssr: { resolve: { extensions: ['.node.ts', '.ts', '.tsx', '.mjs', '.js', '.json'] } } },
  });
}
