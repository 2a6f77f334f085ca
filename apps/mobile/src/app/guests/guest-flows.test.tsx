import { failure, heldReply, inTurn, scriptAppService, settle, shown, type Script } from '@brivel/api/testing';
import { cachedGuests, cacheGuests, mapGuests } from '@brivel/catalog';
import { authStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import {
  clearPendingGuestHandoffs,
  consumePendingGuestForPos,
  consumePendingGuestUpdateForPos,
  formFromGuest,
} from '@brivel/guests';
import { answeringDialogs } from '@brivel/offline/testing';
import { licenseText } from '@brivel/peripherals/testing';
import type { GuestRecord } from '@brivel/records';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createGuestDetailsFlow } from './details/guest-details-flow';
import { createGuestFormFlow } from './form/guest-form-flow';
import type { GuestNavigation } from './frame/guest-navigation';
import { deletedGuests, deleteGuest } from './guest-book';
import { createOrderHistoryFlow } from './history/order-history-flow';
import { createIdScannerFlow } from './id-scanner/id-scanner-flow';
import { createGuestListFlow } from './list/guest-list-flow';

const ADDRESS = { id: 70, customerType: 'Recreational', street: '12 Hidden Hills Rd', city: 'Taos', state: 'NM' };
const ANA: GuestRecord = {
  id: 7,
  firstName: 'Ana',
  lastName: 'Middleton',
  mobileNumber: '5055550100',
  dateOfBirth: Date.UTC(1990, 0, 15, 12),
  dateOfBirthUnit: 'MILLIS',
  licenceNumber: 'T0001234',
  userOtherInfoModel: ADDRESS,
};
const PATIENT = { ...ANA, userOtherInfoModel: { ...ADDRESS, customerType: 'Medical', mmjStateIDNumber: 'M1' } };

/** For how long a guest's record and a page of them may come from the client's cache. */
const CACHED_MS = 5001;

const go = {
  back: vi.fn(),
  leaveGuest: vi.fn(),
  toForm: vi.fn(),
  toDetails: vi.fn(),
  toHistory: vi.fn(),
  toScanner: vi.fn(),
  toOrder: vi.fn(),
  toRegister: vi.fn(),
} satisfies GuestNavigation;

function serve(script: Script) {
  const service = scriptAppService(script);
  return { ...service, writes: () => service.requests.filter(({ method }) => method !== 'GET') };
}

beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  resetCoreState();
  clearPendingGuestHandoffs();
  await signInForTest({ businessType: 'cannabis' });
});
afterEach(() => {
  vi.useRealTimers();
});

