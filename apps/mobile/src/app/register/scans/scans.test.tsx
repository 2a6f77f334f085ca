import { cashierApi } from '@brivel/api';
import { settle } from '@brivel/api/testing';
import { getNativeRegisterAccess, lockNativeRegister, unlockNativeRegister } from '@brivel/core';
import { device } from '@brivel/device';
import { expect, test, vi } from 'vitest';
import { alerts, openSale } from '../testing/open-sale';
import { productView, registerView } from '../testing/views';

const OFFER = `KQ-${'a'.repeat(22)}`;
const open = () =>
  openSale({ products: [productView(4, { rldBarcode: '7001' }), productView(5, { rldBarcode: '7002' })] });

test('a scanner that rests on a code adds its product once in 1.5 s, and another code at once', async () => {
  const { sale, actions } = await open();
  const clock = vi.spyOn(device.clock, 'monotonic');
  for (const [at, code] of [
    [0, '7001'],
    [1499, ' 7001 '],
    [1500, '7001'],
    [1501, '7002'],
  ] as const) {
    clock.mockReturnValue(at);
    await sale.scans.handleScan(code);
  }
  expect(actions.onSelectProduct.mock.calls).toEqual([[4], [4], [5]]);
});

test.each<[string, (opened: Awaited<ReturnType<typeof open>>) => unknown]>([
  ['locked', () => lockNativeRegister()],
  ['past its idle limit', () => vi.spyOn(device.clock, 'now').mockReturnValue(Date.now() + 400_000)],
  ['saving', ({ change }) => change({ status: 'loading' })],
  ['taking cash', ({ sale }) => sale.payment.openCashTender()],
  [
    'showing a product',
    ({ change }) => change({ productDetailModal: { ...registerView().productDetailModal, visible: true } }),
  ],
])('a scan is ignored while the register is %s, and counts when it is repeated afterwards', async (_, occupy) => {
  const opened = await open();
  const { sale, actions } = opened;
  await occupy(opened);
  await sale.scans.handleScan('7001');
  expect(actions.onSelectProduct).not.toHaveBeenCalled();

  unlockNativeRegister('test', null);
  sale.payment.closeSheet();
  await opened.change({ status: 'ready', productDetailModal: registerView().productDetailModal });
  await sale.scans.handleScan('7001');
  expect(actions.onSelectProduct).toHaveBeenCalledOnce();
});

test('whoever scans works the register, though nobody touches its screen', async () => {
  const { sale } = await open();
  const later = getNativeRegisterAccess().lastActivityAt + 200_000;
  vi.spyOn(device.clock, 'now').mockReturnValue(later);
  await sale.scans.handleScan('7001');
  expect(getNativeRegisterAccess()).toMatchObject({ locked: false, lastActivityAt: later });
});

test('a scan counts while the products of a search are on their way', async () => {
  const { sale, actions, change } = await open();
  await change({ status: 'loading', reading: 'shelf' });
  await sale.scans.handleScan('7001');
  expect(actions.onSelectProduct).toHaveBeenCalledOnce();
});

test.each([
  [OFFER, 'BARCODE_SCAN'],
  [`https://shop.test/offers/${OFFER}`, 'QR_SCAN'],
])('%s is looked up as an offer from a %s', async (text, source) => {
  const { sale, service } = await open();
  await sale.scans.handleScan(text);
  expect(service.requests).toMatchObject([{ path: 'marketing/offers/resolve', body: { code: OFFER, source } }]);
});

test('a reply that holds no offer is a refusal, and opens no sheet', async () => {
  const { sale } = await openSale({}, { 'POST marketing/offers/resolve': { message: 'Done' } });
  await sale.scans.handleScan(OFFER);
  expect(sale.offerLookup.getState()).toMatchObject({ resolved: null, busy: false });
  expect(alerts()).toEqual(['Email special unavailable: This email special cannot be redeemed.']);
});

test('a coupon is applied in its sheet; an unknown code and a licence are explained', async () => {
  const { sale, actions } = await open();
  const find = vi.spyOn(cashierApi.coupons, 'getByCode').mockResolvedValueOnce({ id: 9 }).mockResolvedValueOnce(null);
  for (const text of ['brivel-coupon:ten', '9999', '@ANSI 636009']) await sale.scans.handleScan(text);
  expect(find.mock.calls).toEqual([
    [3, 'TEN'],
    [3, '9999'],
  ]);
  expect(actions.onApplyCouponCode.mock.calls).toEqual([['TEN']]);
  expect(sale.discounts.getState()).toMatchObject({ sheetOpen: true, couponText: 'TEN' });
  expect(alerts()).toEqual([
    'Coupon not available: This code does not match an available coupon. No product shown here has this code either. Search for the product by name.',
    expect.stringContaining('Identity scan'),
  ]);
});

test('a package of another category is sold, and what says that it is a coupon stays one', async () => {
  const { sale, actions } = await open();
  const find = vi.spyOn(cashierApi.coupons, 'getByCode').mockResolvedValue(null);
  actions.findPackage.mockReturnValue(9);
  for (const text of ['8001', 'brivel-coupon:8001', '7001']) await sale.scans.handleScan(text);
  expect(actions.onSelectProduct.mock.calls).toEqual([[9], [4]]);
  expect(find.mock.calls).toEqual([[3, '8001']]);
});

test.each<[string, (opened: Awaited<ReturnType<typeof open>>) => unknown]>([
  ['a payment has begun', ({ sale }) => sale.payment.openCashTender()],
  [
    'the total is being checked',
    ({ sale, actions }) => {
      actions.onPreflightCharge.mockReturnValue(new Promise(() => undefined));
      void sale.payment.charge();
    },
  ],
  [
    'the next sale has begun',
    async ({ change }) => {
      await change({ ticketCart: [] });
      await change({ ticketCart: registerView().ticketCart });
    },
  ],
  ['the store has changed', ({ change }) => change({ operatingStoreId: 4 })],
])('a coupon that is found after %s is dropped', async (_, goOn) => {
  const opened = await open();
  let find = (_coupon: { id: number }) => {};
  vi.spyOn(cashierApi.coupons, 'getByCode').mockReturnValue(new Promise((resolve) => (find = resolve)));
  void opened.sale.scans.handleScan('TEN');
  await opened.sale.scans.handleScan('7001');
  await goOn(opened);
  find({ id: 9 });
  await settle();
  expect(opened.actions.onApplyCouponCode).not.toHaveBeenCalled();
  expect(opened.actions.onSelectProduct).not.toHaveBeenCalled();
  expect([opened.sale.discounts.getState().sheetOpen, alerts()]).toEqual([false, []]);
});
