import { build } from 'esbuild';
import { readFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { root } from '../run.mjs';

export const appRoot = join(root, 'apps/mobile');
export const entry = join(appRoot, 'src/main.web.tsx');
export const plainEndings = ['.tsx', '.ts', '.mjs', '.js', '.json'];
export const browserEndings = ['.web.tsx', '.web.ts', '.web.js', ...plainEndings];

/** React Native's libraries count on these two. */
export const globalsFor = (mode) => ({ __DEV__: JSON.stringify(mode === 'development'), global: 'globalThis' });

const ASSETS = '/assets/';
const ASSET_ENDINGS = ['.png', '.jpg', '.webp', '.svg', '.woff2', '.wasm'];
/** As index.html names them. */
const PAGE_SOURCES = ['/src/main.web.tsx', '/src/page.css'];

const showInstead = (rootView) => ({
  name: 'root-view',
  setup: (builder) =>
    builder.onResolve({ filter: /^\.\/app\/app$/ }, ({ importer }) => (importer === entry ? { path: rootView } : null)),
});

/**
 * Builds the app for a browser, in memory: that takes about a second, and leaves no cache to go stale or to be shared.
 * In the mode "development" React keeps its warnings. Gives the page, its files by address, and the sources read.
 */
export async function buildPage({ mode, rootView = null }) {
  const { outputFiles, metafile } = await build({
    absWorkingDir: root,
    entryPoints: PAGE_SOURCES.map((source) => join(appRoot, source)),
    tsconfig: 'tsconfig.web.json',
    jsx: 'automatic',
    bundle: true,
    splitting: true,
    format: 'esm',
    target: 'es2022',
    minify: mode === 'production',
    define: { ...globalsFor(mode), 'process.env.NODE_ENV': JSON.stringify(mode) },
    // By its file: one library's `require` would else bring in the CommonJS copy, whole and slower at every use.
    alias: { 'react-native': 'react-native-web/dist/index.js' },
    resolveExtensions: browserEndings,
    // A root view may lie outside the repository, where no package can be found.
    nodePaths: [join(root, 'node_modules')],
    loader: Object.fromEntries(ASSET_ENDINGS.map((ending) => [ending, 'file'])),
    plugins: rootView ? [showInstead(rootView)] : [],
    entryNames: '[name]-[hash]',
    publicPath: ASSETS,
    outdir: 'dist',
    write: false,
    metafile: true,
    logLevel: 'silent',
  });

  const template = join(appRoot, 'index.html');
  let html = readFileSync(template, 'utf8');
  for (const [output, { entryPoint }] of Object.entries(metafile.outputs)) {
    const source = PAGE_SOURCES.find((candidate) => entryPoint === `apps/mobile${candidate}`);
    if (source) html = html.replace(source, ASSETS + basename(output));
  }
  return {
    html,
    files: new Map(outputFiles.map(({ path, contents }) => [ASSETS + basename(path), contents])),
    sources: [template, ...Object.keys(metafile.inputs).map((input) => resolve(root, input.replace(/\?.*/, '')))],
  };
}
