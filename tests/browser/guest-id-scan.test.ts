/*
 * Feeds the browser a film of a licence barcode in place of a camera and follows the guest it
 * belongs to. The first scan opens a form, from which the guest is created; the later two, the
 * last by another cashier, must attach that same guest to the ticket. The service's guest list
 * then settles whether there is just one.
 */
import { licenseText } from '@brivel/peripherals/testing';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { writeCameraFilm } from './support/camera-film';
import { declineProductImports, openRegister } from './support/register';
import { button, field, openAppWithService, signInWithPassword } from './support/sign-in';
import { CASHIER_PIN, unlockRegister } from './support/workday';

test('a licence before the camera creates its guest once, and finds them from then on', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-guest-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const camera = join(folder, 'license.y4m');
  // The film has to be complete before the app is opened, because its path is handed over at the
  // start.
  await writeCameraFilm(camera, licenseText(), 'PDF417');
  const { service, page } = await openAppWithService({ size: 'tablet' }, { camera });
  const { email, tenant } = testAccount('ready', 'dispensary');
  // More than the list's first page holds.
  const { guests } = service.business(tenant).demo();
  const names = [...Array.from({ length: 40 }, () => 'Yan'), 'Zoe'];
  // The ids run from 900 to 940, and the last of them belongs to Zoe, the guest to be scrolled to.
  guests.push(...names.map((firstName, index) => ({ id: 900 + index, firstName, lastName: 'Last' })));
  await declineProductImports(page);
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  const tab = (name: string) => page.getByRole('tab', { name, exact: true }).last();
  const backAtRegister = async () => {
    await page.getByRole('tab', { name: 'Register', exact: true, selected: true }).waitFor();
    await page.getByText('Guest attached to the ticket from guest details.').waitFor();
  };

  await tab('Guests').click();
  const lastGuest = page.getByRole('button', { name: /^Zoe Last/ });
  // Wheel events go to what lies under the mouse, so it is first placed on the list.
  await page.getByRole('button', { name: /^Yan/ }).first().hover();
  // isVisible answers at once, so the loop stops at the first sight of Zoe or after 20 turns. The
  // wait below allows for a late page and fails if she never comes.
  for (let turn = 0; turn < 20 && !(await lastGuest.isVisible()); turn++) await page.mouse.wheel(0, 1000);
  await lastGuest.waitFor();
  await button(page, 'Scan ID').click();
  expect(await field(page, 'Driver License #').inputValue()).toBe('T0001234');
  await page.getByRole('radio', { name: 'Medical' }).click();
  await field(page, 'MMJ State ID *').fill('M-0001');
  await button(page, 'Create Guest').click();
  await backAtRegister();

  await tab('Guests').click();
  await button(page, 'Cancel creating guest').click();
  await button(page, 'Scan Another').click();
  await backAtRegister();

  // The scanner is still open, and would do nothing for the next cashier.
  await button(page, 'Go on break').click();
  await unlockRegister(page, CASHIER_PIN);
  await tab('Guests').click();
  await button(page, 'Scan ID').click();
  await backAtRegister();

  const holders = service
    .business(tenant)
    .demo()
    .guests.filter((guest) => guest.licenceNumber === 'T0001234');
  // Months count from zero, so this is 31 December of next year at noon UTC. The test types
  // neither this date nor the city.
  const mmjStateIDExpDate = Date.UTC(new Date().getFullYear() + 1, 11, 31, 12);
  const userOtherInfoModel = { city: 'TAOS', customerType: 'Medical', mmjStateIDExpDate };
  expect(holders).toMatchObject([{ dateOfBirth: Date.UTC(1990, 0, 15, 12), userOtherInfoModel }]);
});
