import { failure, heldReply, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { authStore, connectivityStore, setActiveCashierSession, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import { createLatch } from '@brivel/device/testing/peers';
import { buildDrawerKickEscPos } from '@brivel/receipts';
import { cacheCannabisReceiptLicense, onCannabisReceiptLicenseRequested } from '@brivel/regulator';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { OrderOnDevice } from '../orders/orders-on-device';
import { createWebShellPrintQueueScope, type PrintQueue, summarizePrintQueue } from '../queue';
import type { PrintResult } from '../service';
import { saveOpenDrawerOnCash, savePrinterUsbConfig } from '../settings';
import { keepRetailLicense } from '../server-config';
import { printTemplateProvenance, type RenderedPrintTemplate } from '../templates';
import { createPrintTemplatePort } from '../templates/template-port';
import { APPROVED_TEMPLATE, paperText, startReceiptPrinting } from '../testing/receipt-counter';
import { loadMobileDeliveryReceipt, type CustomerReceiptPrintRequest } from '.';
import type { ReceiptPrintingParts } from './receipt-printing';

const ORDER_READ = 'GET order/admin/41';
const CANNABIS_READ = 'GET cannabis-settings/getAll/3';
const parameter = (name: string, value: string) => ({ [`GET configuration/getByParameter/${name}`]: { value } });
const store = { id: 3, taxRate: 0.08 };
const restaurant = { restaurantName: 'Mesa Cafe', businessType: 'restaurant', storeContext: store };
const dispensary = { ...restaurant, businessType: 'cannabis' };
const taco = { productName: 'Taco', basePrice: 10, quantity: 1 };
const ORDER = { id: 41, storeId: 3, paid: true, tax: 0.8, totalAmount: 10.8, orderDetailsModelList: [taco] };
const DRAWER = paperText(buildDrawerKickEscPos());

const setUpPrinter = () =>
  Promise.all([savePrinterUsbConfig({ vendorId: 1, productId: 2 }), saveOpenDrawerOnCash(true)]);

async function openCounter(script: Script = {}, parts: Partial<ReceiptPrintingParts> = {}) {
  const service = scriptAppService({
    [ORDER_READ]: ORDER,
    'GET order/admin/-1': failure(404, 'No such order'),
    ...script,
  });
  const usb = (testDevice.printers = createFakePrinters());
  await setUpPrinter();
  const { printCustomerReceipt, reports, queue } = startReceiptPrinting(parts);
  const print = (request: Partial<CustomerReceiptPrintRequest> = {}) =>
    printCustomerReceipt({ orderId: 41, snapshot: restaurant, ...request });
  const papers = () => usb.jobs.map(({ bytes }) => paperText(bytes));
  return {
    service,
    usb,
    reports,
    queue,
    print,
    papers,
    async ordersToCheck(queue: PrintQueue) {
      await queue.recoverInterrupted();
      return summarizePrintQueue(await queue.getQueue()).ordersToReview;
    },
    events: () => papers().map((each) => (each === DRAWER ? 'drawer' : 'receipt')),
  };
}

const onDevice = (order: OrderOnDevice) => ({ ordersOnDevice: { findOfflineOrder: async () => order } });

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  cacheCannabisReceiptLicense(3, null);
});

test('a sale opens the drawer, then prints once however often it is asked; a reprint is another paper', async () => {
  const { print, papers, events } = await openCounter();
  expect(await print({ openDrawer: true })).toEqual({ success: true, message: 'Receipt printed.' });
  expect((await print({ openDrawer: true })).message).toBe('Receipt already printed for this order in session.');
  await print({ forceReprint: true, openDrawer: true });
  expect(events()).toEqual(['drawer', 'receipt', 'receipt']);
  expect(papers()[1]).toMatch(/Mesa Cafe[^]*Served By: Jo\n[^]*Total: \$10\.80/);
});

