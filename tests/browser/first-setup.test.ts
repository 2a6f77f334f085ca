/*
 * Leads accounts through everything that stands between the first sign-in and an open register,
 * and checks both the screens and the requests that the service recorded. Each helper carries one
 * stage and relies on the page being where the stage before it ended: owner, business details,
 * setup wizard, legal terms, then the choice of a register. Several tests make the service fail,
 * answer late or fall silent on chosen calls, and others reload in between. Two of them let a
 * second business sign in on the same device, where nothing of the first may remain.
 */
import { expect, test } from 'vitest';
import { CASHIER_PIN, TEST_RLD_TOKEN, testAccount, type TestService } from '../../tools/test-service';
import type { AppPage } from './support';
import { card, declineProductImports, waitForTabs } from './support/register';
import { cashierAt } from './support/sale';
import {
  button,
  field,
  heading,
  openAppWithService,
  signInWithPassword,
  signInWithPin,
  waitForLogin,
} from './support/sign-in';
import { lockCard, openPos, unlockRegister } from './support/workday';
import { accountEntryNames, storedEntries } from './support/stored-entries';

const PIN = '135790';
const PATIENTLY = { timeout: 30_000 };

const radio = (page: AppPage, name: string) => page.getByRole('radio', { name, exact: true });
const toggle = (page: AppPage, name: string) => page.getByRole('switch', { name, exact: true });
const nextSetupStep = (page: AppPage) => button(page, 'Next setup step').click();

/**
 * Gives the bodies in the order the calls were made, so the tests can compare sequence and number
 * as well as content. The status is not looked at: a call that was answered with an error counts
 * like any other.
 */
const received = (service: TestService, call: string) =>
  service.requests.filter(({ method, path }) => `${method} ${path}` === call).map(({ body }) => body);

/** Enter in the last field submits the form. */
async function fillIn(page: AppPage, entries: Record<string, string>): Promise<void> {
  // The order of the entries matters, since the field filled last keeps the focus and receives the
  // Enter. Filling replaces what a field held, so an empty text clears it.
  for (const [label, text] of Object.entries(entries)) await field(page, label).fill(text);
  await page.keyboard.press('Enter');
}

/**
 * The spaces around the first name are deliberate input: the service is expected to receive it
 * trimmed. The helper can be run again after a refused attempt, because it fills all four fields
 * anew.
 */
function setUpOwner(page: AppPage): Promise<void> {
  return fillIn(page, {
    'Owner first name': ' Ana ',
    'Owner last name': 'Luna',
    'Choose owner PIN': PIN,
    'Confirm owner PIN': PIN,
  });
}

/**
 * Starts at the question for the kind of restaurant, so a new account has to choose its business
 * type first. The phone number and the state are typed loosely, and the first test expects them to
 * arrive as +15755550199 and NM.
 */
async function onboardRestaurant(page: AppPage): Promise<void> {
  await radio(page, 'BBQ').click();
  await button(page, 'Next').click();
  await fillIn(page, { 'Restaurant name': 'Humo & Sal', 'Contact email': 'ana@humo.test', Phone: '(575) 555-0199' });
  await fillIn(page, { 'Street address': '12 Plaza', City: 'Taos', State: 'nm', ZIP: '87571' });
  await heading(page, 'Setup Wizard').waitFor();
}

async function onboardDispensary(page: AppPage): Promise<void> {
  await page.getByText('Your existing account type will be preserved.').waitFor();
  await button(page, 'Next').click();
  // The phone number stays empty and no state is entered below. Neither may hold up the form, and
  // the address sent later is still expected to end in NM and the ZIP.
  await fillIn(page, { 'Business name': 'High Desert', 'Contact email': 'ana@desert.test', Phone: '' });
  await fillIn(page, { 'Street address': '7 Mesa Road', City: 'Taos', ZIP: '87571' });
  await heading(page, 'Setup Wizard').waitFor();
}

