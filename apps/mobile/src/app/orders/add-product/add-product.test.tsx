import { heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import type { CartLineItem } from '@brivel/records';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { orderManagementRepository } from '../saved-order';
import { createAddProductFlow } from './add-product-flow';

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

function sheet() {
  const host = { onClose: vi.fn<() => void>(), setMessage: vi.fn<(message: string | null) => void>() };
  return { host, flow: createAddProductFlow(() => ({ ...host, visible: true, orderId: 9, menuId: 1, busy: false })) };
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

test('a line is added once, with every add-on charged', async () => {
  const service = scriptAppService();
  const { flow, host } = sheet();
  await Promise.all([flow.addConfiguredLine([LINE]), flow.addConfiguredLine([LINE])]);
  expect(service.requests).toMatchObject([
    { path: 'order-details/9/add', body: { basePrice: 4, orderDetailsAddOnModelList: [{ addonPrice: 0.3 }] } },
  ]);
  expect(host.setMessage).toHaveBeenLastCalledWith('Item added to order.');
});
