import { licenseText } from '@brivel/peripherals/testing';
import { join } from 'node:path';
import type { TestCounter } from '../../../tools/test-counter';
import type { AppPage } from './browser';
import { writeCameraFilm } from './camera-film';
import { temporaryFolder } from './counter';
import { openTab } from './day';
import { sheet } from './sale';
import { button } from './sign-in';

/** For the `camera` of an app: Ana Middleton's licence. */
export async function licenseFilm(): Promise<string> {
  const path = join(temporaryFolder(), 'license.y4m');
  await writeCameraFilm(path, licenseText(), 'PDF417');
  return path;
}

/** The licence before the camera becomes a guest, and the ticket's. */
export async function scanNewGuest(page: AppPage): Promise<void> {
  await openTab(page, 'Guests');
  await button(page, 'Scan ID').click();
  await button(page, 'Create Guest').click();
  await page.getByText('Guest attached to the ticket from guest details.').waitFor();
}

export const openProduct = (page: AppPage, product: string) =>
  page
    .getByRole('group', { name: 'Menu Items' })
    .getByRole('button', { name: RegExp(`^${product}`) })
    .click();

export async function weigh(page: AppPage, { scale }: TestCounter, product: string, grams: number): Promise<void> {
  scale.set({ grams });
  await openProduct(page, product);
  await page.getByRole('button', { name: /^Use detected weight/ }).click();
  await page.getByText(`Using live scale · ${grams} g`).waitFor();
  await button(page, 'Add to cart').click();
  await sheet(page, product).waitFor({ state: 'detached' });
}

/** Tries to add a product, waits for the sheet to refuse it with these words, and gives up. */
export async function beRefused(page: AppPage, product: string, reason: string | RegExp): Promise<void> {
  await openProduct(page, product);
  await button(page, 'Add to cart').click();
  await sheet(page, product).getByText(reason).waitFor();
  await button(page, 'Close product details').click();
  await sheet(page, product).waitFor({ state: 'detached' });
}

/** For the round amount that the sheet proposes. */
export async function tenderDebitReader(page: AppPage): Promise<void> {
  await button(page, 'Charge').click();
  await page.getByRole('radio', { name: /^Debit Reader/ }).click();
  await button(page, 'Record Debit Reader payment').click();
  await button(page, 'Confirm Debit Reader payment').click();
  await sheet(page, 'Debit Reader payment completed').getByRole('button', { name: 'Done' }).click();
}
