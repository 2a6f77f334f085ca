/*
 * Renders the whole sale screen from a staged view and works it as a cashier would, finding
 * controls by their accessible names. `showSale` returns the mocked register actions and `change`,
 * which hands the screen new view fields; since the actions do nothing by themselves, a test plays
 * the register's answer through `change`. The size of the window chooses between the phone with
 * its tabs and the tablet without them. A bare `button(...)` or `getBy...` call is a check too, as
 * it throws when nothing matches.
 */
import { heldReply, scriptAppService } from '@brivel/api/testing';
import { lockNativeRegister, unlockNativeRegister } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import type { CashConfirmation, RestaurantPosViewModel } from '@brivel/register';
import { POS_VIRTUAL_CATEGORY_KEYPAD, POS_VIRTUAL_CATEGORY_PACK_DEALS } from '@brivel/sale-rules';
import { act, fireEvent, screen, within } from '@testing-library/react';
import { DeviceEventEmitter, Dimensions, type ScaledSize } from 'react-native';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { button, isDisabled, PHONE, press, setWindowSize, shows, showSale, TABLET } from '../testing/show-sale';
import { complianceView, guestView, registerView, sessionView } from '../testing/views';

// The core keeps its state from one test to the next, so it is cleared before the sign-in and not
// after it.
beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

const tab = (name: string) => screen.getByRole('tab', { name });
const { checkout } = registerView();
/**
 * The totals agree with the staged checkout: 20 tendered for 10.8 leaves 9.2.
 */
const SOLD: CashConfirmation = {
  orderId: 8,
  method: 'cash',
  totalDue: 10.8,
  cashTendered: 20,
  changeDue: 9.2,
  canPrintReceipt: true,
  printingReceipt: false,
  receiptStatusMessage: null,
  labelLines: [],
};

test('a half-typed amount outlasts a change of pane and a turn of the device', async () => {
  const { actions } = await showSale({ selectedCategoryId: POS_VIRTUAL_CATEGORY_KEYPAD }, PHONE);
  // The digits fill up from the cents: 45 typed on the phone and a 0 on the tablet make 450, which
  // is added as 4.5. A keypad that lost its state on the way would add nothing like it.
  for (const key of '45') fireEvent.click(button(key));
  await press(tab('Cart (1)'));
  expect(screen.queryByRole('button', { name: '+ Add to Cart' })).toBeNull();
  await press(tab('Products'));
  setWindowSize(TABLET);
  expect(screen.queryByRole('tab')).toBeNull();
  fireEvent.click(button('0'));
  await press(button('+ Add to Cart'));
  expect(actions.onAddCustomProduct.mock.calls).toEqual([[4.5]]);
  // Adding empties the amount, and an empty amount can't be added again.
  expect(isDisabled(button('+ Add to Cart'))).toBe(true);
});

test('an open order setup waits for the one who left it, and for nobody else', async () => {
  // Cashier 1 is at the register before the setup is opened, so it is theirs to come back to.
  unlockNativeRegister('desk', 1);
  await showSale({}, PHONE);
  await press(button('Order setup'));
  // The order matters: cashier 1 must find the setup still open first, since it is gone once
  // cashier 2 has unlocked the register.
  for (const [cashierId, isOpen] of [[1, true] as const, [2, false] as const]) {
    act(() => lockNativeRegister());
    act(() => unlockNativeRegister('desk', cashierId));
    expect(screen.queryByRole('dialog', { name: 'Order setup' }) !== null).toBe(isOpen);
  }
});

test('a restaurant sees at every size that device work needs review', async () => {
  await showSale();
  const sizes = [
    [1280, 800],
    [1280, 690],
    [1024, 600],
    [800, 600],
    [411, 690],
    [390, 820],
    [844, 390],
    [640, 360],
  ] as const;
  // Counts at each size instead of asking whether the text is there: 0 would hide the warning in
  // one layout, and 2 would show it twice.
  const timesSeen = sizes.map(([width, height]) => {
    setWindowSize(width, height);
    return screen.queryAllByText('Device work needs review').length;
  });
  expect(timesSeen).toEqual(sizes.map(() => 1));
});

test('the keypad ignores a ninth digit', async () => {
  await showSale({ selectedCategoryId: POS_VIRTUAL_CATEGORY_KEYPAD });
  const nine = button('9');
  // Eight nines read as $999999.99 and the ninth changes nothing. Deleting one digit then leaves
  // seven, $99999.99; had the ninth been kept unseen, the amount would not shrink.
  for (let digit = 0; digit < 9; digit++) fireEvent.click(nine);
  screen.getByText('$999999.99');
  fireEvent.click(button('Delete last digit'));
  screen.getByText('$99999.99');
});