test('two prints at once, and one after a restart, are one paper', async () => {
  const { print, events } = await openCounter();
  await Promise.all([print(), print()]);
  expect((await startReceiptPrinting().printCustomerReceipt({ orderId: 41, snapshot: restaurant })).success).toBe(true);
  expect(events()).toEqual(['receipt']);
});

test('a receipt that a kill cut off before it was made is named after the restart, until it has printed', async () => {
  const silent = createLatch<PrintResult>();
  const { print, events, ordersToCheck } = await openCounter({}, { openCashDrawer: () => silent.opened });
  void print({ openDrawer: true });
  await settle();
  const { queue, printCustomerReceipt } = startReceiptPrinting();
  expect(await ordersToCheck(queue)).toEqual([41]);
  await printCustomerReceipt({ orderId: 41, snapshot: restaurant });
  expect([events(), await ordersToCheck(queue)]).toEqual([['receipt'], []]);
});

test.each([
  ['after it', false],
  ['before it', true],
])('a copy asked for while the receipt is being made is another paper, also when it is done %s', async (_, isFirst) => {
  const drawer = createLatch<PrintResult>();
  const paper = createLatch<boolean>();
  const { print, usb, events } = await openCounter({}, { openCashDrawer: () => drawer.opened });
  usb.accept = () => paper.opened;
  const prints = [print({ openDrawer: true }), print({ forceReprint: true })];
  await settle();
  if (isFirst) paper.open(true);
  await settle();
  drawer.open({ success: true, message: '' });
  await settle();
  paper.open(true);
  await Promise.all(prints);
  expect(events()).toEqual(['receipt', 'receipt']);
});

test('a receipt that failed prints at the next try, without opening the drawer again', async () => {
  const { print, usb, events } = await openCounter();
  usb.accept = () => usb.jobs.length === 0;
  expect(await print({ openDrawer: true })).toMatchObject({
    success: false,
    failureReportId: 'report-1',
    printDiagnostic: { stage: 'usb' },
  });
  usb.accept = () => true;
  await print({ openDrawer: true });
  expect(events()).toEqual(['drawer', 'receipt']);
});

test('a drawer that stays shut is a failure, but the receipt counts as printed', async () => {
  const { print, events } = await openCounter(
    {},
    { openCashDrawer: async () => ({ success: false, message: 'Jammed' }) },
  );
  expect(await print({ openDrawer: true })).toEqual({
    success: false,
    message: 'Receipt printed. Cash drawer command failed: Jammed',
  });
  await print();
  expect(events()).toEqual(['receipt']);
});

test.each([
  [failure(404, 'No such order'), 'No such order'],
  [{ message: 'Session expired' }, 'The service did not send this order. Try again.'],
  [{ ...ORDER, id: 42 }, 'The service did not send this order. Try again.'],
])(
  'an order that can’t be loaded names the step and prints nothing, but the customer gets change (%#)',
  async (answer, message) => {
    const { print, events, reports, queue } = await openCounter({ [ORDER_READ]: answer });
    const result = await print({ openDrawer: true });
    expect(result.message).toBe(`Receipt failed at ordersRepository.getAdminOrder: ${message}`);
    expect([events(), reports, await queue.getQueue()]).toEqual([['drawer'], [], []]);
  },
);