describe('the list', () => {
  const page = (index: number, status = 'ready', search = '') =>
    `GET user/customer/20/${index}?search=${search}&orderBy=firstName&order=asc&storeId=3&profileStatus=${status}`;
  const twenty = (first: number) => Array.from({ length: 20 }, (_, index) => ({ id: first + index }));

  test('pages are asked for once, and a failed one ends the list', async () => {
    const service = serve({ [page(0)]: twenty(1), [page(1)]: twenty(20), [page(2)]: failure(400) });
    const list = await shown(createGuestListFlow());
    for (let turn = 0; turn < 3; turn++) {
      list.loadMore();
      list.loadMore();
      await settle();
    }
    expect(service.sent()).toEqual([page(0), page(1), page(2)]);
    expect(list.getState().rows).toHaveLength(39);
    expect(list.getState()).toMatchObject({ hasMore: false, failed: true });
  });

  test.each([1, 2, 20])(
    'those who move up when %i others are deleted are not missed between two pages',
    async (count) => {
      const guests = [...twenty(1), ...twenty(21), ...twenty(41)];
      const left = guests.slice(count);
      const service = serve({
        [page(0)]: inTurn(guests.slice(0, 20), left.slice(0, 20)),
        [page(1)]: inTurn(guests.slice(20, 40), left.slice(20, 40)),
      });
      const list = await shown(createGuestListFlow());
      list.loadMore();
      await settle();
      for (const { id } of guests.slice(0, count)) deletedGuests.emit(id);
      await vi.advanceTimersByTimeAsync(CACHED_MS);
      list.loadMore();
      await settle();
      expect(list.getState().rows).toEqual(left.slice(0, 40));
      expect(service.sent()).toHaveLength(3);
    },
  );

  test('nor is one who moves up while the next page is on its way, and who was deleted does not come back', async () => {
    const guests = [...twenty(1), ...twenty(21)];
    const old = heldReply();
    const service = serve({ [page(0)]: guests.slice(0, 20), [page(1)]: old.reply });
    const list = await shown(createGuestListFlow());
    list.loadMore();
    await settle();
    await deleteGuest(1);
    Object.assign(service.script, { [page(0)]: guests.slice(1, 21), [page(1)]: guests.slice(21) });
    await old.release([{ id: 1 }, ...guests.slice(22)]);
    list.loadMore();
    await settle();
    expect(list.getState().rows).toEqual(guests.slice(1));
  });

  test('a login page of the Wi-Fi is not "no guests"; a page that never ends holds up no later list', async () => {
    const service = serve({ [page(0)]: '<html>' });
    const list = await shown(createGuestListFlow());
    expect(list.getState()).toMatchObject({ rows: [], loading: false, failed: true });
    Object.assign(service.script, { [page(0)]: [null, ...twenty(1)], [page(1)]: heldReply().reply });
    await vi.advanceTimersByTimeAsync(CACHED_MS);
    list.refresh();
    await settle();
    list.loadMore();
    expect(list.getState()).toMatchObject({ rows: twenty(1), failed: false });

    Object.assign(service.script, { [page(0, 'all', 'ana')]: twenty(1), [page(1, 'all', 'ana')]: [ANA, { id: 21 }] });
    list.type('ana');
    await vi.advanceTimersByTimeAsync(500);
    list.loadMore();
    await settle();
    expect(list.getState().rows).toEqual([...twenty(1), { id: 21 }]);
  });

  test('a search waits for a pause, and overtakes a slow page', async () => {
    const slow = heldReply();
    const service = serve({ [page(0)]: slow.reply, [page(0, 'all', 'ana')]: [ANA] });
    const list = await shown(createGuestListFlow());
    list.type('a');
    await vi.advanceTimersByTimeAsync(499);
    list.type('ana ');
    await vi.advanceTimersByTimeAsync(500);
    await slow.release(twenty(1));
    expect(service.requests).toHaveLength(2);
    expect(list.getState()).toMatchObject({ rows: [ANA], loading: false });
  });

  test('a guest who is created while the list still loads is in it', async () => {
    const old = heldReply();
    const service = serve({ [page(0)]: old.reply, 'POST user/create': 7, 'GET user/7': ANA });
    const list = await shown(createGuestListFlow());
    const form = await shown(createGuestFormFlow({ returnToPos: true }, go));
    form.change({ ...formFromGuest(ANA), driverLicenseExp: '2099-01-15' });
    service.script[page(0)] = [ANA];
    await form.save();
    await old.release([]);
    expect(list.getState()).toMatchObject({ rows: [ANA], loading: false });
  });

  test('a guest who is deleted while the list still loads is not in it', async () => {
    const old = heldReply();
    const service = serve({ [page(0)]: old.reply });
    const list = await shown(createGuestListFlow());
    service.script[page(0)] = [{ id: 8 }];
    await deleteGuest(7);
    await old.release([ANA, { id: 8 }]);
    expect(list.getState()).toMatchObject({ rows: [{ id: 8 }], loading: false });
  });

  test('a guest who is created, edited or deleted on the screens above is so in the list', async () => {
    await signInForTest({ businessType: 'restaurant' });
    const [bo, zoe] = [
      { id: 1, firstName: 'Bo' },
      { id: 2, firstName: 'Zoe' },
    ];
    const anna = { ...ANA, firstName: 'Anna' };
    const service = serve({ [page(0)]: [bo, ANA, zoe], 'GET user/8': { id: 8 }, 'POST user/create': 8 });
    service.script['GET user/7'] = inTurn(ANA, anna);
    const list = await shown(createGuestListFlow());
    const names = () => list.getState().rows.map(({ firstName }) => firstName);

    const added = await shown(createGuestFormFlow({}, go));
    added.change({ ...formFromGuest(ANA), firstName: 'Cleo', mobileNumber: '5055550188' });
    await added.save();
    expect(names()).toEqual(['Bo', 'Ana', 'Cleo', 'Zoe']);

    const edited = await shown(createGuestFormFlow({ guestId: 7 }, go));
    edited.change({ firstName: 'Anna' });
    await edited.save();
    const details = await shown(createGuestDetailsFlow(8, go));
    await answeringDialogs(details.remove(), 'Delete');
    expect(names()).toEqual(['Bo', 'Anna', 'Zoe']);

    Object.assign(service.script, { 'POST user/create': 9, 'GET user/9': { id: 9, firstName: 'Dora' } });
    const forSale = await shown(createGuestFormFlow({ returnToPos: true }, go));
    forSale.change({ ...formFromGuest(ANA), firstName: 'Dora', mobileNumber: '5055550177' });
    await forSale.save();
    expect(names()).toEqual(['Bo', 'Anna', 'Dora', 'Zoe']);
  });
});

