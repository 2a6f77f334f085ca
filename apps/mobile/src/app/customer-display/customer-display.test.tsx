/*
 * Tests the customer display from three sides: the settings flow against a scripted service, the
 * display's own unsigned requests, and the rendered link section and customer screen.
 * `openSettings` signs in, starts a flow and waits for its first load, so a test begins with
 * stations, displays and session already read. Replies are keyed by method and path, and a test
 * can override them or change them later through the returned `script`.
 */
import { Endpoint } from '@brivel/api';
import { failure, heldReply, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { render, screen } from '@testing-library/react';
import { expect, onTestFinished, test } from 'vitest';
import { CustomerDisplayPresentationRoot } from './screen/presentation-root';
import { customerDisplayRepository } from './service/display-repository';
import { LinkSection } from './settings/pairing-sections';
import { createDisplaySettingsFlow } from './settings/settings-flow';

const devicesAt = (station: number) => `GET customer-display/devices?storeId=3&stationId=${station}`;

async function openSettings(script: Script = {}, registerStationId: number | null = null) {
  await signInForTest();
  // Set before the flow starts, because the first load reads the register's station to choose
  // which one to open.
  setActiveCashierSession({ stationId: registerStationId });
  const service = scriptAppService({
    [`GET ${Endpoint.STATION_BY_STORE(3)}`]: [{ id: 7, stationName: 'Front' }, { id: 8 }],
    [devicesAt(7)]: [{ id: 1, stationId: 7 }],
    'GET customer-display/sessions/active?storeId=3&stationId=7': { sessionId: 's 1' },
    ...script,
  });
  const flow = createDisplaySettingsFlow();
  onTestFinished(flow.start());
  await settle();
  // Reads are left out, so a test sees just the requests that change something.
  const changes = () => service.requests.filter(({ method }) => method !== 'GET');
  return { flow, changes, script: service.script };
}

test('a typed code pairs a display with the first station; a refused one stays in the field', async () => {
  const { flow, changes } = await openSettings({ 'POST customer-display/pairing/ZZ/reject': failure(404, 'Unknown.') });
  // The code is put in capitals, stripped of spaces and the hyphen and cut to six characters:
  // "ABC1234" becomes "ABC123".
  flow.setPairingCode(' ab-c 1234');
  // Both calls start before either has an answer. The second finds the turn taken and returns, so
  // a single request goes out.
  await Promise.all([flow.approve(), flow.approve()]);
  expect(changes()).toMatchObject([
    {
      path: 'customer-display/pairing/ABC123/approve',
      body: { storeId: 3, stationId: 7, deviceName: 'Front', platform: 'mobile-admin' },
    },
  ]);
  expect(flow.getState()).toMatchObject({ pairingCode: '', busy: false, devices: [{ id: 1, active: true }] });

  flow.setPairingCode('zz');
  // The field is emptied only after the service accepts, so the refused code remains. Two
  // characters get this far because the flow asks for a non-empty code, while the full length is
  // checked by the buttons.
  await flow.reject();
  expect(flow.getState()).toMatchObject({ pairingCode: 'ZZ', error: 'Unknown.', busy: false });
});

// The columns are the register's station and the one expected to open. Station 9 is in the list
// but is of type MOBILE, and 10 is not in it, so both fall back to 7, the first.
test.each([
  ["the register's own station, whose ticket and tip a display there gets", 8, 8],
  ['the first one at a handheld, since nobody pairs a display with a phone', 9, 7],
  ["the first one where the register's own isn't listed", 10, 7],
])('the page opens with %s', async (_, registerStationId, opened) => {
  const stations = [{ id: 7 }, { id: 8 }, { id: 9, stationType: 'MOBILE' }];
  const { flow } = await openSettings({ [`GET ${Endpoint.STATION_BY_STORE(3)}`]: stations }, registerStationId);
  expect(flow.getState().stationId).toBe(opened);
});

test('an answer that is no list of stations is told, and leaves the page standing', async () => {
  const { flow } = await openSettings({ [`GET ${Endpoint.STATION_BY_STORE(3)}`]: { message: 'Welcome' } });
  expect(flow.getState()).toMatchObject({ stations: [], error: 'The stations could not be read.', loading: false });
});

test('a refresh shows what another station has paired since', async () => {
  const { flow, script } = await openSettings();
  // Changed after the first load, so the new list can appear only if `load` asks the service again
  // and does not reuse a kept reply.
  script[devicesAt(7)] = [{ id: 1 }, { id: 2 }];
  await flow.load();
  expect(flow.getState().devices).toMatchObject([{ id: 1 }, { id: 2 }]);
});

test("a slow station's displays never stand under the station that was chosen after it", async () => {
  const slow = heldReply();
  const { flow } = await openSettings({ [devicesAt(8)]: slow.reply });
  // Not awaited, since it can't finish before the held reply is released below.
  void flow.selectStation(8);
  await settle();
  await flow.selectStation(7);
  // The answer for station 8 arrives last, when station 7's load has already replaced it, and must
  // be dropped.
  await slow.release([{ id: 2 }]);
  expect(flow.getState()).toMatchObject({ stationId: 7, devices: [{ id: 1 }], loading: false });
});

test.each([
  [
    'https://pos.example.test/',
    7,
    /^https:\/\/pos\.example\.test\/#\/customer-display\?tenant=.+&storeId=3&stationId=7$/,
  ],
  ['https://pos.example.test/', null, 'Select a station to create a display link.'],
  ['', 7, 'The main app address is not configured in this build.'],
])('with the main app at "%s" and station %s, the link section says %s', async (address, stationId, text) => {
  testDevice.buildConfig.WEB_APP_URL = address;
  await signInForTest();
  render(<LinkSection stationId={stationId} />).getByText(text);
  expect(screen.queryAllByText(/#\/customer-display/)).toHaveLength(address && stationId ? 1 : 0);
});

test('a session is cleared only when that is confirmed', async () => {
  const { flow, changes } = await openSettings({ 'POST customer-display/sessions/s%201/clear': {} });
  for (const answer of ['Cancel', 'Clear']) {
    // Checked at the start of each round: in the second, it proves that "Cancel" sent nothing.
    expect(changes()).toEqual([]);
    const clearing = flow.clearSession();
    // The flow waits on the dialog, so the button has to be pressed before `clearing` is awaited.
    testDevice.dialogs[0]?.press(answer);
    await clearing;
  }
  expect([changes().length, flow.getState().session]).toEqual([1, null]);
});

test("a display's own requests carry nothing of the sign-in, and name only the status when they fail", async () => {
  await signInForTest();
  const service = scriptAppService({ 'GET customer-display/device/session?deviceToken=a%20b': failure(404) });
  await expect(customerDisplayRepository.fetchDeviceSession('a b')).rejects.toThrow(
    /^Customer display request failed \(404\)$/,
  );
  // Undefined comes from the branch for a 204 reply, which has no body to parse.
  expect(await customerDisplayRepository.submitTip({ mode: 'none' })).toBeUndefined();
  // An exact match on the headers: anything added from the sign-in above would fail it.
  expect(service.requests[1]?.headers).toEqual({ 'content-type': 'application/json' });
});

/**
 * `lineTotal` covers the whole line: two tacos are shown as $8.50, not $17.00.
 */
const line = {
  lineKey: 'a',
  quantity: 2,
  name: 'Taco',
  lineTotal: 8.5,
  modifiers: [{ name: 'Hot' }, { name: 'Lime' }],
};

// The third and fourth rows show that an approved payment counts when the snapshot carries it, not
// when the session's status alone says so. In the last row the items come to 18 of 22.73, and the
// remaining 4.73 gets a line of its own.
test.each([
  [null, 'Current OrderReview your orderBrivel$0.00ItemsWaiting for POS order updates.'],
  [
    { status: 'declined', snapshot: { orderTypeLabel: 'Pickup', totals: { total: 1234.5 }, lines: [line] } },
    'PickupPayment declinedBrivel$1,234.50Items2x TacoHot, Lime$8.50',
  ],
  [{ status: 'APPROVED', snapshot: { paymentStatus: '' } }, 'Current OrderReview your order'],
  [{ snapshot: { paymentStatus: 'APPROVED', totals: { total: 3, currency: 'EUR' } } }, 'Thank youThank youBrivel€3.00'],
  [
    { snapshot: { lines: [{ quantity: 1, name: 'Mug', lineTotal: 18 }], totals: { total: 22.73 } } },
    '1x Mug$18.00Tax, tip and discounts$4.73',
  ],
])('the customer sees %j as "%s"', (session, words) => {
  const { container } = render(<CustomerDisplayPresentationRoot session={session} />);
  expect(container.textContent).toContain(words);
});
