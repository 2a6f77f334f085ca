import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { root } from '../run.mjs';

/** With this the server asks to be started again. */
export const RESTART_EXIT_CODE = 75;

const isOn = (value = '') => !['', '0', 'false'].includes(value.toLowerCase());

/** A build for use, a build with React's warnings, or the sources with hot reload. */
const PAGES = ['production', 'development', 'hot'];

/** A stand-in approves cards without charging them, so it is taken only from this computer. */
function cardReaderUrl(value) {
  if (!value || /^http:\/\/(127\.0\.0\.1|localhost):\d+(\/[\w/-]*)?$/.test(value)) return value || undefined;
  throw new Error('BRIVEL_HOST_CARD_READER must be an address on this computer, such as http://127.0.0.1:8430/reader.');
}

/** The device host's own settings. None of them reaches the app. */
export function hostSettings(env) {
  const port = Number(env.BRIVEL_HOST_PORT || 8420);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) {
    throw new Error('BRIVEL_HOST_PORT must be a number from 0 (any free port) to 65535.');
  }
  const page = env.BRIVEL_HOST_PAGE || 'production';
  if (!PAGES.includes(page)) throw new Error(`BRIVEL_HOST_PAGE must be one of ${PAGES.join(', ')}.`);
  return {
    port,
    page,
    cardReaderUrl: cardReaderUrl(env.BRIVEL_HOST_CARD_READER),
    dataDir: resolve(env.BRIVEL_HOST_DATA_DIR || join(homedir(), '.brivel')),
    opensBrowser: !isOn(env.BRIVEL_HOST_NO_OPEN) && !isOn(env.CI),
    // A file that holds a build, served in place of a new one: many apps that start side by side build once.
    savedBuild: env.BRIVEL_HOST_SAVED_BUILD || null,
    watchesFiles: !isOn(env.BRIVEL_HOST_NO_WATCH),
    // Two servers that share a cache replace each other's files under a loading page.
    cacheDir: resolve(env.BRIVEL_HOST_CACHE_DIR || join(root, `node_modules/.vite/app-${port}`)),
    // A file that exports `App`, shown in the app's place: for looking at one screen or testing one part.
    rootView: env.BRIVEL_HOST_ROOT_VIEW ? resolve(env.BRIVEL_HOST_ROOT_VIEW) : null,
  };
}