describe('the form', () => {
  const SCAN = {
    parsedFirstName: 'Ana',
    parsedLastName: 'Middleton',
    parsedDateOfBirth: '1990-01-15',
    parsedLicenseNumber: 'T0001234',
    parsedLicenseExpiration: '2099-01-15',
    returnToPos: true,
  };
  const VERIFY = 'POST cannabis-compliance/medical-card-validations';
  const REGULATOR = {
    'GET cannabis-compliance/stores/3/capabilities': { effectiveProvider: 'RLD' },
    [VERIFY]: { remaining: 0, patientExpirationDate: '20990301' },
  };

  test.each([
    ['a refusal', failure(400)],
    ['an empty reply', null],
  ])('after %s the guest is read again, not overwritten', async (_, reply) => {
    serve({ 'GET user/7': reply });
    const form = await shown(createGuestFormFlow({ ...SCAN, guestId: 7 }, go));
    expect(form.getState().message).toBe('Could not load guest details.');
    const service = serve({ 'GET user/7': ANA });
    form.change({ emailId: 'ana@example.com', mobileNumber: '5' });
    form.change({ mobileNumber: '' });
    await form.save();
    expect(service.writes()).toEqual([]);
    const shownForm = { mobileNumber: '5055550100', emailId: 'ana@example.com' };
    expect(form.getState()).toMatchObject({ message: '', saving: false, form: shownForm });
    expect(go.toRegister).not.toHaveBeenCalled();
  });

  test("without the settings a patient stays one, with the state's figures", async () => {
    const service = serve({ ...REGULATOR, 'GET user/7': PATIENT, 'GET account-settings': failure(400) });
    const form = await shown(createGuestFormFlow({ guestId: 7 }, go));
    form.change({ mobileNumber: '5055550199', cardLimit: '40' });
    await form.save();
    expect(service.writes().at(-1)?.body).toMatchObject({
      mobileNumber: '5055550199',
      userOtherInfoModel: {
        id: 70,
        customerType: 'Medical',
        card_limit: 0,
        mmjStateIDExpDate: Date.UTC(2099, 2, 1, 12),
      },
    });
    expect(consumePendingGuestUpdateForPos()?.id).toBe(7);
    expect(go.back).toHaveBeenCalledOnce();
  });

  test.each([
    [{ driverLicenseExp: '12/31/2027' }, /license expiration/],
    [{ mmjStateIDExp: '2027-13-01' }, /MMJ expiration/],
  ])('%j would erase the date on file, so it is not saved', async (typed, refusal) => {
    const service = serve({ ...REGULATOR, 'GET user/7': PATIENT });
    const form = await shown(createGuestFormFlow({ guestId: 7 }, go));
    form.change(typed);
    await form.save();
    expect(form.getState().message).toMatch(refusal);
    expect(service.writes()).toEqual([]);
  });

  test('a card whose date from the state is unreadable keeps the typed one', async () => {
    const service = serve({ ...REGULATOR, 'GET user/7': PATIENT, [VERIFY]: { patientExpirationDate: '01/31/2027' } });
    const form = await shown(createGuestFormFlow({ guestId: 7 }, go));
    form.change({ mmjStateIDExp: '2027-01-31' });
    await form.verifyMedicalId();
    await form.save();
    const mmjStateIDExpDate = Date.UTC(2027, 0, 31, 12);
    expect(service.writes().at(-1)?.body).toMatchObject({ userOtherInfoModel: { mmjStateIDExpDate } });
  });

  test('a card that the state refuses saves nothing', async () => {
    const service = serve({ ...REGULATOR, 'GET user/7': PATIENT, [VERIFY]: failure(400, 'Card revoked.') });
    const form = await shown(createGuestFormFlow({ guestId: 7 }, go));
    await form.save();
    expect(form.getState().message).toContain('Card revoked.');
    expect(service.sent()).not.toContain('PUT user/customer/7');
  });

  test('what another station has changed since the form was opened stays', async () => {
    const theirs = { ...ANA, emailId: 'ana@example.com', userOtherInfoModel: { ...ADDRESS, street: '9 New St' } };
    const service = serve({ 'GET user/7': inTurn(ANA, theirs) });
    const form = await shown(createGuestFormFlow({ guestId: 7 }, go));
    form.change({ mobileNumber: '5055550199', city: '' });
    await vi.advanceTimersByTimeAsync(CACHED_MS);
    await form.save();
    expect(service.writes().at(-1)?.body).toMatchObject({
      mobileNumber: '5055550199',
      emailId: 'ana@example.com',
      userOtherInfoModel: { street: '9 New St', city: null },
    });
  });

  test('what is typed back after a save without an answer is typed back at the service too', async () => {
    const service = serve({
      'GET user/7': inTurn(ANA, ANA, { ...ANA, lastName: 'Diaz' }),
      'PUT user/customer/7': failure(504),
    });
    const form = await shown(createGuestFormFlow({ guestId: 7 }, go));
    const { lastName } = form.getState().form;
    for (const typed of ['Diaz', lastName]) {
      form.change({ lastName: typed });
      await vi.advanceTimersByTimeAsync(CACHED_MS);
      await Promise.all([form.save(), vi.advanceTimersByTimeAsync(30_000)]);
      expect(service.writes().at(-1)?.body).toMatchObject({ lastName: typed });
    }
  });

  test('saving again updates the created guest, but never with another person', async () => {
    const service = serve({
      'POST user/create': inTurn(7, 8),
      'GET user/7': inTurn(failure(400), ANA),
      'GET user/8': { id: 8 },
    });
    const form = await shown(createGuestFormFlow(SCAN, go));
    await Promise.all([form.save(), form.save()]);
    expect(go.toRegister).not.toHaveBeenCalled();
    await form.save();
    expect(consumePendingGuestForPos()?.id).toBe(7);
    form.receive({ ...SCAN, parsedFirstName: 'Bo', parsedLicenseNumber: 'T0005678', parsedDateOfBirth: '1985-07-04' });
    await form.save();
    expect(service.writes()).toMatchObject([
      { path: 'user/create' },
      { path: 'user/customer/7', body: { userOtherInfoModel: { id: 70 } } },
      { path: 'user/create' },
    ]);
  });

  test.each([
    ['got no answer', failure(504), 1],
    ['was refused', failure(400), 2],
  ])('a create that %s is sent again under the right key', async (_, first, keys) => {
    const service = serve({ 'POST user/create': first, 'GET user/7': ANA });
    const form = await shown(createGuestFormFlow(SCAN, go));
    await Promise.all([form.save(), vi.advanceTimersByTimeAsync(30_000)]);
    service.script['POST user/create'] = 7;
    await form.save();
    expect(consumePendingGuestForPos()?.id).toBe(7);
    expect(new Set(service.writes().map(({ headers }) => headers['x-idempotency-key'])).size).toBe(keys);
  });

  test('a guest whose creation was lost gets what was corrected since', async () => {
    const service = serve({
      'POST user/create': failure(504),
      'GET user/customer/search/license/list/T0001234?storeId=3': [ANA],
      'GET user/7': ANA,
    });
    const form = await shown(createGuestFormFlow(SCAN, go));
    await Promise.all([form.save(), vi.advanceTimersByTimeAsync(30_000)]);
    form.change({ firstName: 'Anna' });
    await form.save();
    expect(service.writes().at(-1)).toMatchObject({
      path: 'user/customer/7',
      body: { firstName: 'Anna', userOtherInfoModel: { id: 70 } },
    });
  });

  test('a save that ends after the screen has closed hands nobody over', async () => {
    const slow = heldReply();
    serve({ 'POST user/create': slow.reply, 'GET user/7': ANA });
    const form = await shown(createGuestFormFlow(SCAN, go));
    void form.save();
    await settle();
    form.leave();
    await slow.release(7);
    expect(consumePendingGuestForPos()).toBeNull();
    expect(go.toRegister).not.toHaveBeenCalled();
  });
});