async function acceptSetupTerms(page: AppPage): Promise<void> {
  await nextSetupStep(page);
  // isDisabled reads the button once and does not wait for a state, so the terms have to be on the
  // page before it is asked.
  await page.getByText('Terms of Service of the test service.').waitFor();
  expect(await button(page, 'Next setup step').isDisabled()).toBe(true);
  await toggle(page, 'I accept the current terms.').click();
  // The second half of a double tap must not turn the page with the taxes too.
  await button(page, 'Next setup step').dblclick();
}

async function finishSetup(page: AppPage): Promise<void> {
  await heading(page, 'Integration').waitFor();
  await nextSetupStep(page);
  await button(page, 'Finish setup').click();
}

async function setUpRestaurant(page: AppPage): Promise<void> {
  await acceptSetupTerms(page);
  // A comma can mean two things here. In 8,25 it is the decimal sign and the service must get
  // 8.25, while in $1,200 it separates thousands and must give 1200.
  await fillIn(page, { 'Default tax rate (%)': '8,25' });
  await fillIn(page, { 'Initial drawer cash': '$1,200' });
  await finishSetup(page);
}

async function acceptPolicy(page: AppPage): Promise<void> {
  // The heading has to be awaited first: all() returns the switches present at that moment and
  // would give an empty list on a page still loading. No consent would then be given.
  await heading(page, 'Review Brivel legal terms').waitFor();
  for (const consent of await page.getByRole('switch').all()) await consent.click();
  await button(page, 'Accept and Continue').click();
}

async function connectRegulator(page: AppPage): Promise<void> {
  await page.getByRole('checkbox', { name: 'Retailer' }).click();
  await fillIn(page, { 'State license number': 'VIC-2026-0001' });
  await button(page, 'Connect NM RLD').click();
  // A refused token must leave the step closed, yet the form has to stay usable for a second try.
  // That one carries the word Bearer in front, as it would when a whole header is pasted, and must
  // be accepted too.
  await fillIn(page, { 'NM RLD bearer token': 'a wrong one' });
  await page.getByRole('alert').getByText('Re-enter the bearer token and try again.').waitFor();
  expect(await button(page, 'Next setup step').isDisabled()).toBe(true);
  await fillIn(page, { 'NM RLD bearer token': `Bearer ${TEST_RLD_TOKEN}` });
  // Being connected is not yet being ready: BLOCKED is the expected state at this point, and the
  // profiles and menu ID that cutOver deals with are still to come.
  await page.getByText('Production readiness: BLOCKED').waitFor();
}

async function cutOver(page: AppPage): Promise<void> {
  await heading(page, 'Connect this store to NM RLD').waitFor();
  await button(page, 'Repair all 3 profiles').click();
  await page.getByText('0 missing compliance profiles').waitFor();
  // Repairing the profiles is not enough to schedule. With none missing the button is still
  // disabled, and it can be pressed only after the catalog menu ID is entered.
  expect(await button(page, 'Schedule DAV2I cutover').isDisabled()).toBe(true);
  await fillIn(page, { 'Catalog menu ID': '1' });
  await button(page, 'Schedule DAV2I cutover').click();
}

/** A new station has no drawer of its own yet. */
async function openFirstRegister(page: AppPage, cashier: string): Promise<void> {
  // The cashier, the station and the drawer are chosen in this order before the register can be
  // opened. It ends at the lock card, so the caller still has to unlock with the PIN of that
  // cashier.
  await card(page, 'cashier', cashier).click();
  await page.getByTestId('workspace.select-station.1').click();
  await page.getByTestId('workspace.select-drawer.1').click();
  await button(page, 'Open register').click();
  await lockCard(page).waitFor();
}

