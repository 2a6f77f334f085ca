import { readFileSync } from 'node:fs';
import { build } from 'esbuild';
import { root } from '../run.mjs';

const VIEWS = /\/(apps\/mobile|packages\/(ui|branding))\//;
const SERVER_SIDE = /^(node:|better-sqlite3$)/;

/** An area's index loads its screens. Declared free of side effects, those that nothing here uses are left out. */
const withoutUnusedViews = {
  name: 'without-unused-views',
  setup({ onResolve, resolve }) {
    onResolve({ filter: /./ }, async ({ path, importer, resolveDir, kind, pluginData }) => {
      if (pluginData || !importer || SERVER_SIDE.test(path)) return undefined;
      if (/^(react-native|@react-navigation|expo)|\.(png|jpg|svg|webp)$/.test(path)) {
        return { path, external: true, sideEffects: false };
      }
      if (!VIEWS.test(importer) && !importer.includes('/tools/soak/') && !path.startsWith('@brivel/')) return undefined;
      const found = await resolve(path, { importer, resolveDir, kind, pluginData: true });
      return VIEWS.test(found.path) ? { path: found.path, sideEffects: false } : undefined;
    });
  },
};

/** In the bundle only: the checkout is not touched. */
const without = ({ file, text, replacement }) => ({
  name: 'without-safeguard',
  setup({ onLoad }) {
    const source = readFileSync(root + file, 'utf8');
    if (!source.includes(text)) throw new Error(`${file} no longer holds: ${text}`);
    onLoad({ filter: /\.ts$/ }, ({ path }) =>
      path === root + file ? { contents: source.replace(text, replacement), loader: 'ts' } : undefined,
    );
  },
});

/** One file, because the app is started a thousand times. */
export function bundle(entry, outfile, safeguard) {
  return build({
    entryPoints: [`${root}tools/soak/${entry}`],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'cjs',
    jsx: 'automatic',
    resolveExtensions: ['.node.ts', '.web.tsx', '.web.ts', '.tsx', '.ts', '.mjs', '.js', '.json'],
    define: { 'import.meta.url': '__filename', 'process.env.NODE_ENV': '"production"' },
    plugins: [withoutUnusedViews, ...(safeguard ? [without(safeguard)] : [])],
    logLevel: 'error',
  });
}
