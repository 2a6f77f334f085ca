import { failure, heldReply, inTurn, scriptAppService, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import type { GoogleAddressSearchProps } from '@brivel/guests/views';
import type { CheckoutFieldView } from '@brivel/register';
import { act, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { button, isDisabled, PHONE, press, shows, showSale } from '../testing/show-sale';

const search = vi.hoisted(() => vi.fn<(props: GoogleAddressSearchProps) => null>(() => null));
vi.mock('@brivel/guests/views', () => ({ GoogleAddressSearch: search }));

const field = (id: number, fieldName: string, fields: Partial<CheckoutFieldView> = {}): CheckoutFieldView => {
  return { id, fieldName, fieldType: 'Text', required: false, numOnly: false, options: [], value: '', ...fields };
};
const DELIVERY = [field(1, 'Delivery Street'), field(2, 'Payment Mode')];
const optionsOf = (storeId: number) => `GET delivery/payment-options?storeId=${storeId}`;

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

test('on a phone the details unfold, and a box is ticked off in the stored list', async () => {
  const boxes = field(1, 'Extras', { fieldType: 'Checkbox', options: ['a', 'b', 'c'], value: ' a, b,, c ' });
  const { actions } = await showSale({ checkoutFields: [boxes] }, PHONE);
  await press(button('Order setup'));
  expect(shows('Extras')).toBe(false);
  await press(button('Edit order details'));
  await press(screen.getByRole('checkbox', { name: 'b', checked: true }));
  expect(actions.onCheckoutFieldChange.mock.calls).toEqual([['Extras', 'a,c']]);
});

test('a preorder’s form says how its date and time are written', async () => {
  await showSale({ checkoutFields: [field(1, 'Pickup Date'), field(2, 'Pickup Time')] });
  await press(button('Order setup'));
  expect([/2026-12-31/, /18:30/].map(shows)).toEqual([true, true]);
});

test('a picked address is written with its coordinates last, and its lookup holds back the charge', async () => {
  const { actions } = await showSale({ checkoutFields: DELIVERY });
  const charge = button('Charge');
  await press(button('Order setup'));
  expect(['Enter the delivery customer’s name.', 'Payment Mode'].map(shows)).toEqual([true, false]);
  const { onBusyChange, onSelect } = search.mock.lastCall?.[0] ?? expect.unreachable();
  act(() => onBusyChange?.(true));
  expect(isDisabled(charge)).toBe(true);

  const place = {
    street: '1 Elm',
    city: 'Taos',
    state: 'NM',
    postalCode: '87571',
    latitude: '36.4',
    longitude: '-105.5',
  };
  onSelect({ ...place, address: '', country: 'US' });
  expect(actions.onCheckoutFieldChange.mock.calls.map((call) => call.join('='))).toEqual([
    'Delivery Street=1 Elm',
    'Delivery City=Taos',
    'Delivery State=NM',
    'Delivery Postal Code=87571',
    'Delivery Latitude=36.4',
    'Delivery Longitude=-105.5',
  ]);
});

test('cash on delivery counts only on this store’s own answer, and a failed check can be tried again', async () => {
  const late = heldReply();
  scriptAppService({
    [optionsOf(3)]: late.reply,
    [optionsOf(4)]: inTurn(failure(400), { storeId: 4, cashOnDeliveryEnabled: true }),
  });
  const { change } = await showSale({ checkoutFields: DELIVERY, cashOnDelivery: true });
  await press(button('Order setup'));
  await change({ operatingStoreId: 4 });
  await act(() => late.release({ storeId: 3, cashOnDeliveryEnabled: true }));
  expect([isDisabled(button('Cash on delivery')), shows(/^Cash on delivery is unavailable/)]).toEqual([true, true]);
  await press(button(/Tap to retry/));
  await act(settle);
  expect([isDisabled(button('Cash on delivery')), shows(/^Cash on delivery is unavailable/)]).toEqual([false, false]);
});