test('a new restaurant is led from its owner to the tabs, and the service gets what was meant', async () => {
  const { service, page } = await openAppWithService();
  const { email, tenant } = testAccount('new');
  const business = service.business(tenant);
  // Cleared before the sign-in, so that the account has no type yet and the wizard has to ask for
  // one.
  business.settings.businessType = null;

  await signInWithPassword(page, email);
  await setUpOwner(page);
  await radio(page, 'Restaurant').click();
  await onboardRestaurant(page);
  await setUpRestaurant(page);
  await acceptPolicy(page);
  await heading(page, 'Welcome, Ana Luna').waitFor();
  await openFirstRegister(page, 'Ana Luna');
  await unlockRegister(page, PIN);
  await waitForTabs(page);

  const address = '12 Plaza, Taos, NM, 87571';
  // toEqual allows no further field and no second request, so this also shows that the owner was
  // submitted just once.
  expect(received(service, 'PUT user/owner-setup')).toEqual([
    { firstName: 'Ana', lastName: 'Luna', pin: PIN, confirmPin: PIN },
  ]);
  expect(received(service, 'PUT account-settings')).toMatchObject([
    {
      businessType: 'restaurant',
      restaurantType: 'BBQ',
      restaurantName: 'Humo & Sal',
      emailId: 'ana@humo.test',
      address,
    },
  ]);
  // The terms are accepted on the screen before the taxes, yet their entry is the last one
  // written. An array match fixes the length too: a fourth write would fail, as would another
  // order.
  expect(received(service, 'PUT configuration')).toMatchObject([
    { parameter: 'Tax', value: '8.25' },
    { parameter: 'initialCash', value: '1200', storeId: 1 },
    { parameter: 'terms_and_conditions', value: '1', storeId: 1 },
  ]);
  // Both wizards see to a station and a drawer, and still there is one of each.
  expect(business).toMatchObject({
    stores: [{ storeName: 'Humo & Sal', mobileNumber: '+15755550199', address }],
    stations: [{ storeId: 1 }],
    drawers: [{ storeId: 1 }],
    acceptedPolicy: { version: business.policyVersion },
  });
  expect(service.requests.filter(({ path }) => path.includes('transition-status'))).toEqual([]);

  // After a reload the lock card comes straight away, so none of the finished stages may be asked
  // for again.
  await page.reload();
  await unlockRegister(page, PIN);
  await waitForTabs(page);
});

test('a new dispensary, on a phone, gets past three failures and its cutover to its first sale', async () => {
  const { service, app, page } = await openAppWithService({ size: 'phone', scheme: 'dark' });
  const { email, tenant } = testAccount('new', 'dispensary');
  // This failure has no limit and lasts until recover is called, whereas the one for the owner
  // setup is used up after a single request. The third failure is the wrong token in
  // connectRegulator.
  service.disturb({ kind: 'error', status: 400, only: /transition-status/ });
  service.disturb({ kind: 'error', status: 404, only: /^PUT user\/owner-setup/, times: 1 });

  await signInWithPassword(page, email);
  await setUpOwner(page);
  await page.getByRole('alert').getByText('Owner account setup is temporarily unavailable.').waitFor();
  // Both locators must match the same element, so this waits until the focus has moved to the PIN
  // field after the refusal.
  await field(page, 'Choose owner PIN').and(page.locator(':focus')).waitFor();
  await setUpOwner(page);
  await onboardDispensary(page);
  await acceptSetupTerms(page);
  // The percent sign must be dropped, giving 8.25. In the drawer cash 150,50 the comma is a
  // decimal sign, and the service is to receive 150.5.
  await fillIn(page, { 'Default tax rate (%)': '8.25%', 'Cannabis excise tax (%)': '13' });
  await fillIn(page, { 'Initial drawer cash': '150,50' });

  await page.getByRole('alert').getByText('Unable to check your DAV2I connection.').waitFor();
  expect(await button(page, 'Next setup step').isDisabled()).toBe(true);
  // The service has to be well again before the button is pressed, or the check would meet the
  // same error.
  service.recover();
  await button(page, 'Check DAV2I connection').click();
  await connectRegulator(page);
  await toggle(page, 'Prices include cannabis excise tax.').click();
  await finishSetup(page);
  await acceptPolicy(page);
  await cutOver(page);
  await declineProductImports(page);
  await openFirstRegister(page, 'Ana Luna');
  await unlockRegister(page, PIN);

  const cashier = cashierAt(page);
  await cashier.add('Mesa Sunrise 1g');
  await page.getByRole('tab', { name: /^Cart/ }).click();
  await cashier.attachGuest('Elena Montoya');
  await cashier.tenderCash('2000');
  const { orderId } = await cashier.finish();

  const orders = service.business(tenant).demo().orders;
  expect(orders.find(({ id }) => id === orderId)).toMatchObject({ paid: true, cashierName: 'Ana Luna' });
  // The sale must be reported as dispensed exactly once, under the id that the cashier saw.
  expect(received(service, `POST cannabis-compliance/orders/${orderId}/dispense`)).toHaveLength(1);
  expect(received(service, 'POST cannabis-compliance/admin/stores/1/rld/production-setup')).toHaveLength(2);
  // Both the stored entries and the failure reports are turned into one text, so the token is
  // found at any depth.
  expect(JSON.stringify([storedEntries(app, 'storage'), service.failureReports])).not.toContain(TEST_RLD_TOKEN);

  expect(received(service, 'PUT account-settings')).toMatchObject([
    { businessType: 'cannabis', restaurantType: null, address: '7 Mesa Road, Taos, NM, 87571' },
  ]);
  expect(received(service, 'PUT configuration')).toMatchObject([
    { parameter: 'Tax', value: '8.25' },
    { parameter: 'Excise Tax', value: '13' },
    { parameter: 'initialCash', value: '150.5' },
    { parameter: 'terms_and_conditions', value: '1' },
  ]);
  // Here only calls that succeeded count. A request without a status becomes NaN, which is not
  // below 300, and so drops out.
  const carriedOut = service.requests.filter(({ status }) => Number(status) < 300);
  expect(carriedOut.map(({ body }) => body)).toContainEqual({ name: 'taxIncluded', value: '1', storeId: 1 });
  expect(service.business(tenant).acceptedPolicy).not.toBeNull();
});

