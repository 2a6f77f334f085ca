// What a person asks for must be done once, whatever becomes of the request or its answer, and again when it is asked
// for again. Whoever sends such changes has a row here.
import { createOrder, type DemoOrder, recordPayment } from '@brivel/demo';
import { numberOr, textOf } from '@brivel/core/values';
import type { PrintSetup } from '@brivel/printing';
import type { CartLineItem } from '@brivel/records';
import { sumOf } from '@brivel/sale-rules';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import {
  type Business,
  type Disturbance,
  OWNER_PIN,
  startTestService,
  type TestService,
} from '../../../tools/test-service';
import type { TemplateWorkspace } from './app/settings/print-templates/template-workspace';

/** Presses the button, and answers whether the screen says that it is done. The second time is a further request. */
type Press = (time: 1 | 2) => Promise<boolean>;

interface Screen {
  /** The request that carries it out. */
  readonly request: RegExp;
  readonly isMoney?: boolean;
  /** The client doesn't repeat it by itself. */
  readonly isSentOnce?: boolean;
  /** Imports what it runs, so that it finds a fresh process after a restart. */
  readonly open: (business: Business) => Promise<Press>;
  /** What the service holds, after one and after two of them. */
  readonly holds: (business: Business) => unknown;
  readonly expected: readonly [once: unknown, twice: unknown];
}

const EVERY_SEND = 4;
const EVERY_SERVER_RETRY = 3;
const MOST_PRESSES = 3;

const answered = (status: number, times = 1): Disturbance => ({ kind: 'error', status, afterWork: true, times });

/** Each outlasts the client's own retries, so that the person gets to see it. */
const FAULTS: Record<string, Disturbance> = {
  'its answer is lost': { kind: 'lost-reply', times: EVERY_SEND },
  'it arrives after the next ones': { kind: 'belated', times: EVERY_SEND },
  'it is done, and answered with 408': answered(408),
  'it is done, and answered with 429': answered(429),
  'it is done, and answered with 500': answered(500, EVERY_SERVER_RETRY),
  'it is done, and answered with 504': answered(504, EVERY_SERVER_RETRY),
};

/** The app in this process, signed in. After a restart nothing is left but what the device has stored. */
async function startApp(service: TestService, stored: Iterable<readonly [string, string]> = []): Promise<Business> {
  const { testDevice } = await import('@brivel/device/testing');
  const { resetCoreState } = await import('@brivel/core/testing');
  const { MOBILE_RETRY_POLICY } = await import('@brivel/api');
  const { setActiveCashierSession } = await import('@brivel/core');
  const { signIn } = await import('../../../tools/test-service/online-register');
  testDevice.reset();
  for (const [key, value] of stored) testDevice.stored.set(key, value);
  resetCoreState();
  Object.assign(MOBILE_RETRY_POLICY, { baseBackoffMs: 0 });
  const business = await signIn(service, 'restaurant');
  const cashier = { cashierId: 1, cashierRole: 'OWNER', profileRole: 'OWNER', stationId: 1, drawerId: 1 };
  setActiveCashierSession({ profileId: 1, ...cashier });
  return business;
}

async function restartApp(service: TestService): Promise<Business> {
  const { testDevice } = await import('@brivel/device/testing');
  const stored = [...testDevice.stored];
  vi.resetModules();
  return startApp(service, stored);
}

/** Until the screen says that it is done, as a person would who reads what it says. */
async function pressUntilDone(press: Press, time: 1 | 2): Promise<void> {
  for (let presses = 1; !(await press(time)); presses++) expect(presses).toBeLessThan(MOST_PRESSES);
}

/** The connection dies with the answer to such a request, so that nobody can be asked what became of it. */
async function cutAfter(request: RegExp): Promise<() => Promise<void>> {
  const { testDevice } = await import('@brivel/device/testing');
  const { brivelApi } = await import('@brivel/api');
  const { fetch } = testDevice;
  let isCut = false;
  testDevice.fetch = async (input, init) => {
    const reply = isCut ? null : await fetch(input, init);
    isCut ||= request.test(`${init?.method} ${textOf(input).replace(service.url, '')}`);
    if (!reply || isCut) throw new TypeError('Network request failed');
    return reply;
  };
  return async () => {
    testDevice.fetch = fetch;
    // The next answer tells the register that it is online again.
    await brivelApi.workspace.fetchStores();
  };
}

