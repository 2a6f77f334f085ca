/*
 * Opens the app at phone size, compares the box of the root's first element with the viewport, and
 * reloads the page to see that it returns without errors.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startApp } from './support';

test('the app opens without an error, fills the window and comes back after a reload', async () => {
  const app = await startApp();
  onTestFinished(app.stop);
  const page = await app.openPage({ size: 'phone' });
  await page.getByRole('heading').first().waitFor();
  expect(await page.locator('#root > *').first().boundingBox()).toMatchObject(page.viewportSize() ?? {});

  await page.reload();
  await page.getByRole('heading').first().waitFor();
  expect(page.takeErrors()).toEqual([]);
});
