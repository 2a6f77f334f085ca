/*
 * Tests the customer part of the register: profile and flags, preferences, lounge, last order,
 * reorder and purchase history. Some tests drive the flows through `openSale`, others press
 * buttons on a rendered screen. The service is scripted by request line, so a test states what
 * each path answers and can check what was sent. Guest 70 in store 3 is the usual case, and guest
 * 71 stands for somebody else.
 */
import { brivelApi } from '@brivel/api';
import { failure, heldReply, inTurn, scriptAppService, settle } from '@brivel/api/testing';
import { cartLine } from '@brivel/payments/testing';
import { DEFAULT_POS_POLICY } from '@brivel/register';
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { alerts, answer, openSale } from '../testing/open-sale';
import { button, press, showSale, shows } from '../testing/show-sale';
import { guestView } from '../testing/views';
import { CustomerOrderHistoryModal } from './customer-order-history-modal';
import { isNativeHistoryItemSoldOut } from './history-orders';

/**
 * Both features are on, because the flow loads neither profile nor membership without them.
 */
const features = { ...DEFAULT_POS_POLICY.features, customerProfileEnhancements: true, loungeMembership: true };
const withAna = { selectedGuest: guestView(), posPolicy: { ...DEFAULT_POS_POLICY, features } };
const contextOf = (guestId: number) => `GET pos/customers/${guestId}/context?storeId=3`;
/**
 * Two flags show that the first is picked, and two preferences that a change to one leaves the
 * other.
 */
const ANAS = {
  flags: [{ flagCode: 'CHECK_ID' }, { flagCode: 'VIP' }],
  lastOrder: { id: 44, orderDetails: [{ productId: 4, quantity: 2 }] },
  productPreferences: [
    { productId: 4, sentiment: 'FAVORITE' },
    { productId: 5, sentiment: 'DISLIKE' },
  ],
};

test('only the first flag is shown, and a preference replaces that of its product', async () => {
  const { customer } = (await openSale(withAna, { [contextOf(70)]: ANAS })).sale;
  expect(customer.getState().flag?.flagCode).toBe('CHECK_ID');
  customer.acknowledgeFlag();
  // The replaced entry moves to the end, hence product 5 before 4 in the expected list.
  await customer.setPreference(4, 'NEUTRAL');
  expect(customer.getState()).toMatchObject({
    flag: null,
    context: { productPreferences: [{ productId: 5 }, { productId: 4, sentiment: 'NEUTRAL' }] },
  });
});

test('nothing that answers late for one guest shows under the next', async () => {
  // Guest 70's context is held back until guest 71 is on the ticket.
  const late = heldReply();
  const { sale, change } = await openSale(withAna, { [contextOf(70)]: late.reply, [contextOf(71)]: { orderCount: 1 } });
  const member = { status: 'ACTIVE', tier: '', currentPeriodSpendCents: 0, minimumSpendCents: 0, visitCount: 1 };
  vi.spyOn(brivelApi.posPolicy, 'checkInLoungeMember').mockResolvedValue(member);
  sale.customer.openHistory();
  // Both saves start under guest 70 and are awaited after the change, so their replies find the
  // visit ended.
  const saves = [sale.customer.checkInLounge(), sale.customer.setPreference(4, 'FAVORITE')];
  await change({ selectedGuest: guestView({ id: 71 }) });
  await Promise.all([...saves, late.release(ANAS)]);
  // The order count of 1 is guest 71's own. No flag, membership or preference of guest 70 has come
  // through, and the history has closed with the change.
  expect(sale.customer.getState()).toMatchObject({
    context: { orderCount: 1, productPreferences: [] },
    flag: null,
    membership: null,
    loading: false,
    historyOpen: false,
  });
});

test('a member whose membership could not be read is not started anew', async () => {
  const LOUNGE = 'pos/customers/70/lounge-membership';
  // A 400 is swallowed by the first load, so the state looks the same as for a guest without
  // membership.
  const { sale, service } = await openSale(withAna, { [`GET ${LOUNGE}?storeId=3`]: failure(400) });
  expect(sale.customer.getState().membership).toBeNull();
  // The read now succeeds. Activation reads again before it saves, and so finds the GOLD
  // membership and keeps it.
  service.script[`GET ${LOUNGE}?storeId=3`] = { status: 'ACTIVE', tier: 'GOLD' };
  await sale.customer.activateLounge();
  expect(sale.customer.getState().membership?.tier).toBe('GOLD');

  // A 404 does mean that there is none, so this time the save goes out.
  Object.assign(service.script, { [`GET ${LOUNGE}?storeId=3`]: failure(404), [`PUT ${LOUNGE}`]: { status: 'ACTIVE' } });
  await sale.customer.activateLounge();
  // One PUT over both activations proves that the first sent none.
  expect(service.sent().filter((call) => call.startsWith('PUT'))).toEqual([`PUT ${LOUNGE}`]);
});

