import { heldReply, settle } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { createFakeCardReader, testDevice } from '@brivel/device/testing';
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { post, showShell, takeReplies } from '../testing/shown-shell';

const PAYMENT = { mode: 'card_present', storeId: 3, orderId: 44, amountCents: 1500, locationId: 'tml_1' };
const RECORD = 'POST order/payment/paid/card-reader/44/pi_7';
const STATIONS = 'GET station/store/3';
const CARD_SERVICE = {
  'GET order/admin/44': { id: 44 },
  'GET payment-gateway/client/stripe/connection_token/3': { secret: 'pst_1' },
  'POST payment-gateway/client/stripe/client_secret/3': { clientSecret: 'pi_7_secret_x' },
  [RECORD]: {},
};

function attachReader() {
  const reader = (testDevice.cardReader = createFakeCardReader());
  reader.intents.set('pi_7', { id: 'pi_7', status: 'requiresPaymentMethod', amount: 1500, currency: 'usd' });
  return reader;
}

test.each<[string, number, () => unknown]>([
  ['the page waits', 25_000, () => undefined],
  ['staff go on at the device’s own register', 25_000, () => setActiveCashierSession({ cashierId: 7, stationId: 5 })],
  ['the line is worse still', 50_000, () => undefined],
])('a charged card whose answer was lost is on its order within a minute while %s', async (_, after, goOn) => {
  vi.useFakeTimers();
  const reader = attachReader();
  const service = await showShell(CARD_SERVICE);
  const wait = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
  reader.before = (name) =>
    /confirm|retrieve/.test(name) && reader.calls.some((call) => call.name === 'confirmPaymentIntent')
      ? { code: 'REQUEST_TIMED_OUT', message: 'The request timed out.' }
      : undefined;
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'a');
  expect(takeReplies()).toMatchObject([{ type: 'TERMINAL_PAYMENT_ERROR', requestId: 'a' }]);
  act(() => void goOn());

  await wait(after - 5000);
  reader.before = () => undefined;
  reader.intents.set('pi_7', { id: 'pi_7', status: 'succeeded' });
  expect(service.sent()).not.toContain(RECORD);
  await wait(5000);
  expect(service.sent().filter((request) => request === RECORD)).toHaveLength(1);
});

test.each([
  ['is recording', false],
  ['has just recorded', true],
])('a card that the device %s when the page tries it again is not recorded by the page too', async (_, isRecorded) => {
  vi.useFakeTimers();
  const reader = attachReader();
  const held = heldReply();
  const service = await showShell({ ...CARD_SERVICE, [RECORD]: held.reply });
  reader.before = (name) =>
    name === 'confirmPaymentIntent' ? { code: 'REQUEST_TIMED_OUT', message: 'The request timed out.' } : undefined;
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'a');
  takeReplies();
  reader.intents.set('pi_7', { id: 'pi_7', status: 'succeeded' });
  await act(() => vi.advanceTimersByTimeAsync(10_000));

  await post('START_TERMINAL_PAYMENT', { ...PAYMENT, clientSecret: 'pi_7_secret_x' }, 'b');
  if (isRecorded) await act(() => held.release({}));
  fireEvent.click(screen.getByRole('button', { name: 'Done' }));
  await act(settle);
  expect(takeReplies()).toMatchObject([{ type: 'TERMINAL_PAYMENT_ERROR', requestId: 'b' }]);
  if (!isRecorded) await act(() => held.release({}));
  await act(() => vi.advanceTimersByTimeAsync(600_000));
  expect(service.sent().filter((request) => request === RECORD)).toHaveLength(1);
});

test.each([
  ['the reader of the page’s station', 4, { id: 4, stationName: 'Bar' }, 'Bar'],
  ['the reader of the device’s station, when the page names none', null, { id: 4, stationName: 'Bar' }, 'Door'],
])('the page’s card goes to %s', async (_, stationId, station, label) => {
  const reader = attachReader();
  reader.readers = ['Kitchen', 'Door', 'Bar'].map((name) => ({
    deviceType: 'stripeS700',
    serialNumber: name,
    label: name,
  }));
  await showShell({ ...CARD_SERVICE, [STATIONS]: [{ id: 5, stationName: 'Door' }, station] });
  await post('WEB_SESSION_UPDATED', { tenantSlug: 'acme', token: 'test-token', selectedStoreId: 3, stationId });
  act(() => void setActiveCashierSession({ stationId: 5, stationName: 'Door' }));
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'a');
  await act(settle);
  expect(reader.connected).toMatchObject({ label });
});