describe('a sale kept on the device', () => {
  const orderDetailsAddOnModelList = [1, 2].map((addonId) => ({ addonId, addonName: 'Extra', addonPrice: 2.5 }));
  const orderPayload = {
    paid: false,
    tax: 1.2,
    totalAmount: 16.2,
    orderDetailsModelList: [{ ...taco, orderDetailsAddOnModelList }],
  };
  const sale = { localId: -1, orderPayload, paymentType: 'cash', cashTendered: 20, changeDue: 3.8 };

  test('prints what was paid, also with two add-ons of one name', async () => {
    const { print, papers } = await openCounter({}, onDevice(sale));
    await print({ orderId: -1 });
    expect(papers()[0]).toMatch(/Amount Tendered: \$20\.00\nChanges: \$3\.80[^]*Total: \$16\.20\n-+\nThank you/);
  });

  test('opens the drawer and prints while the service, known to be out of reach, is silent', async () => {
    const { print, events, service } = await openCounter({}, onDevice(sale));
    const settings = ['ReceiptLayoutV1', 'cardPrice'].map((name) => `GET configuration/getByParameter/${name}`);
    for (const read of ['GET order/admin/-1', ...settings]) service.script[read] = heldReply().reply;
    connectivityStore.setNetworkConnected(false);
    await print({ orderId: -1, openDrawer: true });
    expect(events()).toEqual(['drawer', 'receipt']);
  });

  test('prints and opens the drawer for the next owner too, whose first sale has the same number', async () => {
    const { print, events } = await openCounter({}, onDevice(sale));
    await print({ orderId: -1, openDrawer: true });
    await signInForTest({ tenant: 'bistro' });
    await setUpPrinter();
    await print({ orderId: -1, openDrawer: true });
    expect(events()).toEqual(['drawer', 'receipt', 'drawer', 'receipt']);
  });

  test('that outlasts its owner doesn’t take the place of the next owner’s first receipt', async () => {
    const LAYOUT_READ = 'GET configuration/getByParameter/ReceiptLayoutV1';
    const layout = heldReply();
    const { print, papers, service } = await openCounter({ [LAYOUT_READ]: layout.reply }, onDevice(sale));
    const overtaken = print({ orderId: -1 });
    await settle();
    await signInForTest({ tenant: 'bistro' });
    await setUpPrinter();
    service.script[LAYOUT_READ] = {};
    await layout.release({});
    expect((await overtaken).message).toMatch(/The account or register changed/);
    await print({ orderId: -1, snapshot: { ...restaurant, restaurantName: 'Bistro' } });
    expect(papers()).toEqual([expect.stringContaining('Bistro')]);
  });
});

test.each([
  [0.01, {}, 'Sales Tax (1%): $0.10'],
  [0, parameter('Tax', '0.005'), 'Sales Tax (0.5%): $0.05'],
  [7.5, {}, 'Sales Tax (7.5%): $0.75'],
])('a store rate of %d prints as it is meant', async (taxRate, script, line) => {
  const { print, papers } = await openCounter({ ...script, [ORDER_READ]: { ...ORDER, paid: false, tax: undefined } });
  await print({ snapshot: { ...restaurant, storeContext: { taxRate } } });
  expect(papers()[0]).toContain(line);
});

test('an open check carries its pay link as a code, but one check of a split order doesn’t', async () => {
  const unpaid = { ...ORDER, paid: false };
  const { print, papers } = await openCounter({
    [ORDER_READ]: unpaid,
    'GET order/admin/41/receipt-pay-url': { payUrl: ' https://pay.example/41 ' },
    'GET configuration/getByParameter/cardPrice': failure(403),
    ...parameter('payFromQrOnUnpaidReceipt', ' On '),
    ...parameter('connectedAccount', '0'),
  });
  await print();
  await print({ forceReprint: true, receiptOrder: { ...unpaid, tax: 0.5 } });
  const [whole, check] = papers();
  expect(whole?.match(/https:\/\/pay\.example\/41/g)).toHaveLength(2);
  expect(whole).toContain('Manual Card Entry: $11.43');
  expect(check).toContain('Total: $10.50');
  expect(check).not.toContain('pay.example');
});

