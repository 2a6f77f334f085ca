import { CASHIER_PIN, OWNER_PIN } from '../../../tools/test-service';
import type { AppPage } from './browser';
import { button, field } from './sign-in';

/** The demos' PINs are the same. */
export { CASHIER_PIN, OWNER_PIN };

export const lockCard = (page: AppPage) => page.getByRole('dialog', { name: 'Register locked' });

export const confirmDialog = (page: AppPage, name: string): Promise<void> =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click();

/** Waits until the card takes a PIN. */
export async function enterPin(page: AppPage, pin: string): Promise<void> {
  await field(page, '6-digit employee PIN').fill(pin);
  await button(page, 'Continue').click();
}

/** From the workday choices, which also follow a sign-in by PIN. A cashier is clocked in on the way, if need be. */
export async function openPos(page: AppPage): Promise<void> {
  await button(page, 'Open POS').click();
  const clockIn = page.getByRole('alertdialog').getByRole('button', { name: 'Clock in & open POS' });
  const unlocked = page.locator('body').filter({ hasNot: lockCard(page) });
  await clockIn.or(unlocked).first().waitFor();
  if (await clockIn.isVisible()) await clockIn.click();
  await lockCard(page).waitFor({ state: 'detached' });
}

/**
 * In both demos and at the test service. Needed again after every reload and every lost connection; until then no
 * control behind the card can be found by its role.
 */
export async function unlockRegister(page: AppPage, pin = OWNER_PIN): Promise<void> {
  await enterPin(page, pin);
  await openPos(page);
}
