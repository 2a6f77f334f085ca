import { afterAll, beforeAll, expect, test } from 'vitest';
// oxlint-disable no-restricted-imports -- the app has no name to import it by, and its index would load its screens
import { nativeStorageStateScript } from '../../apps/mobile/src/app/web-shell/page/page-scripts';
import { webShellStartupScript } from '../../apps/mobile/src/app/web-shell/start-up/startup-script';
import { createBrowser, type AppPage } from './support/browser';

const browser = createBrowser('data:text/html,<div id="root"><p></p></div>', () => '');
let page: AppPage;

beforeAll(async () => {
  page = await browser.openPage();
});
afterAll(browser.close);

async function show(content: string, rootAttribute = ''): Promise<void> {
  await page.goto('about:blank');
  await page.setContent(`<html ${rootAttribute}><div id="root">${content}</div></html>`);
  await page.evaluate('window.posted = []; window.ReactNativeWebView = { postMessage: (text) => posted.push(text) }');
}

const postedAfterFrames = () =>
  page.evaluate(`(async () => {
    for (let frame = 0; frame < 4; frame++) await new Promise(requestAnimationFrame);
    return posted.map((text) => JSON.parse(text).payload.startupId);
  })()`);

test.each([
  ['<h1>Menu</h1>', true],
  ['<button style="visibility: hidden">Pay</button>', false],
  ['<h1>Menu</h1><p aria-label="Loading" aria-busy="true">…</p>', false],
  ['<p class="app-content-loading">…</p><div role="dialog"><button>OK</button></div>', true],
  ['<p class="app-content-loading">…</p><div role="dialog"><button disabled>OK</button></div>', false],
  ['<div class="pos-shell"><p class="pos-center-msg">Wait</p></div>', false],
  ['<div class="pos-shell"><p class="pos-center-msg pos-error">Failed</p></div>', true],
  ['<div class="owner-status-shell"><h1>Checking</h1></div>', false],
])('at its load’s end, %s is ready: %j', async (content, isReady) => {
  await show(content);
  await page.evaluate(webShellStartupScript('a', true));
  expect(await postedAfterFrames()).toEqual(isReady ? ['a'] : []);
});

test('a page that says it is starting is reported once it has finished, once, and under the newest id', async () => {
  await show('<h1>Menu</h1>', 'data-brivel-starting');
  for (const id of ['old', 'new']) await page.evaluate(webShellStartupScript(id, true));
  await page.evaluate('dispatchEvent(new Event("brivel:startup-finished"))');
  expect(await postedAfterFrames()).toEqual([]);

  await page.evaluate('document.documentElement.removeAttribute("data-brivel-starting")');
  expect(await postedAfterFrames()).toEqual(['new']);
  await page.evaluate(webShellStartupScript('new', true));
  expect(await postedAfterFrames()).toEqual(['new']);
});

test('the page takes no click until the device’s storage is ready', async () => {
  await show('<button onclick="this.append(1)">Pay</button>');
  for (const ready of [false, true]) {
    await page.evaluate(nativeStorageStateScript(ready, ready ? 'ready' : 'opening'));
    await page.getByRole('button').click();
  }
  expect(await page.getByRole('button').innerText()).toBe('Pay1');
});
