import react from '@vitejs/plugin-react';
import { existsSync, realpathSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { normalizePath } from 'vite';
import { root } from '../run.mjs';
import { appRoot, browserEndings, entry, globalsFor, plainEndings } from './page-build.mjs';

/** Swapped in place, a module with state would start empty while its old copy lives on. Only views are swapped. */
const reloadUnlessView = {
  name: 'reload-unless-view',
  hotUpdate: {
    order: 'pre',
    handler({ file, modules }) {
      if (this.environment.name !== 'client' || modules.length === 0 || /\.(tsx|css)$/.test(file)) return;
      this.environment.hot.send({ type: 'full-reload' });
      return [];
    },
  },
};

const writeIntoPage = (script) => ({
  name: 'device-host-grant',
  // Last, so that it lands first: ahead of every script that could wrap the network's entry points.
  transformIndexHtml: {
    order: 'post',
    handler: () => [{ tag: 'script', children: script(), injectTo: 'head-prepend' }],
  },
});

const showInstead = (rootView) => ({
  name: 'root-view',
  enforce: 'pre',
  resolveId(id, importer) {
    if (importer === entry && id === './app/app') return rootView;
    // The view may lie outside the repository, where no package can be found.
    if (importer === rootView && /^[@\w]/.test(id)) return this.resolve(id, entry);
  },
});

const realPathOf = (path) => (existsSync(path) ? realpathSync(path) : join(realPathOf(dirname(path)), basename(path)));
const everythingIn = (folder) => `${normalizePath(folder).replace(/[\\*?!+@|()[\]{}]/g, '\\$&')}/**`;

/** The data folder may lie among the served files. It holds the secrets' key, and reading its lock file ends the lock. */
const neverServed = (dataDir) => [
  ...[dataDir, realPathOf(dataDir)].map(everythingIn),
  // Vite's own list, which any other replaces.
  '.env',
  '.env.*',
  '*.{crt,pem}',
  '**/.git/**',
];

/** The development server, which shares the device host's port. */
export function developmentServer({ server, pageScript, dataDir, cacheDir, watchesFiles, rootView }) {
  return {
    root: appRoot,
    mode: 'development',
    configFile: false,
    envDir: false,
    define: globalsFor('development'),
    resolve: { alias: [{ find: /^react-native$/, replacement: 'react-native-web' }] },
    // For each side apart: with one list at the top the host would silently get the browser's files.
    environments: {
      client: { resolve: { extensions: browserEndings } },
      ssr: { resolve: { extensions: ['.node.ts', ...plainEndings] } },
    },
    optimizeDeps: { esbuildOptions: { resolveExtensions: browserEndings } },
    cacheDir,
    clearScreen: false,
    logLevel: 'warn',
    plugins: [react(), reloadUnlessView, writeIntoPage(pageScript), rootView && showInstead(rootView)],
    server: {
      middlewareMode: true,
      // Left alone, hot reload would open a port of its own to the whole network.
      hmr: { server },
      // Left alone, any page on this machine could read ours, and the token in it.
      cors: false,
      watch: watchesFiles ? {} : null,
      fs: { allow: rootView ? [root, dirname(rootView)] : [root], deny: neverServed(dataDir) },
      warmup: { clientFiles: [entry] },
    },
  };
}
