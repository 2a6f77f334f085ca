import { heldReply, scriptAppService, settle } from '@brivel/api/testing';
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
  const onConfigured = vi.fn<AddProductToOrderModalProps['onConfigured']>();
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

test('quick typing searches once, and lists what is on sale', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  scriptAppService();
  const products = vi.spyOn(orderManagementRepository, 'fetchProducts');
  products.mockResolvedValue([{ id: 1 }, { id: 2, active: false }]);
  const { flow } = sheet();
  onTestFinished(flow.open(1));
  for (const text of [' t', ' ta', ' tac']) {
    flow.typeSearch(text);
    await vi.advanceTimersByTimeAsync(200);
  }
  await vi.advanceTimersByTimeAsync(20);
  expect(products.mock.calls.map(([query]) => query.search)).toEqual([undefined, 'tac']);
  expect(flow.getState()).toMatchObject({ products: [{ id: 1 }], listLoading: false });
});

test.each([
  [{ id: 2, type: 'To Go' }, [1, 3]],
  [{ id: 1, type: 'Dine In' }, [1, 2]],
  [null, [1, 2, 3]],
])('an order of type %o is offered products %j', async (orderTypeModel, offered) => {
  scriptAppService();
  vi.spyOn(orderManagementRepository, 'fetchProducts').mockResolvedValue([
    { id: 1 },
    { id: 2, dineInOnly: true },
    { id: 3, allowedOrderTypeIds: [2] },
    { id: 4, snoozeActiveUntil: new Date(Date.now() + 60_000).toISOString() },
  ]);
  const { flow } = sheet({ orderTypeModel });
  onTestFinished(flow.open(1));
  await settle();
  expect(flow.getState().products.map(({ id }) => id)).toEqual(offered);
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

test.each([
  ['MEDICAL', 8],
  ['ADULT_USE', 10],
])('a product added to an order for %s costs $%d', async (cannabisSaleMode, price) => {
  const flower = { id: 3, name: 'Blue Haze', basePrice: 10, medicalPrice: 8, productCannabisModel: { id: 1 } };
  const product = { ...flower, controlledTags: [{ id: 1 }] };
  scriptAppService();
  vi.spyOn(orderManagementRepository, 'fetchProducts').mockResolvedValue([product]);
  vi.spyOn(orderManagementRepository, 'fetchProduct').mockResolvedValue(product);
  const onConfigured = vi.fn<AddProductToOrderModalProps['onConfigured']>();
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
