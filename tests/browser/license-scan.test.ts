import { licenseText } from '@brivel/peripherals/testing';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import { startApp } from './support';
import { writeCameraFilm } from './support/camera-film';

const rootView = fileURLToPath(new URL('fixtures/license-scan-view.tsx', import.meta.url));

test('a licence held before the camera is read whole, and once', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-license-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const camera = join(folder, 'license.y4m');
  await writeCameraFilm(camera, licenseText(), 'PDF417');
  const app = await startApp({ rootView, camera });
  onTestFinished(() => app.stop());

  const page = await app.openPage();
  const scans = page.getByRole('listitem');
  expect(JSON.parse((await scans.textContent()) ?? '')).toMatchObject({
    licenseNumber: 'T0001234',
    firstName: 'ANA',
    middleName: 'DAVID',
    lastName: 'MIDDLETON',
    dateOfBirth: '1990-01-15',
    street: '12 HIDDEN HILLS RD',
  });

  // The lock ends and the camera runs again, with the licence still before it.
  await page.getByRole('button', { name: 'Tap to scan again' }).waitFor({ state: 'detached' });
  await page.waitForFunction(
    () => (document.querySelector('video')?.currentTime ?? 0) > 2 && !document.querySelector('video')?.paused,
  );
  expect(await scans.count()).toBe(1);
});
