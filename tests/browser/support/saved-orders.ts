import type { AppPage } from './browser';
import { openTab } from './day';
import { sheet } from './sale';
import { button } from './sign-in';
import { confirmDialog } from './workday';

export async function saveTicket(page: AppPage): Promise<void> {
  await page.getByRole('button', { name: /^(Save|Update) Ticket$/ }).click();
  await page.getByText('No items yet').waitFor();
}

/** Works on an order's own screen, and goes back to the register. */
export async function inOrder(page: AppPage, list: 'Saved' | 'Paid', orderId: number, work: () => Promise<void>) {
  await openTab(page, 'Orders');
  await page.getByText(RegExp(`^${list} \\(\\d+\\)$`)).click();
  await page.getByRole('button', { name: `#${orderId}` }).click();
  await work();
  await page.getByRole('button', { name: /^Back/ }).click();
  await openTab(page, 'Register');
}

/** Moves one unit to a second check. */
export async function splitOffOne(page: AppPage, product: string): Promise<void> {
  await button(page, 'Split by Item').click();
  await button(page, `Move part of ${product}`).click();
  await button(page, '1').click();
}

const inCheck = (page: AppPage, check: string, name: string) =>
  page.getByRole('group', { name: check }).getByRole('button', { name, exact: true });

export const printCheck = (page: AppPage, check: string) => inCheck(page, check, 'Print').click();

export async function chargeCheck(page: AppPage, check: string, tender: 'Cash' | 'Card'): Promise<void> {
  await inCheck(page, check, 'Charge').click();
  await confirmDialog(page, tender);
}

export async function payHalvesInCash(page: AppPage, first: string, second: string): Promise<void> {
  await button(page, 'Split by Amount').click();
  for (const name of [`Half (${first})`, `Cash ${first}`, `Full (${second})`, `Cash ${second}`, 'Done']) {
    await button(page, name).click();
  }
  await button(page, 'Refund').waitFor();
}

export async function refund(page: AppPage, dollars: string): Promise<void> {
  await button(page, 'Refund').click();
  await page.getByLabel(/^Refund amount/).fill(dollars);
  await button(page, `Refund $${dollars}`).click();
  await button(page, `Confirm $${dollars}`).click();
  await sheet(page, 'Confirm Refund').waitFor({ state: 'detached' });
}

export async function reprint(page: AppPage): Promise<void> {
  await button(page, 'Print').click();
  await page.getByText('Receipt sent to printer.').waitFor();
}
