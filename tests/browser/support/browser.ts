/*
 * Opens the app's pages in a Chromium found on this machine and collects their errors.
 * `createBrowser` shares one browser between its pages, while each page has a context of its own,
 * and so its own cookies and storage. An error while a page opens fails `openPage`; later ones
 * wait in the page's list until a test takes them or `close` throws them.
 */
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium, type Browser, type Page } from 'playwright-core';

const SIZES = { phone: { width: 390, height: 820 }, tablet: { width: 1180, height: 820 } };
const CHROMIUM_NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

export interface PageOptions {
  readonly size?: keyof typeof SIZES;
  readonly scheme?: 'light' | 'dark';
  /** Lets a test `tap`. */
  readonly touch?: boolean;
  /** The link that launches the app. */
  readonly link?: string;
}

export interface AppPage extends Page {
  /** The uncaught and logged errors so far. Those that a test doesn't take fail the app's `stop`. */
  takeErrors(): string[];
  /** What `device.network` reports. The browser's own offline mode would cut the page off from its host too. */
  setConnected(isConnected: boolean): Promise<void>;
}

/**
 * `CHROMIUM_PATH` wins and is not checked for existence. Otherwise the name counts before the
 * folder: a "chromium" in the last folder of PATH is preferred to a "google-chrome" in the first.
 */
function findChromium(): string {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = CHROMIUM_NAMES.flatMap((name) => folders.map((folder) => join(folder, name)));
  const found = process.env.CHROMIUM_PATH || onPath.find((path) => existsSync(path));
  if (!found) throw new Error('No Chromium was found. Install it, or name its program in CHROMIUM_PATH.');
  return found;
}

/** Runs in the page. */
function reportNetwork(isConnected: boolean): void {
  // Has to be configurable, or the next call with the other value would throw. A reload brings a
  // new `navigator`, without this property.
  Object.defineProperty(navigator, 'onLine', { value: isConnected, configurable: true });
  window.dispatchEvent(new Event(isConnected ? 'online' : 'offline'));
}

const cameraShowing = (file: string) => [
  '--use-fake-ui-for-media-stream',
  '--use-fake-device-for-media-stream',
  `--use-file-for-fake-video-capture=${file}`,
];

/** One Chromium for an app's pages, launched with the first of them. */
export function createBrowser(url: string, serverErrors: () => string, camera?: string) {
  const args = camera ? cameraShowing(camera) : [];
  // Keeps the promise, not the browser, so that pages opened at the same moment share one launch.
  let launching: Promise<Browser> | undefined;
  const pages: AppPage[] = [];

  function failOn(errors: string[]): void {
    if (errors.length > 0) throw new Error(`The page had errors:\n${errors.join('\n')}\n${serverErrors()}`);
  }

  async function openPage({ size = 'tablet', scheme = 'light', touch, link }: PageOptions = {}): Promise<AppPage> {
    const browser = await (launching ??= chromium.launch({ executablePath: findChromium(), args }));
    const context = await browser.newContext({
      viewport: SIZES[size],
      colorScheme: scheme,
      hasTouch: touch,
      locale: 'en-US',
    });
    const errors: string[] = [];
    const page: AppPage = Object.assign(await context.newPage(), {
      // `splice(0)` empties the list as it returns it, so each error is reported once.
      takeErrors: () => errors.splice(0),
      setConnected: (isConnected: boolean) => page.evaluate(reportNetwork, isConnected),
    });
    pages.push(page);

    // Resolves at the first error and never rejects. A page that breaks early thus ends the wait
    // below at once instead of after 80 seconds, and `failOn` then reports what was noted.
    const firstError = new Promise<void>((resolve) => {
      const note = (error: string) => {
        errors.push(error);
        resolve();
      };
      page.on('pageerror', (error) => note(error.stack || error.message));
      page.on('console', (message) => {
        if (message.type() === 'error') note(`${message.text()} (${message.location().url})`);
      });
    });

    await page.goto(link ? `${url}?link=${encodeURIComponent(link)}` : url, { waitUntil: 'commit' });
    await Promise.race([firstError, page.waitForSelector('#root > *', { state: 'attached', timeout: 80_000 })]);
    failOn(page.takeErrors());
    // Text may change its size when a font arrives, so the page is handed over after that. The
    // font set itself is not passed back to the test.
    await page.evaluate(() => document.fonts.ready.then(() => undefined));
    return page;
  }

  async function close(): Promise<void> {
    // Errors are taken before the browser closes but thrown after it, so a failing page leaves no
    // browser running.
    const errors = pages.flatMap((page) => page.takeErrors());
    await (await launching)?.close();
    failOn(errors);
  }

  return { openPage, close };
}
