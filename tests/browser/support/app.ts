import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { createBrowser, type AppPage, type PageOptions } from './browser';

export interface AppOptions {
  /** Build settings by name, without "BRIVEL_". */
  readonly settings?: Readonly<Record<string, string>>;
  /** Outlasts the app. Without one the app gets an empty folder that goes with it. */
  readonly dataDir?: string;
  /** The path of a file that exports `App`, shown in the app's place. */
  readonly rootView?: string;
  /** By default a build in which React's warnings still fail a test; "production" for measuring; "hot" as `npm run dev`. */
  readonly page?: 'development' | 'production' | 'hot';
  /** The address of a stand-in card reader. */
  readonly cardReader?: string;
  /** The path of a film (see camera-film.ts) that the pages' camera shows, with its permission granted. */
  readonly camera?: string;
}

export interface RunningApp {
  readonly url: string;
  readonly dataDir: string;
  openPage(options?: PageOptions): Promise<AppPage>;
  /** Ends the host at once, as a pulled plug would. */
  kill(): Promise<void>;
  /** Closes the pages and the host. Fails if a page had an error that no test took. */
  stop(): Promise<void>;
}

const SERVER = fileURLToPath(new URL('../../../tools/start/server.mjs', import.meta.url));

function environment(variables: Record<string, string>): NodeJS.ProcessEnv {
  // Neither the developer's own settings nor the test runner's mode belong in the app under test.
  const inherited = Object.entries(process.env).filter(([name]) => !/^(BRIVEL_|VITEST|NODE_ENV$)/.test(name));
  const own = Object.entries(variables).map(([name, value]) => [`BRIVEL_${name}`, value]);
  return Object.fromEntries([...inherited, ...own]);
}

/** Starts the app as `npm start` does, on a free port. Several may run at once. */
export async function startApp(options: AppOptions = {}): Promise<RunningApp> {
  const scratch = mkdtempSync(join(tmpdir(), 'brivel-app-'));
  const dataDir = options.dataDir ?? join(scratch, 'data');
  const server = fork(SERVER, {
    execArgv: [],
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
    env: environment({
      ...options.settings,
      HOST_PORT: '0',
      HOST_DATA_DIR: dataDir,
      // Under "node_modules", or the libraries in it would be compiled again as the app's own code.
      HOST_CACHE_DIR: join(scratch, 'node_modules/.vite'),
      HOST_ROOT_VIEW: options.rootView ?? '',
      HOST_PAGE: options.page ?? 'development',
      HOST_SAVED_BUILD: options.page || options.rootView ? '' : (process.env.SHARED_PAGE_BUILD ?? ''),
      HOST_CARD_READER: options.cardReader ?? '',
      HOST_NO_OPEN: '1',
      HOST_NO_WATCH: '1',
    }),
  });
  let serverErrors = '';
  server.stderr?.on('data', (chunk) => (serverErrors += String(chunk)));
  const exited = once(server, 'exit');
  const removeScratch = () => rmSync(scratch, { recursive: true, force: true, maxRetries: 5 });

  const url = await new Promise<string>((resolve, reject) => {
    server.once('message', (message: { url: string }) => resolve(message.url));
    server.once('close', () => reject(new Error(`The app did not start.\n${serverErrors}`)));
  }).catch((error: unknown) => {
    removeScratch();
    throw error;
  });

  async function end(signal: NodeJS.Signals): Promise<void> {
    server.kill(signal);
    await exited;
  }

  const browser = createBrowser(url, () => serverErrors, options.camera);
  return {
    url,
    dataDir,
    openPage: browser.openPage,
    kill: () => end('SIGKILL'),
    async stop() {
      try {
        await browser.close();
      } finally {
        await end('SIGTERM');
        removeScratch();
      }
    },
  };
}