test('the last order comes back as the guest had it, on a filled ticket once that is confirmed', async () => {
  const guacamole = { id: 7, addOnName: 'Guacamole', addOnPrice: 2 };
  const options = { productVariantGroups: [], productAddOnList: [guacamole], productAddOnGroups: [] };
  const addOns = [{ addOnId: 7, quantity: 1 }];
  // Quantity, message and add-on of the old line must all come back on the new one.
  const tacos = { productId: 4, quantity: 6, productMessage: 'Peanut allergy', addOns };
  scriptAppService({
    [contextOf(70)]: ANAS,
    'GET order/admin/44': { id: 44, customerId: 70, orderDetails: [tacos] },
    'GET product/4/pos-detail': { id: 4, name: 'Taco', basePrice: 4, ...options },
    'GET product/4/pos-modifiers': { id: 4, modifierGraphIncluded: true, ...options },
  });
  // The ticket starts empty, so the first round adds without a question.
  const { actions, change } = await showSale({ ...withAna, ticketCart: [] });
  const added = {
    productId: 4,
    quantity: 6,
    lineNote: 'Peanut allergy',
    addons: [{ name: 'Guacamole', unitPrice: 2 }],
  };
  // Goes the way a user does: the setup, then the customer's sheet, then its button.
  async function addLastOrder(): Promise<void> {
    await press(button('Order setup'));
    await press(button('Previous orders & preferences'));
    await press(button('Add available items'));
  }
  await addLastOrder();
  expect(actions.onProductDetailConfirmCart.mock.calls).toMatchObject([[[added]]]);
  expect(screen.queryByRole('dialog', { name: 'Customer history' })).toBeNull();

  // With a line on the ticket the same steps must ask first.
  await change({ ticketCart: [cartLine()] });
  await addLastOrder();
  await act(() => answer('Cancel'));
  expect(actions.onProductDetailConfirmCart).toHaveBeenCalledOnce();
  // The sheet stayed open after "Cancel", so its button can be pressed again without the way
  // there.
  await press(button('Add available items'));
  await act(() => answer('Add items'));
  expect(alerts()).toEqual([]);
  // The second call carries the whole cart, with the existing line "a" ahead of the added one.
  expect(actions.onProductDetailConfirmCart.mock.calls.slice(1)).toMatchObject([[[{ lineId: 'a' }, added]]]);
});

test('a reorder is refused during a payment, and the way to an order leaves no sheet open', async () => {
  const { sale, parts, service } = await openSale({ selectedGuest: guestView() });
  // An open cash tender counts as a payment under way.
  sale.payment.openCashTender();
  await sale.reorder.reorder(44);
  // The empty request list shows that the refusal comes before the order is fetched.
  expect([alerts(), service.requests]).toEqual([[expect.stringContaining('Could not reorder')], []]);

  // Setup and history are both opened first, so that `openOrder` has two sheets to close.
  sale.openSetup('ticket');
  sale.customer.openHistory();
  sale.openOrder(44);
  expect([sale.getState().setupAt, sale.customer.getState().historyOpen]).toEqual([null, false]);
  expect(parts.openOrder).toHaveBeenCalledWith(44);
});

/**
 * Called without a number, it gives a product whose stock is unknown.
 */
const stock = (rldAvailableQuantity?: number) => ({
  productCannabisModel: { barcodeId: 7001, rldInventoryId: 1, rldAvailableQuantity },
});

// A line is matched by barcode, whether text with spaces or a number, on the line or in its
// cannabis record. It is sold out if the matching products all have 0. One with 2 left, one of
// unknown stock, no match at all or a line without barcode each make it false.
test.each([
  [{ barcodeId: ' 7001 ' }, [stock(0), stock(0)], true],
  [{ productCannabis: { barcodeId: 7001 } }, [stock(0), stock(2)], false],
  [{ barcodeId: '7001' }, [stock(0), stock()], false],
  [{ barcodeId: '7002' }, [stock(0)], false],
  [{ productId: 4 }, [stock(0)], false],
])('%j against %j is sold out: %s', (line, catalog, isSoldOut) => {
  expect(isNativeHistoryItemSoldOut(line, catalog)).toBe(isSoldOut);
});

test("the history is tried again, lists the newest first, and shows no other guest's order", async () => {
  // Order 1 has no date and so comes last, with "Date unavailable". The entry with the text id "3"
  // and no amount is left out of the list.
  const orders = [
    { id: 1, totalAmount: 5 },
    { id: 2, orderDate: '2026-01-02T10:00:00Z', totalAmount: 7.5 },
    { id: '3' },
  ];
  // The first read of the list fails and the second succeeds. Order 1 is in guest 70's list, but
  // its details name guest 71.
  scriptAppService({
    'GET order/getByCustomerId/70': inTurn(failure(403), orders),
    'GET order/admin/1': { id: 1, customerId: 71 },
    'GET order/admin/2': { id: 2, customerId: 70, orderDetails: [{ productName: 'Taco', quantity: 2 }] },
  });
  const onReorder = vi.fn();
  render(
    <CustomerOrderHistoryModal
      guest={guestView()}
      storeId={3}
      currencyCode="?"
      onClose={vi.fn()}
      onReorder={onReorder}
    />,
  );
  // Lets the failed first read arrive, as the retry button depends on it.
  await act(settle);
  await press(button('Retry purchase history'));
  expect(screen.getAllByText(/^Order #/).map(({ textContent }) => textContent)).toEqual(['Order #2', 'Order #1']);
  // The total is 5 + 7.5, from the two listed orders.
  expect([shows('$12.50'), shows('Date unavailable')]).toEqual([true, true]);

  // Details that belong to another guest are treated as a failed load and not shown.
  await press(button('View order 1'));
  expect(shows('Order couldn’t load')).toBe(true);
  await press(button('← Back to purchase history'));
  await press(button('View order 2'));
  expect(shows('2 × Taco')).toBe(true);
  // The sheet hands on the order's id and leaves the reorder itself to its owner.
  await press(button('Reorder order 2'));
  expect(onReorder).toHaveBeenCalledWith(2);
});
