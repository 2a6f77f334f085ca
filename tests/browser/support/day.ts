/*
 * Bundles the steps of a cashier's working day, from signing in and counting the till to the
 * closeout report, for tests that string many of them together. Each step works through the
 * visible page and expects the register to be where the step before left it. Those that change the
 * connection act on the test service as well. Several end by waiting for a sheet to go or a card
 * to come, so that the next step doesn't meet a half-changed screen.
 */
import { expect } from 'vitest';
import { CASHIER_PIN, OWNER_PIN, type TestAccount, type TestService } from '../../../tools/test-service';
import type { AppPage } from './browser';
import { openRegister, waitForTabs } from './register';
import { sheet } from './sale';
import { button, field, signInWithPassword } from './sign-in';
import { confirmDialog, enterPin, lockCard, unlockRegister } from './workday';

/**
 * Polls for up to 45 seconds, for things that come about in their own time.
 */
export const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 45_000 });

/**
 * Takes the last tab where several have the same name.
 */
export const openTab = (page: AppPage, name: string) => page.getByRole('tab', { name, exact: true }).last().click();

/** Carlos signs in, gives his PIN, clocks in and counts the till. */
export async function startShift(page: AppPage, { email }: TestAccount, openingCash: string): Promise<void> {
  // Carlos's account is the test account's address with "cashier." in front.
  await signInWithPassword(page, `cashier.${email}`);
  await openRegister(page, 'Carlos Cashier', 'Register 1');
  await enterPin(page, CASHIER_PIN);
  await button(page, 'Open POS').click();
  await confirmDialog(page, 'Clock in & open POS');
  await field(page, 'Opening cash amount').fill(openingCash);
  await button(page, 'Save count and open till').click();
  await waitForTabs(page);
}

export const chooseTip = (page: AppPage, percent: string) =>
  page.getByRole('group', { name: 'Tip' }).getByRole('button', { name: percent }).click();

export const showCategory = (page: AppPage, name: string) =>
  page.getByRole('group', { name: 'Categories' }).getByRole('button', { name, exact: true }).click();

/** Carlos asks for it, and the owner approves. His own PIN won't do for hers. */
export async function discountWithApproval(page: AppPage, dollars: string): Promise<void> {
  async function approveWith(pin: string): Promise<void> {
    await field(page, 'Manager PIN').fill(pin);
    await button(page, 'Approve discount').click();
  }
  await button(page, 'Set Discount/Coupon').click();
  await page.getByRole('button', { name: /^Custom Amount/ }).click();
  await page.getByLabel(/^Amount off/).fill(dollars);
  await button(page, 'Apply').click();
  await field(page, 'Active cashier PIN').fill(CASHIER_PIN);
  await button(page, 'Continue').click();
  await field(page, 'Manager user ID').fill('1');
  // The ID is the manager's but the PIN is the cashier's, so this must be refused. The form has to
  // stay open for the second PIN.
  await approveWith(CASHIER_PIN);
  await page.getByText('This PIN is not right.').waitFor();
  await approveWith(OWNER_PIN);
  await sheet(page, 'Manager discount approval').waitFor({ state: 'detached' });
}

/** Locks the register for somebody else's PIN. */
export async function handOver(page: AppPage, pin: string): Promise<void> {
  await button(page, 'Go on break').click();
  await unlockRegister(page, pin);
}

export async function loseConnection(page: AppPage, service: TestService): Promise<void> {
  // Both are needed: the service stops answering, and the page is told that it is offline. The PIN
  // and the consent then take the register into offline mode.
  service.disturb({ kind: 'unreachable' });
  await page.setConnected(false);
  await enterPin(page, CASHIER_PIN);
  await confirmDialog(page, 'I understand — enable offline');
}

export async function regainConnection(page: AppPage, service: TestService): Promise<void> {
  service.recover();
  await page.setConnected(true);
  // The card offers this only while it can ask the service.
  await button(page, 'Choose your name').click({ trial: true });
  // The trial click before this presses nothing. It waits until the button could be pressed, so
  // the PIN is given only when the card is back in touch with the service.
  await unlockRegister(page, CASHIER_PIN);
}

/** What the register says of it now. It asks the service after a sale, and otherwise once a minute. */
export async function sessionCash(page: AppPage): Promise<string | undefined> {
  const setup = sheet(page, 'Order setup');
  await button(page, 'Order setup').click();
  // Has to be read while the sheet is open. The wait after closing keeps the sheet from covering
  // what the test does next.
  const text = await setup.innerText();
  await button(page, 'Close order setup').click();
  await setup.waitFor({ state: 'detached' });
  // Takes the first run of characters after the label, or undefined if the label is missing. Case
  // is ignored because `innerText` gives the text as styled, capitals included.
  return /Session cash\s+(\S+)/i.exec(text)?.[1];
}

export async function endShift(page: AppPage): Promise<void> {
  await button(page, 'Order setup').click();
  await button(page, 'Shift End').click();
  await button(page, 'End shift & print closeout report').click();
  // The shift counts as ended when the lock card says so, not when the button has been pressed.
  await lockCard(page)
    .getByText(/^Your shift has ended/)
    .waitFor();
}
