import { heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { catalogEditRepository } from '@brivel/catalog';
import { connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { renderTranslated } from '../testing/render-translated';
import type { ProductBrowserItem, ProductBrowserProps as Props } from './browser-props';
import { ProductBrowser } from './product-browser';

const HAZE: ProductBrowserItem = { id: 1, name: 'Haze', price: 10, rldManufacturer: 'Acme' };
const KUSH: ProductBrowserItem = { id: 2, name: 'Kush', price: 12, rldManufacturer: 'Mesa', quantity: 0 };

async function show(given: Partial<Props> = {}) {
  const host = {
    onSearchChange: vi.fn(),
    onOfferScan: vi.fn(),
    onSelectProduct: vi.fn(),
    onApplyProductAvailability: vi.fn(),
    onMakeProductAvailable: vi.fn(),
    onAddProductWithQuickPrice: vi.fn(),
    onLoadMore: vi.fn(),
    onRefresh: vi.fn(),
    onBulkModeChange: vi.fn(),
  };
  const store = { businessType: 'cannabis', storeId: 3, menuId: 8, canMoveStock: true };
  let props: Props = { ...host, ...store, products: [HAZE, KUSH], searchQuery: '', ...given };
  const { rerender } = await renderTranslated(<ProductBrowser {...props} />);
  return {
    ...host,
    give: (change: Partial<Props>) => rerender(<ProductBrowser {...(props = { ...props, ...change })} />),
  };
}

async function press(text: string) {
  fireEvent.click(screen.queryByLabelText(text) ?? screen.getByText(text));
  await act(settle);
}

const listed = () => ['Haze', 'Kush'].filter((name) => screen.queryByLabelText(`Actions for ${name}`));

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

test.each<[string, Partial<Props>]>([
  ['tile', { businessType: 'restaurant' }],
  ['card', {}],
  ['line', { catalogView: { view: 'list' } }],
])("a %s sells only what is available, through the host's newest handler", async (_, props) => {
  const host = await show(props);
  const onSelectProduct = vi.fn();
  host.give({ onSelectProduct });
  await press('Kush');
  await press('Haze');
  expect(onSelectProduct.mock.calls).toEqual([[1]]);

  await press('Actions for Kush');
  expect(screen.queryByText('Move to Waste') !== null).toBe(!props.businessType);
  await press('Availability');
  await press('Indefinitely');
  await press('Apply');
  expect(host.onApplyProductAvailability.mock.calls).toEqual([[2, 'INDEFINITE']]);
});

test.each<[Partial<ProductBrowserItem>, string]>([
  [{ pricing: { displayMode: 'DUAL_PRICING', cashPrice: 10, cardPrice: 10.4 } }, 'Cash $10.00 | Card $10.40'],
  [{ pricing: { displayMode: 'DUAL_PRICING', cardPrice: null }, cashPrice: '9.5' }, '$9.50'],
  [{ price: 'soon' }, '$0.00'],
  [{ rldPriceLabel: 'Price by weight' }, 'Price by weight'],
])('the price of %j reads %s', async (fields, label) => {
  await show({ businessType: 'retail', products: [{ ...HAZE, ...fields }] });
  const card = screen.getByText('Haze').closest('button');
  expect(card?.textContent.replaceAll('\u00a0', ' ').split('Kitchen')[1]).toBe(label);
});

test('Enter hands over a whole offer code, and nothing else', async () => {
  const host = await show();
  const code = `KQ-${'a'.repeat(22)}`;
  for (const searchQuery of ['haze', 'ABCD-2345', code]) {
    host.give({ searchQuery });
    fireEvent.keyDown(screen.getByRole('searchbox'), { key: 'Enter' });
  }
  expect([host.onSearchChange.mock.calls, host.onOfferScan.mock.calls]).toEqual([[['']], [[code]]]);
});

test('a filter ends with a new search, and does not come back once its group was gone', async () => {
  const host = await show();
  await press('Mesa, 1 product');
  expect(listed()).toEqual(['Kush']);
  host.give({ products: [HAZE] });
  host.give({ products: [HAZE, KUSH] });
  expect(listed()).toEqual(['Haze', 'Kush']);
  await press('Mesa, 1 product');
  host.give({ searchQuery: 'a' });
  expect(listed()).toEqual(['Haze', 'Kush']);
});

test('a moved product is gone at once and until a page agrees; a refused move leaves it', async () => {
  const host = await show();
  await press('Actions for Haze');
  act(() => connectivityStore.setNetworkConnected(false));
  await press('Move to Waste');
  screen.getByText('Catalog edits require a connection. Reconnect, then try again.');
  expect(listed()).toEqual(['Haze', 'Kush']);

  const answer = heldReply();
  const move = vi.spyOn(catalogEditRepository, 'moveProductStockRoom').mockImplementation(answer.reply);
  for (const text of ['Move to Waste', 'Move to Back Stock', 'Close']) await press(text);
  screen.getByText('Moving stock...');
  await act(() => answer.release());
  expect([move.mock.calls, host.onRefresh.mock.calls.length]).toEqual([[[3, 8, 1, 'SALES', 'WASTE']], 1]);
  host.give({ products: [{ ...HAZE }, KUSH] });
  expect(listed()).toEqual(['Kush']);
  host.give({ products: [KUSH] });
  host.give({ products: [HAZE, KUSH] });
  expect(listed()).toEqual(['Haze', 'Kush']);
});

test("a quick price is sent only when valid, and a regulator's product goes to its own sheet", async () => {
  const host = await show({ products: [HAZE, { ...KUSH, rldInventoryId: '7' }] });
  await press('Actions for Haze');
  await press('Quick price');
  for (const value of ['', '-3', '4.999']) {
    fireEvent.change(screen.getByLabelText('Price'), { target: { value } });
    await press('Save & add');
  }
  await press('Actions for Kush');
  await press('Product setup');
  expect([host.onAddProductWithQuickPrice.mock.calls, host.onSelectProduct.mock.calls]).toEqual([
    [[1, 5, true]],
    [[2]],
  ]);
});

test('a bulk selection outlasts a search, is saved whole, and ends with the category', async () => {
  const update = vi.spyOn(catalogEditRepository, 'bulkUpdateCannabisProducts');
  update.mockResolvedValue({ requestedCount: 2, updatedProductIds: [2, 1], failed: [] });
  const host = await show();
  expect(host.onBulkModeChange.mock.calls).toEqual([[false]]);
  host.give({ bulkMode: true });
  await press('Haze');
  host.give({ selectedCategoryLabel: 'Flower' });
  expect([screen.queryByText('Edit selected'), host.onBulkModeChange.mock.calls.length]).toEqual([null, 2]);

  await press('Kush');
  host.give({ searchQuery: 'haze', products: [HAZE] });
  await press('Haze');
  await press('Edit selected');
  await press('Apply Unit of measure');
  fireEvent.click(screen.getByRole('button', { name: 'Update 2 products' }));
  await act(settle);
  expect(update.mock.calls).toMatchObject([[3, 8, { productIds: [2, 1], compliance: { uom: 'g' } }]]);
  screen.getByText('0 selected');
  expect([host.onRefresh.mock.calls.length, host.onSelectProduct.mock.calls]).toEqual([1, []]);
});

test('an empty list says where was searched, and whether the device is offline', async () => {
  await show({ products: [], searchQuery: 'vape', selectedCategoryLabel: 'Flower' });
  screen.getByText(/^No matching products/);
  screen.getByText(/^Only Flower was searched/);
  act(() => connectivityStore.setNetworkConnected(false));
  screen.getByText(/^The catalog is unavailable offline/);
  screen.getByText('Load More');
});