const ORDER_LINE = { productId: 1, productName: 'Test platter', basePrice: 5, quantity: 2 };
const LINE: CartLineItem = {
  lineId: 'a',
  lineType: 'product',
  productId: 2,
  categoryId: 1,
  name: 'Lime',
  quantity: 1,
  unitPrice: 1,
};

function savedOrder(business: Business, fields: object = {}): DemoOrder {
  return createOrder(business.demo(), { storeId: 1, totalAmount: 10, orderDetails: [ORDER_LINE], ...fields });
}

/** The newest: each test has an order of its own. */
function orderOf(business: Business): DemoOrder {
  const order = business.demo().orders.toSorted((one, other) => other.id - one.id)[0];
  if (!order) throw new Error('There is no order.');
  return order;
}

async function openOrder(business: Business) {
  const { createOrderFlow } = await import('./app/orders/order-actions/order-flow');
  const { shown } = await import('@brivel/api/testing');
  const host = { goBack: vi.fn(), openSplit: vi.fn(), onReaderAutoOpened: vi.fn(), ensureAdminPin: async () => true };
  const flow = await shown(createOrderFlow({ orderId: orderOf(business).id, ...host }));
  await vi.waitFor(() => expect(flow.getState()).toMatchObject({ loading: false, policy: expect.anything() }), 10_000);
  return { flow, says: (text: string) => flow.getState().message?.text === text };
}

/** The receipts of a station, which have one template. */
async function openPrintTemplates(
  { printSetups }: Business,
  openDraft: (workspace: TemplateWorkspace, setup: PrintSetup) => Promise<void>,
): Promise<Press> {
  const { createTemplateWorkspace } = await import('./app/settings/print-templates/template-workspace');
  const { shown } = await import('@brivel/api/testing');
  const { DEFAULT_RECEIPT_LAYOUT_V1: receiptLayout } = await import('@brivel/receipts');
  const profile = { protocol: 'escpos', dpi: 203, widthDots: 576, heightDots: 8000 };
  const snapshot = {
    version: 1,
    kind: 'RECEIPT',
    renderer: 'legacy-v1',
    bindings: 'cannabis-v1',
    profile,
    receiptLayout,
  };
  const revision = { id: 'r', templateId: 't', checksum: '', profileHash: '', snapshotJson: '', snapshot };
  const template = { id: 't', name: 'Template', protectedBase: false, headRevisionId: 'r', version: 1 };
  const place = { id: 's', storeId: 1, stationId: 1, kind: 'RECEIPT', sourceFingerprint: '', version: 1 };
  const selection = { enrolled: true, activeRevisionId: 'r', baseRevisionId: 'r', templates: [template] };
  printSetups.setups.set('s', {
    setup: { ...place, ...selection },
    revisions: new Map([['r', revision]]),
    tests: new Map(),
  });

  const workspace = await shown(createTemplateWorkspace(1));
  await vi.waitFor(() => expect(workspace.getState().busy).toBe(false));
  return async (time) => {
    const [setup] = workspace.getState().setups;
    if (setup && !workspace.getState().editor) await openDraft(workspace, setup);
    const { editor } = workspace.getState();
    if (editor) workspace.setEditor({ ...editor, name: `Template ${time}` });
    await workspace.save();
    return workspace.getState().editor === null;
  };
}

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  );

const GUEST_NAVIGATION = {
  back: vi.fn(),
  leaveGuest: vi.fn(),
  toForm: vi.fn(),
  toDetails: vi.fn(),
  toHistory: vi.fn(),
  toScanner: vi.fn(),
  toOrder: vi.fn(),
  toRegister: vi.fn(),
};

