import { catalogEditRepository, catalogRepository } from '@brivel/catalog';
import { cartLine } from '@brivel/payments/testing';
import { labelPrintService } from '@brivel/printing';
import { expect, test, vi } from 'vitest';
import { alerts, openSale } from '../testing/open-sale';

const ticketCart = [
  cartLine({ lineId: 'a', productId: 4 }),
  cartLine({ lineId: 'k', productId: 0, lineType: 'custom' }),
];

test("a product's label needs cannabis details, and its sheet stays open on a failed print", async () => {
  const { labels } = (await openSale({ ticketCart })).sale;
  vi.spyOn(catalogRepository, 'getProductById')
    .mockResolvedValueOnce({ id: 8 })
    .mockResolvedValueOnce({ id: 9, name: 'Haze', productCannabis: { strain: 'Haze' } });
  await labels.openProduct(8);
  expect(alerts()).toEqual(['Label unavailable: This product has no cannabis label details.']);

  await labels.openProduct(9);
  const print = vi.spyOn(labelPrintService, 'printCartLineLabel');
  await expect(labels.print(3, '2x1')).rejects.toThrow(/./);
  expect(print.mock.calls[0]?.[0]).toMatchObject({
    name: 'Haze',
    quantity: 3,
    productCannabisModel: { strain: 'Haze' },
  });
  expect(labels.getState().product).not.toBeNull();
});

test("a line's label replaces a product's that is still loading, and goes through the register", async () => {
  const { sale, actions } = await openSale({ ticketCart });
  vi.spyOn(catalogRepository, 'getProductById').mockResolvedValue({ id: 9, productCannabisModel: {} });
  const loading = sale.labels.openProduct(9);
  sale.labels.openLine('a');
  await loading;
  await sale.labels.print(2, '2x1');
  expect(actions.onPrintCartLineLabel.mock.calls).toEqual([['a', 2, '2x1', undefined, undefined]]);
  expect(sale.labels.getState()).toMatchObject({ lineId: null, product: null });
});

test('a weight is saved as typed into both forms of the record, and never for a keypad line', async () => {
  const { sale, actions } = await openSale({ ticketCart });
  const { labels } = sale;
  const record = { id: 4, name: 'Haze', productCannabis: { strain: 'Haze' } };
  vi.spyOn(catalogEditRepository, 'fetchProduct').mockResolvedValue(record);
  const save = vi.spyOn(catalogEditRepository, 'updateProduct').mockResolvedValue(record);
  labels.openLine('k');
  await expect(labels.saveWeight('1')).rejects.toThrow('Select a catalog product');
  labels.openLine('a');
  await labels.saveWeight('3.5 g');
  const model = { strain: 'Haze', defaultLabelWeight: '3.5 g' };
  expect(save.mock.calls).toEqual([[3, 5, 4, { ...record, productCannabis: model, productCannabisModel: model }]]);
  expect(actions.onLabelWeightSaved.mock.calls).toEqual([[4, '3.5 g']]);
});