test('only active deals are offered, each with its price an item', async () => {
  const deal = { id: 4, name: 'Three tacos', fixedPrice: 10, requiredQuantity: 3, active: true };
  const packDeals = [deal, { ...deal, id: 5, name: 'Ended', active: false }];
  const { actions } = await showSale({ selectedCategoryId: POS_VIRTUAL_CATEGORY_PACK_DEALS, packDeals });
  // The price an item is the fixed price over the quantity, 10 / 3, shown as $3.33.
  await press(screen.getByText('3 items @ $3.33 each'));
  expect(actions.onSelectPackDeal).toHaveBeenCalledWith(4);
  expect(shows('Ended')).toBe(false);
});

test('a refusal is seen once, with the setup closed or open; a blocked cannabis cart is not among them', async () => {
  const { change } = await showSale({ error: 'Do not retake payment.' });
  // `getByRole` also throws when it finds two, so this shows that there is a single alert.
  expect(screen.getByRole('alert').textContent).toBe('Do not retake payment.');
  await press(button('Order setup'));
  // The open setup may show the refusal in its own place, but then the register behind it must not
  // repeat it.
  expect(screen.getAllByText('Do not retake payment.')).toHaveLength(1);
  await press(button('Close order setup'));
  // The error has the same words as the blocked message of the compliance view, and in that case
  // it isn't shown as a refusal.
  await change({
    error: 'Over the limit.',
    cannabisCompliance: complianceView({}, { blockedMessage: 'Over the limit.' }),
  });
  expect(shows('Over the limit.')).toBe(false);
});

test('above a phone’s keyboard, where the header has gone, a refusal is seen as well', async () => {
  await showSale({ error: 'This product is out of stock.' }, PHONE);
  // A browser has no on-screen keyboard, so its event is sent by hand, with a height of 300.
  act(() => DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { height: 300 } }));
  expect(screen.queryByRole('button', { name: 'Order setup' })).toBeNull();
  expect(screen.getByRole('alert').textContent).toBe('This product is out of stock.');
});

test('a phone tells beside Charge what is missing, and returns to the products once the ticket has gone', async () => {
  const car = { id: 1, fieldName: 'Car', fieldType: 'Text', required: true, numOnly: false, options: [], value: '' };
  const { change } = await showSale({ checkoutReady: false, selectedOrderTypeId: 1, checkoutFields: [car] }, PHONE);
  // The hint is itself the way to what is missing: pressing it opens the setup with the field for
  // the car.
  await press(button('Car is required.'));
  screen.getByRole('textbox', { name: 'Car' });
  await press(button('Close order setup'));
  await press(tab('Cart (1)'));
  button('Car is required.');

  // The ticket goes while the cart is open. An empty cart has nothing to show on a phone, so the
  // products return, with the kitchen button in the bar.
  await change({ ticketCart: [], cart: [], cartItemCount: 0, canSendToKitchen: true });
  expect(tab('Products').getAttribute('aria-selected')).toBe('true');
  button('Send to kitchen');
});

test('on a phone that is low for its letters, the products get the room of the bar with Charge', async () => {
  let fontScale = 1;
  const enlarge = ({ window }: { window: ScaledSize }) => void Object.assign(window, { fontScale });
  // Ahead of the screen's own listeners, since a browser's text size is always 1.
  const enlarging = Dimensions.addEventListener('change', enlarge);
  onTestFinished(() => enlarging.remove());
  const { change } = await showSale({}, PHONE);
  // Width, height, font scale, and whether Charge is shown. At 360 by 640 the bar goes at a scale
  // of 1.3, yet ten points more height keep it even at 2. In the low, wide windows it goes without
  // enlarged letters as well.
  const sizes = [
    [360, 640, 1.3, false],
    [360, 640, 2, false],
    [360, 640, 1, true],
    [360, 650, 2, true],
    [640, 640, 1.3, true],
    [640, 360, 1, false],
    [640, 450, 0.85, false],
  ] as const;
  const seen = sizes.map(([width, height, size]) => {
    // Must be set before the resize, whose event carries it to the screen.
    fontScale = size;
    setWindowSize(width, height);
    return [width, height, size, screen.queryByRole('button', { name: 'Charge' }) !== null];
  });
  expect(seen).toEqual(sizes);

  // The first size at which Charge gave way, now with an empty cart that can go to the kitchen.
  fontScale = 1.3;
  setWindowSize(360, 640);
  await change({ ticketCart: [], cart: [], cartItemCount: 0, canSendToKitchen: true });
  // Nobody looks for it in an empty cart, and the cook would never hear of the order.
  button('Send to kitchen');
});