const SCREENS: Record<string, Screen> = {
  'a refund': {
    request: /^POST order\/payment\/refund/,
    isMoney: true,
    async open(business) {
      const order = orderOf(business);
      if (order.orderPayments.length === 0) recordPayment(business.demo(), order, { amount: 10 });
      order.paid = true;
      const { flow } = await openOrder(business);
      const orderPaymentId = order.orderPayments[0]?.id ?? 0;
      return () => succeeds(flow.handleRefund({ orderPaymentId, amount: 3 }));
    },
    holds: (business) => orderOf(business).orderPayments[0]?.refundAmount,
    expected: [3, 6],
  },
  'a product for a saved order': {
    request: /^PUT order-details\/\d+\/add/,
    async open(business) {
      const { flow } = await openOrder(business);
      const { buildOrderItemPayload } = await import('./app/orders/load-and-save');
      return () => succeeds(flow.handleAddItem(buildOrderItemPayload({ id: 2, name: 'Lime', basePrice: 1 }, 2)));
    },
    holds: (business) =>
      sumOf(orderOf(business).orderDetails, ({ productId, quantity }) => (productId === 2 ? quantity : 0)),
    expected: [2, 4],
  },
  'a tip': {
    request: /^PATCH order\/\d+\/tip/,
    async open(business) {
      const { flow, says } = await openOrder(business);
      return async (time) => {
        flow.handleAddTip();
        flow.setTipText(String(time));
        await flow.handleConfirmTip();
        return says('Tip updated.');
      };
    },
    holds: (business) => numberOr(orderOf(business).tips, 0),
    expected: [1, 2],
  },
  'a discount on a line': {
    request: /^PUT order-details\/\d+\/update/,
    async open(business) {
      const { flow, says } = await openOrder(business);
      return async (value) => {
        const line = flow.getState().order?.items[0];
        if (line && !flow.getState().lineUnderDiscount) flow.openLineDiscount(line);
        await flow.handleItemDiscount({ label: 'Custom Amount', mode: 'fixed', value, perUnit: true });
        return says('Item discount applied.');
      };
    },
    holds: (business) => orderOf(business).orderDetails[0]?.priceAfterCoupon,
    expected: [4, 3],
  },
  'a coupon': {
    request: /^PATCH order\/\d+\/coupon/,
    async open(business) {
      const { flow, says } = await openOrder(business);
      const { cashierApi } = await import('@brivel/api');
      return async (couponValue) => {
        vi.spyOn(cashierApi.coupons, 'getByCode').mockResolvedValue({ id: 8, discountType: 'FIXED', couponValue });
        await flow.handleApplyPromo('SAVE');
        return says(`Promo applied to order #${flow.orderId}.`);
      };
    },
    holds: (business) => orderOf(business).discount,
    expected: [1, 2],
  },
  "a coupon's product": {
    request: /^PUT order-details\/\d+\/add/,
    async open(business) {
      const { flow } = await openOrder(business);
      return () => {
        if (!flow.getState().productCoupon) flow.chooseCouponProduct({ couponCode: 'TACO' });
        return flow.handleCouponProductConfirm([LINE]);
      };
    },
    holds: (business) => orderOf(business).orderDetails.length,
    expected: [2, 3],
  },
  'cash for a part of an order': {
    request: /^POST order\/payment\/partial-pay/,
    isMoney: true,
    async open(business) {
      const { createAmountSplitFlow } = await import('./app/orders/split-checks/by-amount/amount-split-flow');
      const { shown } = await import('@brivel/api/testing');
      const flow = await shown(createAmountSplitFlow(orderOf(business).id, vi.fn()));
      return async () => {
        if (flow.charger.getState().paymentError?.includes('Reload')) await flow.reload();
        await vi.waitFor(() => expect(flow.getState().loading).toBe(false));
        flow.setAmountText('3');
        await flow.handleCharge('cash');
        return flow.getState().message === 'Cash payment of $3.00 recorded.';
      };
    },
    holds: (business) => orderOf(business).orderPayments.map(({ amount }) => amount),
    expected: [[3], [3, 3]],
  },
  'cash for a check': {
    request: /^POST order\/payment\/partial-pay/,
    isMoney: true,
    async open(business) {
      const { createItemSplitFlow } = await import('./app/orders/split-checks/by-item/item-split-flow');
      const { answeringDialogs } = await import('@brivel/offline/testing');
      const { testDevice } = await import('@brivel/device/testing');
      const flow = createItemSplitFlow(orderOf(business).id);
      await flow.load();
      return async (time) => {
        const checks = () => flow.getState().checks;
        if (checks().length === 1) {
          flow.openQuantityPrompt({ check: 0, line: 0 });
          flow.moveQuantity(1);
        }
        testDevice.dialogs.length = 0;
        await answeringDialogs(flow.chargeCheck(time - 1), 'Cash');
        return checks()[time - 1]?.paid === true;
      };
    },
    holds: (business) => orderOf(business).orderPayments.map(({ amount }) => amount),
    expected: [[5], [5, 5]],
  },
  'an opening till count': {
    request: /^POST cash-drawer\/\d+\/open/,
    isMoney: true,
    async open(business) {
      const { createOpeningTillFlow, shownTillState } = await import('./app/boot/opening-till/opening-till-flow');
      const { brivelApi } = await import('@brivel/api');
      const { workspaceStore } = await import('@brivel/core');
      const { shown } = await import('@brivel/api/testing');
      const closeTill = () => Object.assign(business.drawers[0] ?? {}, { status: 'CLOSED' });
      business.demo().requireOpeningTillCount = true;
      if (business.tillEvents.length === 0) closeTill();
      await workspaceStore.selectDrawer(1);
      const flow = await shown(createOpeningTillFlow());
      const shows = () => shownTillState(flow.getState())?.kind;
      let counted = 0;
      return async (time) => {
        // The next day.
        if (time > counted && counted++ > 0) closeTill();
        // Any answer ends the offline state that the lost ones have led to.
        await brivelApi.settings.fetchCashDrawer(1);
        flow.refresh();
        await vi.waitFor(() => expect(shows()).toMatch(/count|ready/));
        flow.setAmount(`${time}00`);
        await flow.saveCount();
        return shows() === 'ready';
      };
    },
    holds: ({ tillEvents }) => tillEvents.map(({ amount }) => amount),
    expected: [[100], [200, 100]],
  },
  'a merge of saved orders': {
    request: /^POST order\/merge/,
    async open(business) {
      const { createOrderListFlow } = await import('./app/orders/list/list-flow');
      const { settle, shown } = await import('@brivel/api/testing');
      const { testDevice } = await import('@brivel/device/testing');
      const [first, ...others] = [orderOf(business), savedOrder(business), savedOrder(business)];
      const flow = await shown(createOrderListFlow(vi.fn()));
      return async (time) => {
        await flow.refresh();
        const pair = [first?.id, others[time - 1]?.id];
        const listed = flow.getState().orders.saved?.filter(({ id }) => pair.includes(id)) ?? [];
        if (listed.length === 1) return true;
        if (flow.getState().managing) flow.toggleManaging();
        flow.toggleManaging();
        for (const id of pair) listed.filter((order) => order.id === id).forEach(flow.press);
        const merging = flow.mergeSelected();
        await settle();
        testDevice.dialogs.pop()?.press('Merge');
        await merging;
        expect(testDevice.dialogs.map(({ title }) => title)).not.toContain('Merge failed.');
        return !flow.getState().managing;
      };
    },
    holds: (business) =>
      business.demo().orders.filter(({ orderDetails }) => orderDetails[0]?.productName === ORDER_LINE.productName)
        .length,
    expected: [2, 1],
  },
  'a new guest': {
    request: /^POST user\/create$/,
    async open() {
      const { createGuestFormFlow } = await import('./app/guests/form/guest-form-flow');
      const { shown } = await import('@brivel/api/testing');
      const guest = { firstName: 'Ana', lastName: 'Soto', dateOfBirth: '1990-01-15', mobileNumber: '(505) 555-0100' };
      let presses = 0;
      return async (time) => {
        const back = vi.fn();
        const form = await shown(createGuestFormFlow({}, { ...GUEST_NAVIGATION, back }));
        // The form may be changed, or opened anew, before it is sent again.
        form.change({ ...guest, street: `${time} Main Street`, gender: String(++presses) });
        await form.save();
        return back.mock.calls.length > 0;
      };
    },
    holds: (business) =>
      business
        .demo()
        .guests.filter(({ lastName }) => lastName === 'Soto')
        .map(({ userOtherInfoModel }) => userOtherInfoModel?.street),
    expected: [['1 Main Street'], ['1 Main Street', '2 Main Street']],
  },
  'a new employee': {
    request: /^POST user\/create\/cashier/,
    async open() {
      const { createRosterList } = await import('./app/workday/roster/roster-list');
      const { createStaffEditor } = await import('./app/workday/roster/staff-editor');
      const { shown } = await import('@brivel/api/testing');
      return async (time) => {
        const onCreated = vi.fn();
        const list = await shown(createRosterList(async () => true));
        await vi.waitFor(() => expect(list.getState().loading).toBe(false));
        const editor = await shown(createStaffEditor(list, { onCreated, onClose: vi.fn() }));
        editor.edit({ firstName: 'Nia', pin: `11223${time}` });
        await editor.saveForm();
        return onCreated.mock.calls.length > 0;
      };
    },
    holds: ({ staff }) => staff.filter(({ firstName }) => firstName === 'Nia').length,
    expected: [1, 2],
  },
  'a new print template': {
    request: /^POST printing\/setups\/s\/templates$/,
    isSentOnce: true,
    open: (business) => openPrintTemplates(business, (workspace, setup) => workspace.createNew(setup)),
    holds: ({ printSetups }) => printSetups.setups.get('s')?.setup.templates.length,
    expected: [2, 3],
  },
  'a revision of a print template': {
    request: /^POST printing\/setups\/s\/templates\/t\/revisions$/,
    isSentOnce: true,
    open: (business) =>
      openPrintTemplates(business, async (workspace, setup) => {
        const [template] = setup.templates;
        if (template) await workspace.open(setup, template);
      }),
    holds: ({ printSetups }) => printSetups.setups.get('s')?.setup.templates[0]?.version,
    expected: [2, 3],
  },
  'a merge of cashiers': {
    request: /^POST user\/cashier\/merge/,
    async open(business) {
      const { createCashierMerge } = await import('./app/workday/roster/cashier-merge');
      const { createRosterList } = await import('./app/workday/roster/roster-list');
      const { shown } = await import('@brivel/api/testing');
      const { answeringDialogs } = await import('@brivel/offline/testing');
      const list = await shown(createRosterList(async () => true));
      await vi.waitFor(() => expect(list.getState().loading).toBe(false));
      const merge = createCashierMerge(list);
      const duplicate = list.getState().users.find(({ id }) => id !== business.owner.id);
      const ringUp = () => savedOrder(business, { cashierId: duplicate?.id });
      ringUp();
      return async () => {
        if (duplicate && !merge.getState().source) merge.openMerge(duplicate);
        merge.typeAdminPin(OWNER_PIN);
        await answeringDialogs(merge.submitMerge(), 'Merge sales');
        if (merge.getState().source) return false;
        // What is rung up after a merge stays until the next one.
        ringUp();
        return true;
      };
    },
    // The demo's own orders are its staff's.
    holds: (business) => business.demo().orders.filter(({ cashierName }) => cashierName === 'Olivia Owner').length,
    expected: [1, 2],
  },
};

