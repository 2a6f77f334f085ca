import type { AppPage } from './browser';
import { button, heading } from './sign-in';

export const card = (page: AppPage, part: 'cashier' | 'station' | 'drawer', name: string) =>
  page.getByRole('radio', { name: `Select ${part} ${name}`, exact: true });

/** The station brings its own drawer along. */
export async function openRegister(page: AppPage, cashier: string, station: string): Promise<void> {
  await card(page, 'cashier', cashier).click();
  await card(page, 'station', station).click();
  await button(page, 'Open register').click();
}

/** A dispensary's owner is offered the regulator's new products whenever the register has loaded. */
export function declineProductImports(page: AppPage): Promise<void> {
  return page.addLocatorHandler(button(page, 'Close RLD product import'), (close) => close.click());
}

export function waitForTabs(page: AppPage): Promise<void> {
  return page.getByRole('tab', { name: 'Device', exact: true }).waitFor();
}

export async function openDeviceSession(page: AppPage): Promise<void> {
  await page.getByRole('tab', { name: 'Device', exact: true }).click();
  await page.getByRole('button', { name: /^Device session/ }).click();
  await heading(page, 'Device session').waitFor();
}
