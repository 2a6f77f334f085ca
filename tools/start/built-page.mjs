import { readFileSync, statSync } from 'node:fs';
import { extname } from 'node:path';
import { deserialize } from 'node:v8';
import { createModuleLoader } from '../module-loader.mjs';
import { buildPage } from './page-build.mjs';

const TYPES = {
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
};

const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.ctimeMs;

/** Serves a build of the app, which is made again for the next page that loads once a source has changed. */
export async function createBuiltPage({ page: mode, rootView, savedBuild, watchesFiles, pageScript }) {
  // Earlier builds' files stay: a page that is still open may ask for one.
  const files = new Map();

  async function make() {
    console.log('Building the app…');
    const startedAt = Date.now();
    const build = savedBuild ? deserialize(readFileSync(savedBuild)) : await buildPage({ mode, rootView });
    const { html, sources } = build;
    for (const [address, contents] of build.files) files.set(address, contents);
    // A source that is gone has changed too.
    return { html, isFresh: () => sources.every((source) => changedAt(source) < startedAt) };
  }

  let latest = make();
  await latest;

  function currentBuild() {
    if (watchesFiles) latest = latest.then((build) => (build.isFresh() ? build : make()), make);
    return latest;
  }

  async function servePage(response) {
    try {
      const { html } = await currentBuild();
      // It holds this run's token, so it is never kept. The script stands ahead of all that could wrap the network.
      response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' });
      response.end(html.replace(/<meta charset[^>]*>/, (meta) => `${meta}<script>${pageScript()}</script>`));
    } catch (error) {
      console.error(error.message);
      response.writeHead(500, { 'Content-Type': 'text/plain; charset=utf-8', 'X-Content-Type-Options': 'nosniff' });
      response.end(`${error.message}\n\nMend that, then reload this page.`);
    }
  }

  return {
    serveFiles(request, response) {
      const [path] = request.url.split('?');
      if (path === '/') return void servePage(response);
      if (!files.has(path)) return void response.writeHead(404).end();
      // Each name holds a hash of its content.
      response.writeHead(200, { 'Content-Type': TYPES[extname(path)], 'Cache-Control': 'max-age=31536000, immutable' });
      response.end(files.get(path));
    },
    async load(path) {
      const loader = await createModuleLoader();
      return loader.ssrLoadModule(path).finally(() => loader.close());
    },
  };
}