describe('the ID scanner', () => {
  const byLicense = (number = 'T0001234') => `GET user/customer/search/license/list/${number}?storeId=3`;

  async function scanned(script: Script, text = licenseText()) {
    serve(script);
    const scanner = await shown(createIdScannerFlow(go));
    scanner.scan(text);
    await settle();
    return scanner;
  }

  test.each<[string, Partial<GuestRecord>, Record<string, string>, RegExp | null]>([
    ['cannabis', { mobileNumber: null }, {}, null],
    ['cannabis', {}, { DBA: '01152020' }, /expired/i],
    ['cannabis', { dateOfBirth: Date.UTC(2020, 0, 15, 12) }, { DBB: '01152020' }, /21/],
    ['cannabis', { firstName: 'Anna' }, {}, /first name/],
    ['cannabis', { userOtherInfoModel: { ...ADDRESS, customerType: '' } }, {}, /customer type/],
    ['cannabis', { userOtherInfoModel: { ...ADDRESS, city: ' ' } }, {}, /address/],
    ['restaurant', {}, { DBA: '01152020' }, null],
    ['restaurant', { mobileNumber: null }, {}, /mobile number/],
  ])('%s: the guest %j with the licence %j meets %s', async (businessType, changes, elements, reason) => {
    await signInForTest({ businessType });
    await scanned({ [byLicense()]: [{ ...ANA, ...changes }] }, licenseText(elements));
    expect(consumePendingGuestForPos()?.id).toBe(reason ? undefined : 7);
    expect(go.toRegister).toHaveBeenCalledTimes(reason ? 0 : 1);
    expect(go.toForm.mock.calls).toMatchObject(
      reason ? [[{ guestId: 7, returnToPos: true, scanReviewReason: expect.stringMatching(reason) }]] : [],
    );
  });

  test("a second licence gets its own lookup, and never the first one's guest", async () => {
    const slow = heldReply();
    const scanner = await scanned({ [byLicense()]: slow.reply, [byLicense('T2')]: [{ id: 8 }, { id: 9 }] });
    scanner.scanAnother();
    scanner.scan(licenseText({ DAQ: 'T2' }));
    await slow.release([ANA]);
    expect(consumePendingGuestForPos()).toBeNull();
    expect(scanner.getState().message).toBe('Found 2 matches — select the correct customer.');
    scanner.pick(9);
    expect(go.toForm.mock.calls).toMatchObject([[{ guestId: 9, parsedLicenseNumber: 'T2', parsedGender: 'Female' }]]);
  });

  test('a lock drops the outcome, and leaves the licence to be looked up again', async () => {
    const slow = heldReply();
    const scanner = await scanned({ [byLicense()]: slow.reply });
    setActiveCashierSession({ cashierId: 5 });
    await slow.release([ANA]);
    expect(consumePendingGuestForPos()).toBeNull();
    setActiveCashierSession({ cashierId: null });
    expect(scanner.getState()).toMatchObject({ message: '', lookingUp: false });
  });

  test('a failed search is not "no guest"', async () => {
    const scanner = await scanned({ [byLicense()]: failure(400, 'Down.') });
    expect(scanner.getState()).toMatchObject({
      message: expect.stringMatching(/^Lookup failed: .*Down/),
      lookingUp: false,
    });
    expect(go.toForm).not.toHaveBeenCalled();
  });

  test('typed in bursts, a licence is one scan; a product code before it does no harm', async () => {
    serve({ [byLicense()]: [ANA] });
    const scanner = await shown(createIdScannerFlow(go));
    scanner.readWedge('012345678905\n');
    expect(scanner.getState().message).toMatch(/^Could not parse/);
    const text = licenseText();
    for (const end of [20, 70, text.length]) {
      scanner.readWedge(text.slice(0, end));
      await vi.advanceTimersByTimeAsync(399);
      expect(scanner.getState().license).toBeNull();
    }
    await vi.advanceTimersByTimeAsync(1);
    await settle();
    expect(go.toRegister).toHaveBeenCalledOnce();
  });

  test('Tab ends a line of a licence that is being typed, and otherwise moves on', async () => {
    serve({ [byLicense()]: [ANA] });
    const scanner = await shown(createIdScannerFlow(go));
    const [, ...elements] = licenseText().split('DL').at(-1)?.split('\n') ?? [];
    let typed = '@';
    scanner.readWedge(typed);
    await vi.advanceTimersByTimeAsync(400);
    expect(scanner.readWedgeLineEnd()).toBe(false);
    for (const line of ['DAQT0001234', ...elements]) {
      scanner.readWedge((typed += line));
      expect(scanner.readWedgeLineEnd()).toBe(true);
    }
    await vi.advanceTimersByTimeAsync(400);
    expect(scanner.getState().license).toMatchObject({ street: '12 HIDDEN HILLS RD', dateOfBirth: '1990-01-15' });
  });

  test('a licence without its header is one scan, and a code that begins like it none', async () => {
    serve({ [byLicense()]: [ANA] });
    const scanner = await shown(createIdScannerFlow(go));
    scanner.readWedge('DADDY10\n');
    await vi.advanceTimersByTimeAsync(400);
    expect(scanner.getState().message).toMatch(/^Could not parse/);
    const elements = `DAQ${licenseText().split('DAQ')[1]}`;
    scanner.readWedge(elements);
    await vi.advanceTimersByTimeAsync(400);
    expect(scanner.getState().license).toMatchObject({ lastName: 'MIDDLETON', dateOfBirth: '1990-01-15' });
  });
});