test('an order that was left behind is named through the next sale, with the way to it', async () => {
  const { ticketCart, cart } = registerView();
  const empty = { ticketCart: [], cart: [], cartItemCount: 0 };
  const { change, parts } = await showSale({ latestOrderId: 41 }, PHONE);
  const hint = 'Order #41 stays open under Orders.';
  // The register names the left order along with the emptied ticket, and the hint appears at once.
  await change({ ...empty, leftOrderId: 41 });
  button(hint);
  // The register has forgotten the order by now. The hint still stands beside the new sale, so the
  // screen has to remember it by itself.
  await change({ ticketCart, cart, cartItemCount: 1, latestOrderId: null, leftOrderId: null });
  await press(button(hint));
  expect(parts.openOrder).toHaveBeenCalledWith(41);
  expect(shows(hint)).toBe(false);
  // The second order is never opened. Its hint lasts through one sale and goes when that ticket is
  // emptied in turn.
  await change({ ...empty, leftOrderId: 42 });
  await change({ ticketCart, cart, cartItemCount: 1, leftOrderId: null });
  await change(empty);
  expect(shows(/stays open/)).toBe(false);
});

test('a dispensary always says whom it sells to, and one tap leads to the search for a guest', async () => {
  const session = { ...registerView().session, businessType: 'cannabis' };
  const { change } = await showSale({ session, cannabisCompliance: complianceView() }, PHONE);
  // Without a guest the strip still shows, and it leads straight to the search in the setup.
  await press(button(/Choose a guest/));
  screen.getByRole('searchbox', { name: 'Search guest by name or phone' });
  await press(button('Close order setup'));
  // The charge sheet covers the register, so it has to name the guest as well.
  await change({ selectedGuest: guestView({ displayName: 'Ana Ruiz' }), chargeStep: 'method' });
  expect(screen.getByRole('dialog').textContent).toContain('Sale for Ana Ruiz');
  await change({ chargeStep: null });
  button(/Sale for.*Ana Ruiz.*Adult use/);
});

test('a shop names its guest, and nobody while it has none', async () => {
  const session = { ...registerView().session, businessType: 'retail' };
  const { change } = await showSale({ session }, PHONE);
  // Unlike the dispensary, a shop without a guest shows no strip at all.
  expect(shows('Sale for')).toBe(false);
  await change({ selectedGuest: guestView({ displayName: 'Ana Ruiz' }) });
  // The label and the name are separate texts, and `textContent` joins them without a space.
  expect(button(/^Sale for/).textContent).toBe('Sale forAna Ruiz');
});

test('Test Mode is marked on the register, the charge sheet and the confirmation', async () => {
  const { change } = await showSale({ testMode: true });
  const marks = () => screen.getAllByText('TEST MODE').length;
  // One mark on the register. The sheet and the confirmation each add their own while the register
  // stays behind them, hence 2 in both later counts.
  expect(marks()).toBe(1);
  await change({ chargeStep: 'method' });
  expect(marks()).toBe(2);
  await change({ chargeStep: null, cashConfirmation: SOLD });
  expect(marks()).toBe(2);
});

test('the setup opens when the session is lost, and stays closed once it was closed', async () => {
  const { change } = await showSale();
  await change({ workspaceSession: sessionView({ status: 'missing_token', tokenConfigured: false }) });
  screen.getByText('Status: missing_token | Token: missing');
  await press(button('Close order setup'));
  // Any other change renders the screen again while the session is still lost. The setup must open
  // on the loss itself, or it could never be kept closed.
  await change({ message: 'Anything else changed.' });
  expect(shows('Cashier Session')).toBe(false);
});

test('Charge checks once, then leads through the tender to the register; no wait covers a payment', async () => {
  const { actions, change } = await showSale();
  const preflight = heldReply();
  // The check stays open until the test releases it, and only a released `true` lets the charge go
  // on.
  actions.onPreflightCharge.mockImplementation(async () => (await preflight.reply()) === true);
  const charge = button('Charge');
  // The second press falls into the running check and must not start another.
  fireEvent.click(charge);
  await press(charge);
  expect(actions.onPreflightCharge).toHaveBeenCalledTimes(1);
  screen.getByText('Calculating total…');
  // A failed check clears the wait and opens nothing, so Charge can be pressed again.
  await act(() => preflight.release(false));
  expect(screen.queryByRole('dialog')).toBeNull();

  await press(charge);
  await act(() => preflight.release(true));
  // The register is busy while the cashier is already in the charge sheet. The wait may not cover
  // it, and the message is seen twice, on the register and in the sheet.
  await change({ status: 'loading', message: 'Offline: cash only.' });
  expect([shows('Saving your order…'), screen.getAllByText('Offline: cash only.').length]).toEqual([false, 2]);
  await press(button(/^Pay with cash/i));
  await press(button(/^Exact/i));
  await press(button('Submit cash payment'));
  expect(actions.onPrepareCashCheckout.mock.calls).toEqual([[{ cashTendered: checkout.total, changeDue: 0 }]]);
  // The status is still "loading", but now that the payment is handed over the wait may be shown.
  screen.getByText('Saving your order…');
});