test('a half set up account takes up its first unfinished step at every start, and keeps its one store', async () => {
  const { service, page } = await openAppWithService();
  const { email, tenant } = testAccount('half-set-up');

  await signInWithPassword(page, email);
  await heading(page, 'What kind of restaurant?').waitFor();
  await page.reload();
  await onboardRestaurant(page);
  await page.reload();
  await heading(page, 'Setup Wizard').waitFor();
  await setUpRestaurant(page);
  await heading(page, 'Review Brivel legal terms').waitFor();
  await page.reload();
  await acceptPolicy(page);
  await heading(page, 'Welcome, Olivia Owner').waitFor();

  // Going through the stages with reloads must rename the store that was there, not add one: the
  // match accepts a single store with id 1.
  expect(service.business(tenant).stores).toMatchObject([{ id: 1, storeName: 'Humo & Sal' }]);
});

// The first value of each row only completes the title; the second decides whether reading the
// stores fails as well.
test.each([
  ['', false],
  [' that brings the first store', true],
])('a slow profile%s leaves the wizard as it was filled in', async (_, bringsStore) => {
  const { service, app, page } = await openAppWithService();
  if (bringsStore) service.disturb({ kind: 'error', status: 400, only: /^GET store$/ });
  // The five seconds leave time to type the business name before the profile arrives. The pattern
  // for the stores above ends in $, so it spares longer paths that begin the same way.
  service.disturb({ kind: 'slow', delayMs: 5000, only: /^GET user\/profile/ });
  await signInWithPassword(page, testAccount('half-set-up', 'dispensary').email);
  await button(page, 'Next').click();
  await field(page, 'Business name').fill('High Desert');

  // The owner's own database is opened once the profile has said who that is.
  await expect.poll(() => Object.keys(storedEntries(app, 'storage')).join(), PATIENTLY).toContain('brivel_owner_');
  await expect
    .poll(() => service.requests, PATIENTLY)
    .toContainEqual(expect.objectContaining({ path: expect.stringContaining('transition-status'), status: 200 }));
  // Read only after the owner's database exists and the status call has succeeded. Earlier, the
  // late answers could not yet have overwritten the field and the check would prove nothing.
  expect(await field(page, 'Business name').inputValue()).toBe('High Desert');
});