describe('a dispensary', () => {
  const licensed = [{ name: 'cannabisRetailLicenseNumber', value: 'CCD-42' }];

  test('without its licence number gives change and asks for it, and prints once it is stored', async () => {
    const asked = vi.fn();
    onTestFinished(onCannabisReceiptLicenseRequested(asked));
    const { print, events } = await openCounter({ [CANNABIS_READ]: [{ name: 'licenseNumber', value: 'older' }] });
    expect((await print({ snapshot: dispensary, openDrawer: true })).message).toMatch(/^A cannabis retail license/);
    expect([events(), asked.mock.calls]).toEqual([['drawer'], [[3]]]);

    scriptAppService({ [ORDER_READ]: ORDER, [CANNABIS_READ]: licensed });
    await print({ snapshot: dispensary, openDrawer: true });
    expect(events()).toEqual(['drawer', 'receipt']);
  });

  test.each([
    ['the device last read that there is none', []],
    ['the device keeps the one that was mistyped', [{ name: 'cannabisRetailLicenseNumber', value: 'CCD-24' }]],
  ])('prints the number that was typed in while its settings can’t be read, though %s', async (_, before) => {
    const { print, papers } = await openCounter({ [CANNABIS_READ]: before });
    await print({ snapshot: dispensary, forceReprint: true });
    scriptAppService({ [ORDER_READ]: ORDER, [CANNABIS_READ]: failure(403) });
    await keepRetailLicense(3, 'CCD-42');
    await print({ snapshot: dispensary, forceReprint: true });
    // As after a restart.
    cacheCannabisReceiptLicense(3, null);
    await print({ snapshot: dispensary, forceReprint: true });
    expect(papers().slice(-2)).toEqual(Array(2).fill(expect.stringContaining('License: CCD-42')));
  });

  test.each([
    ['the cashier whom the page names', 8, {}, 'Sam', 8],
    ['their number, where the device knows no name', 9, {}, 'Cashier', 9],
    ['whoever signed in, where the page names them', 12, {}, 'Jo', 12],
    ['whoever signed in, where the page names no cashier', null, {}, 'Jo', 12],
    ['the number that the order gives', 8, { cashierId: 7 }, 'Cashier', 7],
    ['the order’s own', 8, { cashierModel: { id: 7, employeeName: 'Kim' } }, 'Kim', 7],
    ['the device’s cashier at its own register', undefined, {}, 'Lee', 5],
  ])('names on its receipt %s', async (_, actingCashierId, order, name, id) => {
    const { print, papers } = await openCounter({ [CANNABIS_READ]: licensed, [ORDER_READ]: { ...ORDER, ...order } });
    const cashiers = [
      { id: 5, label: 'Lee' },
      { id: 8, label: 'Sam' },
    ];
    workspaceStore.setState({ selectedCashierId: 5, cashiers });
    const page = createWebShellPrintQueueScope();
    onTestFinished(page.dispose);
    page.setActive(actingCashierId !== undefined);
    page.updateSession({ tenantSlug: 'acme', token: 'test-token', profileId: 12, actingCashierId });
    await print({ snapshot: dispensary });
    expect(papers()[0]).toMatch(new RegExp(`Employee Name: ${name}\\s+Employee No: ${id}\\n`));
  });

  test('keeps no password of the state’s system on the device', async () => {
    const { print } = await openCounter({ [CANNABIS_READ]: [...licensed, { name: 'password', value: 'hunter2' }] });
    await print({ snapshot: dispensary });
    const stored = [...testDevice.stored.values()].join();
    expect(stored).toContain('CCD-42');
    expect(stored).not.toContain('hunter2');
  });

  test('is not asked for a licence that couldn’t be read', async () => {
    const asked = vi.fn();
    onTestFinished(onCannabisReceiptLicenseRequested(asked));
    const { print, events } = await openCounter({ [CANNABIS_READ]: failure(403) });
    expect(await print({ snapshot: dispensary, openDrawer: true })).toEqual({
      success: false,
      message: 'The store’s license number could not be read. Try again.',
    });
    expect([events(), asked.mock.calls]).toEqual([['drawer'], []]);
  });

  test('backs both taxes out of its prices, and adds none to them when its settings can’t be read', async () => {
    const order = { [ORDER_READ]: { ...ORDER, paid: false, tax: 0, totalAmount: 10 } };
    const snapshot = { ...dispensary, storeContext: { ...store, taxIncluded: true } };
    const { print, papers } = await openCounter({
      ...order,
      [CANNABIS_READ]: licensed,
      ...parameter('Excise%20Tax', '12'),
    });
    await print({ snapshot });
    scriptAppService({ ...order, [CANNABIS_READ]: failure(403) });
    await print({ snapshot, forceReprint: true });
    expect(papers()[0]).toMatch(/License: CCD-42[^]*Excise Tax \(12%\): \$1\.00\nTotal: \$10\.00/);
    expect(papers()[1]).toContain('Subtotal: $10.00\nTotal: $10.00');
  });
});