test('the search field keeps the keyboard while its products are on their way', async () => {
  const { change } = await showSale();
  const search = screen.getByRole('searchbox');
  act(() => search.focus());
  // A dialog would take the focus from the field in the middle of typing, so a search must run
  // without one.
  await change({ status: 'loading', reading: 'shelf' });
  expect([screen.queryByRole('dialog'), document.activeElement]).toEqual([null, search]);
  // A category that the device hasn't yet covers the register, and saves nothing.
  await change({ status: 'loading', reading: 'store' });
  expect([shows('Loading…'), shows('Saving your order…')]).toEqual([true, false]);
});

/**
 * Reads the labelled rows of the checkout in the order of the screen. "Tax included in prices" has
 * no colon, so the pattern lets it in by its first word.
 */
const sums = () =>
  within(screen.getByRole('group', { name: 'Checkout' }))
    .getAllByLabelText(/: |^Tax /)
    .map((row) => row.getAttribute('aria-label'));

test.each<[string, Partial<RestaurantPosViewModel>, string[]]>([
  ['no deductions', {}, ['Subtotal: $10.00', 'Tax: $0.80', 'Tip: $0.00', 'Total: $10.80']],
  [
    'all of them',
    {
      checkout: { ...checkout, subtotal: 1200, cartDiscount: 2, exciseTax: 1.2, promoDiscount: 3, loyaltyDiscount: 1 },
    },
    [
      'Subtotal: $1200.00',
      'Discount (Cart): -$2.00',
      'Tax: $0.80',
      'Excise: $1.20',
      'Tip: $0.00',
      'Coupon: -$3.00',
      'Reward: -$1.00',
      'Total: $10.80',
    ],
  ],
  [
    'tax in the prices',
    { taxIncludedPricing: true, checkout: { ...checkout, tax: 0 } },
    ['Subtotal: $10.00', 'Tax included in prices', 'Tip: $0.00', 'Total: $10.80'],
  ],
  [
    'exempt, though it is in the prices',
    { taxIncludedPricing: true, checkout: { ...checkout, tax: 0, taxExempt: true } },
    ['Subtotal: $10.00', 'Tax (exempt): $0.00', 'Tip: $0.00', 'Total: $10.80'],
  ],
])('the sums with %s', async (_, fields, rows) => {
  await showSale(fields);
  expect(sums()).toEqual(rows);
});

// Saving and charging are separate matters: without a payment option, or with a checkout that
// isn't ready, Charge is disabled and the ticket can still be saved. The label depends on whether
// an order exists already and on cash on delivery.
test.each<[Partial<RestaurantPosViewModel>, string, boolean]>([
  [{}, 'Save Ticket', true],
  [{ latestOrderId: 8, paymentOptions: [] }, 'Update Ticket', false],
  [{ latestOrderId: 8, cashOnDelivery: true, checkoutReady: false }, 'Save Cash on Delivery', false],
])('%o is saved by "%s"; it may be charged, also from the products of a phone: %s', async (fields, save, mayCharge) => {
  const { actions } = await showSale(fields, PHONE);
  // Checked here on the products pane and again in the cart, since each pane has a Charge button
  // that must agree with the other.
  expect(isDisabled(button('Charge'))).toBe(!mayCharge);
  await press(tab('Cart (1)'));
  expect(isDisabled(button('Charge'))).toBe(!mayCharge);
  await press(button(save));
  expect(actions.onSaveTicket).toHaveBeenCalledOnce();
});

// A bare number gets the word "Table" in front, while "booth 2" stands as it is. "Tableside"
// begins with the same letters but isn't taken for a label that already says "Table".
test.each([
  [null, 'Choose a table'],
  ['5', 'Table 5'],
  ['booth 2', 'booth 2'],
  ['Tableside', 'Table Tableside'],
])('the table %s reads "%s"', async (label, place) => {
  // With null there is no table in the list, so the selected id 1 finds nothing and the cashier is
  // asked to choose.
  const tables = label ? [{ id: 1, label, seats: 4, roomId: 0, status: 'occupied' as const }] : [];
  await showSale({ tables, selectedTableId: 1, latestOrderId: 42 });
  await press(button(`Current check: ${place}, order 42, 1 item. Edit order setup.`));
  screen.getByText('Dining Room');
});
