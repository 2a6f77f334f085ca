import { FRAME_PAGE_SCRIPT } from '@brivel/device/testing';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { startApp, type AppPage, type RunningApp } from './support';
import { writeCameraFilm } from './support/camera-film';
import { scan } from './support/sale';

const rootView = fileURLToPath(new URL('fixtures/facilities-view.tsx', import.meta.url));
const folder = mkdtempSync(join(tmpdir(), 'brivel-camera-'));
const LICENSE = '@\n\u001e\rANSI 636009100002DL00410278DLDAQ12345678\nDCSRIVERA\nDBB01021990\r';
let app: RunningApp;

beforeAll(async () => {
  const camera = join(folder, 'license.y4m');
  await writeCameraFilm(camera, LICENSE, 'PDF417');
  app = await startApp({ rootView, camera });
});
afterAll(async () => {
  rmSync(folder, { recursive: true });
  await app.stop();
});

const press = (page: AppPage, name: string) => page.getByRole('button', { name }).click();
const heard = (page: AppPage) => expect.poll(() => page.getByRole('listitem').allTextContents(), { timeout: 30_000 });

test('a picked file is read, one over the limit is refused, and backing out is a cancellation', async () => {
  const page = await app.openPage();
  for (const content of ['tacos', 'enchiladas', null]) {
    const before = await page.getByRole('listitem').count();
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, 'Pick')]);
    if (content) await chooser.setFiles({ name: 'menu.txt', mimeType: 'text/plain', buffer: Buffer.from(content) });
    else await chooser.element().dispatchEvent('cancel');
    await heard(page).toHaveLength(before + 1);
  }
  await heard(page).toEqual([
    'menu.txt data:text/plain;base64,dGFjb3M= tacos',
    'Error: The selected document exceeds the permitted byte limit.',
    'Error: Nothing was chosen.',
  ]);
});

test('a CSV is a download, and a printed document runs no script', async () => {
  const page = await app.openPage();
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.evaluate(() => window.device.documents.saveCsv?.('Peña,8', 'week.csv')),
  ]);
  expect([download.suggestedFilename(), readFileSync(await download.path(), 'utf8')]).toEqual(['week.csv', 'Peña,8']);

  const html = '<p>Monday</p><script>parent.document.title = "taken"</script>';
  await page.evaluate((document) => window.device.documents.printHtml?.(document, 'Week 52'), html);
  expect([await page.title(), await page.frames()[1]?.title()]).toEqual(['Brivel', 'Week 52']);
  expect(page.takeErrors()).toEqual([expect.stringContaining('Blocked script execution')]);
});

test("a scanner's Enter doesn't press the button that was tapped last, and a field keeps its scan", async () => {
  const page = await app.openPage();
  await page.getByLabel('Note').focus();
  await scan(page, '7001');
  await press(page, 'Add');
  await scan(page, '012345678905');
  // Right behind the scan it would be the scanner's second line end.
  await page.waitForTimeout(500);
  await page.keyboard.press('Enter');
  await heard(page).toEqual(['added', 'scan 012345678905', 'added']);
  expect(await page.getByLabel('Note').inputValue()).toBe('7001');
});

test("the camera reads a licence's control characters, with no file from the internet, and is let go", async () => {
  const page = await app.openPage();
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url()));
  await press(page, 'Camera');
  await heard(page).toEqual([JSON.stringify([{ value: LICENSE, format: 'pdf-417' }])]);
  expect(asked.filter((url) => !url.startsWith(app.url))).toEqual([]);
  const isOn = (video: HTMLVideoElement) => video.srcObject instanceof MediaStream && video.srcObject.active;
  expect(await page.locator('video').evaluate(isOn)).toBe(false);
});

test('the second window opens only when chosen, keeps its state through updates, and may be closed', async () => {
  const page = await app.openPage();
  const show = (displayId?: number) =>
    page.evaluate((id) => window.device.secondScreen?.show({ session: { total: '4.50' }, displayId: id }), displayId);
  const update = () => page.evaluate(() => window.device.secondScreen?.update({ session: { total: '9.00' } }));
  expect(await show()).toBe(false);

  const [second, isShown] = await Promise.all([page.waitForEvent('popup'), show(1)]);
  await second.getByRole('button', { name: 'Tip' }).click();
  expect([isShown, await update()]).toEqual([true, true]);
  const total = second.getByText('Total 9.00, taps 1');
  expect(await total.evaluate((element) => getComputedStyle(element).fontSize)).toBe('41px');

  await second.close();
  await expect.poll(update).toBe(false);
  expect(await page.evaluate(() => window.device.secondScreen?.dismiss())).toBe(false);
});

test('a framed page is prepared before its content and heard; a page of another origin is neither', async () => {
  const server = createServer((request, response) => {
    const stranger = `http://localhost:${request.socket.localPort}/stranger`;
    response.setHeader('Content-Type', 'text/html');
    response.end(`<script>${FRAME_PAGE_SCRIPT}</script><a href="https://help.test/">Help</a>
      <button onclick="location.href = '${stranger}'">Leave</button><script>
      brivelFrameReady.then(() => ReactNativeWebView.postMessage(window.prepared));
      if (location.href === '${stranger}') parent.postMessage({ brivelFrame: 'message', data: 'forged', url: document.referrer }, '*');
      </script>`);
  }).listen(0, '127.0.0.1');
  onTestFinished(() => server.close().closeAllConnections());
  await once(server, 'listening');
  const address = server.address();

  const page = await app.openPage();
  await page.getByLabel('Address').fill(`http://127.0.0.1:${typeof address === 'object' && address?.port}/pos`);
  const expected = ['start', 'prepared from /pos', 'end'];
  await heard(page).toEqual(expected);
  await press(page, 'Run');
  await heard(page).toHaveLength(4);
  await page.frameLocator('iframe').getByText('Help').click();
  await page.frameLocator('iframe').getByText('Leave').click();
  expected.push(
    'ran from /pos',
    'link https://help.test/',
    'start',
    'The page did not load, or cannot be shown in a browser.',
  );
  await heard(page).toEqual(expected);

  await page.getByLabel('Address').fill('http://pos.test/');
  await heard(page).toEqual([...expected, 'Only https pages, or http pages of this computer, can be shown.']);
});

test('without a reader the device says that it takes no cards', async () => {
  const page = await app.openPage();
  const { error } = await page.evaluate(() => window.device.cardReader.initialize());
  expect(error?.message).toBe("Cards can't be taken on this device.");
});