describe('details and history', () => {
  const ORDERS = 'GET order/customer/7';

  test('an edit shows beneath the form, and goes on to the register', async () => {
    const service = serve({ 'GET user/7': ANA, [ORDERS]: failure(400) });
    const details = await shown(createGuestDetailsFlow(7, go));
    expect(details.getState().orders).toBeNull();
    const form = await shown(createGuestFormFlow({ guestId: 7 }, go));
    const [update, old] = [heldReply(), heldReply()];
    service.script['PUT user/customer/7'] = update.reply;
    form.change({ mobileNumber: '(505) 555-0199' });
    const saving = form.save();
    service.script['GET user/7'] = old.reply;
    await vi.advanceTimersByTimeAsync(CACHED_MS);
    details.refresh();
    await settle();
    service.script['GET user/7'] = failure(400);
    await update.release();
    await saving;
    await old.release(ANA);
    details.startOrder();
    expect(consumePendingGuestForPos()).toMatchObject({
      phoneNumber: '5055550199',
      rawGuest: { ...ANA, mobileNumber: '5055550199', userOtherInfoModel: ADDRESS },
    });
  });

  test('a guest who could not be read has no "no orders" either, and an edit takes the failure away', async () => {
    const service = serve({ 'GET user/7': failure(400), [ORDERS]: [] });
    const details = await shown(createGuestDetailsFlow(7, go));
    expect(details.getState()).toMatchObject({ guest: null, orders: null, error: 'Could not load guest profile.' });
    service.script['GET user/7'] = ANA;
    await (await shown(createGuestFormFlow({ guestId: 7 }, go))).save();
    expect(details.getState()).toMatchObject({ guest: ANA, orders: null, error: '' });
  });

  test('a refresh that fails keeps what is known', async () => {
    const service = serve({ 'GET user/7': ANA, [ORDERS]: [{ id: 1, totalAmount: '12.5' }] });
    const details = await shown(createGuestDetailsFlow(7, go));
    for (const failing of [ORDERS, 'GET user/7']) {
      scriptAppService({ ...service.script, [failing]: failure(400) });
      details.refresh();
      await settle();
      expect(details.getState()).toMatchObject({ guest: ANA, orders: [{ orderId: 1, totalAmount: 12.5 }] });
    }
    expect(details.getState().error).toBe('Could not load guest profile.');
  });

  test('a ban shows only once the service has taken it', async () => {
    const service = serve({ 'GET user/7': ANA, 'POST user/customer/online-ordering-ban': inTurn(failure(400), null) });
    const details = await shown(createGuestDetailsFlow(7, go));
    details.typeBanReason('  ');
    await details.setBan(true);
    expect(testDevice.dialogs).toMatchObject([{ message: 'Could not update online ordering status.' }]);
    expect(details.getState().guest).toEqual(ANA);
    await details.setBan(true);
    expect(service.writes().at(-1)?.body).toEqual({ customerUserId: 7, ban: true });
    expect(details.getState().guest?.onlineOrderingBanned).toBe(true);
  });

  test('a refresh that set out before a ban does not take it back', async () => {
    const service = serve({ 'GET user/7': ANA, 'POST user/customer/online-ordering-ban': null });
    const details = await shown(createGuestDetailsFlow(7, go));
    const old = heldReply();
    service.script['GET user/7'] = old.reply;
    await vi.advanceTimersByTimeAsync(CACHED_MS);
    details.refresh();
    await settle();
    await details.setBan(true);
    await old.release(ANA);
    expect(details.getState()).toMatchObject({ guest: { onlineOrderingBanned: true }, refreshing: false });
  });

  test.each([
    [404, true],
    [400, false],
  ])('a deletion that is answered with %i counts as done: %s', async (status, isDone) => {
    serve({ 'GET user/7': ANA, 'DELETE user/customer/7': failure(status) });
    await cacheGuests(mapGuests([ANA]));
    const details = await shown(createGuestDetailsFlow(7, go));
    await answeringDialogs(details.remove(), 'Delete');
    await settle();
    expect(go.leaveGuest).toHaveBeenCalledTimes(isDone ? 1 : 0);
    // Whom the device still knows is sold to without a connection.
    expect(await cachedGuests()).toHaveLength(isDone ? 0 : 1);
  });

  test('a check-in whose answer was lost is made once, and one after it is new', async () => {
    const service = serve({ 'GET user/7': ANA, 'POST user/check-in': inTurn(failure(408), null) });
    const details = await shown(createGuestDetailsFlow(7, go));
    for (let time = 0; time < 3; time++) {
      await details.checkIn();
      await vi.advanceTimersByTimeAsync(1000);
    }
    const [lost, repeated, later] = service.writes();
    expect(repeated).toMatchObject({ body: lost?.body, headers: lost?.headers });
    expect(later?.headers['x-idempotency-key']).not.toBe(lost?.headers['x-idempotency-key']);
  });

  test('an order starts only for whoever opened the screen', async () => {
    serve({ 'GET user/7': ANA });
    const details = await shown(createGuestDetailsFlow(7, go));
    details.startOrder();
    expect(consumePendingGuestForPos()).toMatchObject({ id: 7, displayName: 'Ana Middleton' });
    authStore.setState({ isAuthenticated: false, token: null });
    details.startOrder();
    expect(go.toRegister).toHaveBeenCalledOnce();
  });

  test("one guest's orders never stand under another's name", async () => {
    const BY_MOBILE = 'GET user/mobileNumber/555';
    serve({ [BY_MOBILE]: ANA, [ORDERS]: [{ orderId: 1 }] });
    const history = await shown(createOrderHistoryFlow('555'));
    expect(history.getState().orders).toHaveLength(1);
    serve({ [BY_MOBILE]: { id: 8 }, 'GET order/customer/8': failure(400) });
    history.refresh();
    await settle();
    const error = expect.stringMatching(/^Could not/);
    expect(history.getState()).toMatchObject({ guest: { id: 8 }, orders: [], error });

    serve({ [BY_MOBILE]: '<html>' });
    expect((await shown(createOrderHistoryFlow('555'))).getState()).toMatchObject({ guest: null, error });
  });
});