let service: TestService;
let business: Business;

beforeEach(async () => {
  service = await startTestService();
  onTestFinished(() => service.close());
  business = await startApp(service);
  savedOrder(business);
}, 60_000);

describe.each(Object.entries(SCREENS))('%s', (_, { expected: [once, twice], ...screen }) => {
  const { request, isMoney, isSentOnce, open, holds } = screen;
  test.each(Object.entries(FAULTS))('is done once when %s, and then once more', async (_, fault) => {
    const press = await open(business);
    service.disturb({ ...fault, ...(isSentOnce && { times: 1 }), only: request });
    await pressUntilDone(press, 1);
    expect(holds(business)).toEqual(once);
    await pressUntilDone(press, 2);
    service.recover();
    // A round trip, behind whatever the service had still to carry out.
    await openOrder(business);
    expect(holds(business)).toEqual(twice);
  });

  test('is done once when nothing is heard after it, and then once more', async () => {
    const press = await open(business);
    const reconnect = await cutAfter(request);
    expect(await press(1)).toBe(false);
    await reconnect();
    await pressUntilDone(press, 1);
    expect(holds(business)).toEqual(once);
    await pressUntilDone(press, 2);
    expect(holds(business)).toEqual(twice);
  });

  test.runIf(isMoney)('is done once when the app is restarted before it arrives', async () => {
    const press = await open(business);
    service.disturb({ kind: 'belated', times: EVERY_SEND, only: request });
    expect(await press(1)).toBe(false);
    business = await restartApp(service);
    await pressUntilDone(await open(business), 1);
    service.recover();
    await openOrder(business);
    expect(holds(business)).toEqual(once);
  });
});