test('after an expired session the next business gets its own wizards and chooses its own register', async () => {
  const { service, app, page } = await openAppWithService();
  await signInWithPassword(page, testAccount('half-set-up').email);
  await onboardRestaurant(page);
  await setUpRestaurant(page);
  await acceptPolicy(page);
  await openFirstRegister(page, 'Olivia Owner');
  // Shows that there is something to remove: without it, the empty list expected after the expiry
  // could be empty from the beginning.
  expect(accountEntryNames(app)).toEqual(
    expect.arrayContaining(['active_drawer', 'brivel_ws_ready', 'brivel_mobile_setup_wizard_complete']),
  );

  service.expireSessions();
  await page.reload();
  await waitForLogin(page);
  // Polled, since the login screen may show before the entries are gone. The next account signs in
  // only afterwards.
  await expect.poll(() => accountEntryNames(app), PATIENTLY).toEqual([]);

  await signInWithPassword(page, testAccount('half-set-up', 'dispensary').email);
  await onboardDispensary(page);
  await acceptSetupTerms(page);
  // The taxes and the drawer cash are passed without typing anything.
  await nextSetupStep(page);
  await nextSetupStep(page);
  await finishSetup(page);
  await acceptPolicy(page);
  // count() does not wait, and on a page still loading it would be zero for the wrong reason. The
  // cashier's card shows that the choices are there; none may be selected already.
  await card(page, 'cashier', 'Olivia Owner').waitFor();
  expect(await page.getByRole('radio', { checked: true }).count()).toBe(0);
});

test('a 401 in a write whose failure the wizard passes over still leaves it unfinished for the next', async () => {
  const { service, app, page } = await openAppWithService();
  await signInWithPassword(page, testAccount('half-set-up').email);
  await onboardRestaurant(page);
  // Only one request gets the 401. The helper below still reaches the end of the wizard, and it is
  // afterwards that the login must appear.
  service.disturb({ kind: 'error', status: 401, only: /^GET station/, times: 1 });
  await setUpRestaurant(page);
  await waitForLogin(page);
  await expect.poll(() => accountEntryNames(app), PATIENTLY).toEqual([]);

  await signInWithPassword(page, testAccount('half-set-up', 'dispensary').email);
  // The second business must be asked for its details, which it would not be if the first one's
  // progress had been kept.
  await onboardDispensary(page);
});

test('a connection that comes and goes keeps the cashier at the register', async () => {
  const { service, page } = await openAppWithService();
  const { email, tenant } = testAccount('ready');
  // A shop has no till check, which would wait for the connection in front of the tabs.
  service.business(tenant).settings.businessType = 'RETAIL';
  await signInWithPin(page, email, CASHIER_PIN);
  await openFirstRegister(page, 'Carlos Cashier');
  await openPos(page);
  await waitForTabs(page);
  const waitForRegister = () => lockCard(page).waitFor();
  // The tabs may be in the document but hidden. Only their removal counts as the checks having
  // taken over the screen.
  const waitForChecks = () => page.getByRole('tablist', { includeHidden: true }).waitFor({ state: 'detached' });

  // The network returns, but is gone again before the service has answered the checks that this starts.
  service.disturb({ kind: 'silent' });
  await page.setConnected(false);
  await page.setConnected(true);
  await waitForChecks();
  await page.setConnected(false);
  await waitForRegister();

  // The same, where only the failing requests tell of the loss.
  await page.setConnected(true);
  await waitForChecks();
  service.recover();
  // The page stays connected as far as the browser knows, so the way back to the register has to
  // come from failed requests alone.
  service.disturb({ kind: 'unreachable' });
  await waitForRegister();

  // Marks the end of the log so far, so that a successful status call from before the outage
  // cannot satisfy the poll.
  const requestsBefore = service.requests.length;
  service.recover();
  await page.setConnected(true);
  await expect
    .poll(() => service.requests.slice(requestsBefore), PATIENTLY)
    .toContainEqual(expect.objectContaining({ path: expect.stringContaining('acceptance-status'), status: 200 }));
  await unlockRegister(page, CASHIER_PIN);
  await waitForTabs(page);
  // One sign-in has to last through all the losses of connection; a second would mean the cashier
  // had been sent back to the login.
  expect(received(service, 'POST authenticate')).toHaveLength(1);
});
