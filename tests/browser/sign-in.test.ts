/*
 * Drives the login screen through each way in: password, one-time code, PIN, a forgotten password
 * and a new workspace. The tests look at the page for what the user sees and at the service's
 * recorded `authenticate` requests for what was sent. Most typing goes through `typeAndEnter`,
 * which waits for the focus instead of setting it, so these tests also fail when the app leaves
 * the focus in the wrong place.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import {
  CASHIER_PIN,
  TEST_CODE,
  TEST_PASSWORD,
  testAccount,
  type RecordedRequest,
  type TestService,
} from '../../tools/test-service';
import type { AppPage } from './support';
import {
  button,
  enterAccount,
  field,
  heading,
  openAppWithService,
  signInWithCode,
  signInWithPin,
} from './support/sign-in';

const { email, mobile, tenant } = testAccount('ready');
const OWNER_WELCOME = 'Welcome, Olivia Owner';
const OWNER_SETUP = 'Make this workspace yours';

const signIns = (service: TestService): RecordedRequest[] =>
  service.requests.filter(({ path }) => path === 'authenticate');

const waitForAlert = (page: AppPage, text: string) => page.getByRole('alert').filter({ hasText: text }).waitFor();
/**
 * `and` matches an element that is both this control and the focused one, so the wait ends when
 * the focus arrives.
 */
const waitForFocus = (control: Locator) => control.and(control.page().locator(':focus')).waitFor();

/**
 * The keys go to whatever has the focus, hence the wait before them. Selecting everything first
 * makes the text replace what an earlier try left in the field.
 */
async function typeAndEnter(page: AppPage, label: string, text: string): Promise<void> {
  await waitForFocus(field(page, label));
  await page.keyboard.press('ControlOrMeta+A');
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

/**
 * Sends the whole request for a workspace. Each Enter has to bring up the next field with the
 * focus in it, or the following step times out.
 */
async function requestWorkspace(page: AppPage, ownerEmail: string, password: string): Promise<void> {
  await button(page, 'Create workspace').click();
  await typeAndEnter(page, 'Business email', ownerEmail);
  await typeAndEnter(page, 'Email code', TEST_CODE);
  await typeAndEnter(page, 'Password', password);
}

test('a password signs in with the keyboard alone, and the sign-in outlasts a reload', async () => {
  const { service, page } = await openAppWithService();
  const tab = (name: string) => page.getByRole('tab', { name });
  for (const control of [tab('Home'), tab('Demo')]) {
    await page.keyboard.press('Tab');
    await waitForFocus(control);
  }
  // This third Tab has to land in the Account field, since the next step waits for the focus
  // there.
  await page.keyboard.press('Tab');
  await typeAndEnter(page, 'Account', email);
  await typeAndEnter(page, 'Password', TEST_PASSWORD);
  await heading(page, OWNER_WELCOME).waitFor();

  await page.reload();
  await heading(page, OWNER_WELCOME).waitFor();
  // The list must have exactly one entry, so the reload came back without a second sign-in.
  expect(signIns(service)).toMatchObject([
    { headers: { 'tenant-name': tenant }, body: { userName: email, password: TEST_PASSWORD, asOTP: false } },
  ]);
});

test('a one-time code signs a mobile number in', async () => {
  const { service, page } = await openAppWithService({ size: 'phone' });
  await signInWithCode(page, mobile);
  await heading(page, OWNER_WELCOME).waitFor();
  // The mobile number is typed without the leading 1, which the request has to carry.
  expect(signIns(service)).toMatchObject([{ body: { userName: `1${mobile}`, password: TEST_CODE, asOTP: true } }]);
});

test('a PIN signs in the cashier whose PIN it is, not the account that named the business', async () => {
  const { service, page } = await openAppWithService();
  await signInWithPin(page, email, CASHIER_PIN);
  await heading(page, 'Welcome, Carlos Cashier').waitFor();
  expect(signIns(service)).toMatchObject([{ headers: { 'tenant-name': tenant }, body: { pin: CASHIER_PIN } }]);
});

test('only a wrong password is called wrong, and the next try needs no reaching for the field', async () => {
  const { service, page } = await openAppWithService();
  await enterAccount(page, email);
  await field(page, 'Password').fill('not the password');
  // The field's place is measured before the failed try and compared after it, so the alert may
  // not push the field away from under the user.
  const place = await field(page, 'Password').boundingBox();
  await button(page, 'Login').click();
  await waitForAlert(page, 'Incorrect password.');
  expect(await field(page, 'Password').boundingBox()).toEqual(place);

  // From here the password is right but the service can't be reached, so the message has to speak
  // of the connection instead of the password.
  service.disturb({ kind: 'unreachable' });
  await typeAndEnter(page, 'Password', TEST_PASSWORD);
  await waitForAlert(page, 'Could not reach Brivel. Check your connection and try again.');

  service.recover();
  // Nothing is typed here. Enter alone works only if the field has kept both the password and the
  // focus.
  await page.keyboard.press('Enter');
  await heading(page, OWNER_WELCOME).waitFor();
});

test('a forgotten password is got round with a code', async () => {
  const { page } = await openAppWithService({ size: 'phone' });
  await enterAccount(page, email);
  await button(page, 'Retrieve here').click();
  expect(await field(page, 'Account').inputValue()).toBe(email);
  expect(await field(page, 'Workspace').inputValue()).toBe(tenant);

  await button(page, 'Send Reset Code').click();
  // Sending the code moves the focus to this button, so Enter presses it. The login screen must
  // then have the focus in the code's field.
  await waitForFocus(button(page, 'Back to Login'));
  await page.keyboard.press('Enter');
  await typeAndEnter(page, 'One-time code', TEST_CODE);
  await heading(page, OWNER_WELCOME).waitFor();
});

test('a new business that needs no approval is signed in at once', async () => {
  const { page } = await openAppWithService();
  await requestWorkspace(page, 'ana@sol.test', 'first password');
  await heading(page, OWNER_SETUP).waitFor();
  await field(page, 'Owner first name').waitFor();
});

test('a new business waits for approval across a reload, then signs in with its password as typed', async () => {
  const { service, page } = await openAppWithService({ size: 'phone' });
  const ownerEmail = 'ana@approval.test';
  // The blank at the end is the point: if it were cut off on one of the two occasions when the
  // password is typed, the passwords would differ.
  const password = 'ends in a blank ';
  await requestWorkspace(page, ownerEmail, password);
  // A check follows the storing of the request.
  await expect
    .poll(() => service.requests.map(({ path }) => path), { timeout: 30_000 })
    .toContain('tenant/signup/status');

  await page.reload();
  // The same button that began the request now has to lead back to the waiting one, not to an
  // empty form.
  await button(page, 'Create workspace').click();
  await heading(page, 'Waiting for workspace approval').waitFor();
  service.decideSignup(ownerEmail, 'READY');
  await button(page, 'Sign in to your workspace').click();

  await typeAndEnter(page, 'Password', password);
  await heading(page, OWNER_SETUP).waitFor();
  await field(page, 'Owner first name').waitFor();
  // Exactly two sign-ins reach the service, in this order: one that it refuses and one that it
  // accepts.
  expect(signIns(service).map(({ status }) => status)).toEqual([401, 200]);
});
