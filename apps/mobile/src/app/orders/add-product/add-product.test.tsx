import { failure, heldReply, inTurn, scriptAppService, settle } from '@brivel/api/testing';
import { BrivelI18nProvider, ensureMobileI18n } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import type { CartLineItem, SavedOrder } from '@brivel/records';
import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { orderManagementRepository } from '../load-and-save';
import { type AddProductToOrderModalProps, createAddProductFlow } from './add-product-flow';
import { AddProductToOrderModal } from './add-product-to-order-modal';

const LINE: CartLineItem = {
  lineId: 'a',
  lineType: 'product',
  productId: 3,
  categoryId: 1,
  name: 'Tacos',
  quantity: 1,
  unitPrice: 4,
  addons: [{ addonId: 1, name: 'Lime', unitPrice: 0.1, quantity: 3 }],
};

const ORDER = normalizeMobileSavedOrder({ id: 9, storeId: 3 });

function sheet(fields: Partial<SavedOrder> = {}) {
  const onConfigured = vi.fn<NonNullable<AddProductToOrderModalProps['onConfigured']>>();
  const props = {
    visible: true,
    order: { ...ORDER, ...fields },
    menuId: 1,
    busy: false,
    onClose: vi.fn(),
    setMessage: vi.fn(),
    onConfigured,
  };
  return { onConfigured, flow: createAddProductFlow(() => props) };
}

beforeEach(async () => {
  await signInForTest();
});

test('quick typing searches once, and lists every active product', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  scriptAppService();
  const products = vi.spyOn(orderManagementRepository, 'fetchProducts');
  const snoozed = { id: 3, dineInOnly: true, snoozeActiveUntil: new Date(Date.now() + 60_000).toISOString() };
  products.mockResolvedValue([{ id: 1 }, { id: 2, active: false }, snoozed]);
  const { flow } = sheet();
  onTestFinished(flow.open(1));
  for (const text of [' t', ' ta', ' tac']) {
    flow.typeSearch(text);
    await vi.advanceTimersByTimeAsync(200);
  }
  await vi.advanceTimersByTimeAsync(20);
  expect(products.mock.calls.map(([query]) => query.search)).toEqual([undefined, 'tac']);
  expect(flow.getState()).toMatchObject({ products: [{ id: 1 }, { id: 3 }], listLoading: false });
});

test('a detail that arrives after its sheet was closed does not open it again', async () => {
  const held = heldReply();
  scriptAppService({ 'GET product/3/pos-detail': held.reply });
  const { flow } = sheet();
  void flow.openProductDetail({ id: 3 });
  await settle();
  flow.closeDetail();
  await held.release({ id: 3 });
  expect(flow.getState().selected).toBeNull();
});

test('a line is handed over once, with every add-on charged, and a failure keeps the sheet', async () => {
  const { flow, onConfigured } = sheet();
  onConfigured.mockRejectedValue(new Error('Sold out.'));
  await Promise.all([flow.addConfiguredLine([LINE]), flow.addConfiguredLine([LINE])]);
  expect(onConfigured.mock.calls).toMatchObject([
    [{ basePrice: 4, orderDetailsAddOnModelList: [{ addonPrice: 0.3 }] }],
  ]);
  expect(flow.getState()).toMatchObject({ saving: false, failure: 'Sold out.' });
});

test('left to itself, the sheet adds a line once, however often its answer is lost', async () => {
  const order = { id: 9, totalAmount: 0, items: [] };
  const service = scriptAppService({ 'GET order/admin/9': order, 'PUT order-details/9/add': inTurn(failure(408), {}) });
  const told = { onClose: vi.fn(), onAdded: vi.fn(), setMessage: vi.fn() };
  const flow = createAddProductFlow(() => ({ visible: true, order: ORDER, menuId: 1, busy: false, ...told }));
  await flow.addConfiguredLine([LINE]);
  expect([flow.getState().failure !== null, told.onClose.mock.calls.length]).toEqual([true, 0]);
  // The order that the sheet was opened on is needed to know the line again.
  expect(told.onAdded).not.toHaveBeenCalled();
  await flow.addConfiguredLine([LINE]);
  expect(told.setMessage).toHaveBeenLastCalledWith('Item added to order.');
  expect([told.onClose.mock.calls.length, told.onAdded.mock.calls.length]).toEqual([1, 1]);
  const sends = service.requests.filter(({ method }) => method === 'PUT');
  expect(new Set(sends.map(({ headers }) => headers['x-idempotency-key'])).size).toBe(1);
});

test.each([
  ['MEDICAL', 8],
  ['ADULT_USE', 10],
])('a product added to an order for %s costs $%d', async (cannabisSaleMode, price) => {
  const flower = { id: 3, name: 'Blue Haze', basePrice: 10, medicalPrice: 8, productCannabisModel: { id: 1 } };
  const product = { ...flower, controlledTags: [{ id: 1 }] };
  scriptAppService();
  vi.spyOn(orderManagementRepository, 'fetchProducts').mockResolvedValue([product]);
  vi.spyOn(orderManagementRepository, 'fetchProduct').mockResolvedValue(product);
  const onConfigured = vi.fn<NonNullable<AddProductToOrderModalProps['onConfigured']>>();
  const props = { visible: true, menuId: 1, busy: false, onClose: vi.fn(), setMessage: vi.fn(), onConfigured };
  render(
    <BrivelI18nProvider i18n={await ensureMobileI18n()}>
      <AddProductToOrderModal {...props} order={{ ...ORDER, cannabisSaleMode }} />
    </BrivelI18nProvider>,
  );
  fireEvent.click(await screen.findByRole('button', { name: /^Blue Haze/ }));
  await act(settle);
  fireEvent.click(screen.getByRole('button', { name: 'Add to cart' }));
  await act(settle);
  expect(onConfigured.mock.calls).toMatchObject([[{ basePrice: price }]]);
});