test('a station with a template prints what that renders, and never plain text in its place', async () => {
  const provenance = printTemplateProvenance(APPROVED_TEMPLATE);
  let rendered: RenderedPrintTemplate = { kind: 'zpl', zpl: '^XA', provenance };
  const templates = {
    ...createPrintTemplatePort(),
    resolveNativePrintTemplate: async () => APPROVED_TEMPLATE,
    renderTemplateOrderReceipt: () => rendered,
  };
  const { print, papers } = await openCounter({}, { templates });
  expect((await print()).message).toBe(
    'Receipt failed at resolveProtectedReceiptTemplate: Receipt template produced label content.',
  );
  rendered = { kind: 'bytes', protocol: 'escpos', bytes: Buffer.from('approved'), provenance };
  await print();
  expect(papers()).toEqual(['approved']);
});

describe('a delivery', () => {
  const SPLIT_READ = 'GET delivery/admin/orders/41/compensation';
  const delivery = { ...ORDER, orderTypeName: 'Delivery', totalAmount: 16.15 };
  const frozen = {
    version: 1,
    state: 'FROZEN',
    orderId: 41,
    currency: 'USD',
    driverTipRecipient: 'DRIVER',
    termsId: 1,
    policyRevision: 1,
    staffTipCents: 0,
    driverTipCents: 135,
    deliveryFeeCents: 400,
    driverBaseCents: 400,
    driverPayCents: 535,
    totalCents: 1615,
  };

  test.each([
    ['one that adds up is confirmed', {}, frozen, 'CONFIRMED', 1],
    ['one that is a cent off is not', { totalAmount: 16.14 }, frozen, 'UNCONFIRMED', 1],
    ['nor one of another order', {}, { ...frozen, orderId: 42 }, 'UNCONFIRMED', 1],
    ['nor one that can’t be read', {}, failure(403), 'UNCONFIRMED', 1],
    ['another store’s is not asked for', { storeId: 4 }, frozen, 'UNCONFIRMED', 0],
    ['an order may have none', {}, null, undefined, 1],
    ['a pickup has none', { orderTypeName: 'Pickup' }, frozen, undefined, 0],
  ])('its split: %s', async (_, change, answer, state, reads) => {
    const { requests } = scriptAppService({ [SPLIT_READ]: answer });
    expect((await loadMobileDeliveryReceipt({ ...delivery, ...change }))?.state).toBe(state);
    expect(requests).toHaveLength(reads);
  });

  test('prints its split, also when the token is renewed meanwhile, but not after the cashier has changed', async () => {
    const reply = heldReply();
    const { print, papers, service } = await openCounter({ [ORDER_READ]: delivery, [SPLIT_READ]: reply.reply });
    const overtaken = print();
    await settle();
    setActiveCashierSession({ cashierId: 8 });
    await reply.release(frozen);
    expect((await overtaken).message).toMatch(/^Receipt failed at formatReceiptString: Workspace changed/);

    const next = heldReply();
    service.script[SPLIT_READ] = next.reply;
    const printing = print();
    await settle();
    await authStore.setAuth('renewed', 'acme', { preserveLogin: true });
    await next.release(frozen);
    await printing;
    expect(papers()).toEqual([expect.stringContaining('Driver tip: $1.35\nDelivery fee: $4.00\nTotal: $16.15')]);
  });
});

test('a dispensary’s receipt carries the remembered licence when its settings can’t be read', async () => {
  const { print, papers } = await openCounter({ [CANNABIS_READ]: failure(400) });
  cacheCannabisReceiptLicense(3, 'CCD-77');
  await print({ snapshot: dispensary });
  expect(papers()).toEqual([expect.stringContaining('License: CCD-77')]);
});
