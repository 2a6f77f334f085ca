/*
 * Sells one product through three routes after each of a series of edits, and expects the same
 * price and options from all of them. The scripted service keeps a single record in a variable:
 * reads answer with it and writes change it, so the edits build on one another. Each round sells
 * offline, online and from a saved order, and stores the results under the edit's name. One
 * comparison at the end covers all the rounds, so a failure shows which edit and which route
 * differ.
 */
import { settle, type SentRequest } from '@brivel/api/testing';
import {
  buildCartLineFromDetail,
  catalogEditRepository as edits,
  catalogRepository,
  initialMobileModifiers,
} from '@brivel/catalog';
import { connectivityStore } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import type { ProductDetail } from '@brivel/records';
import { openRegister } from '@brivel/register/testing';
import { expect, test } from 'vitest';
import { orderManagementRepository } from './order-management-repository';

/** As the service holds it: its options and add-ons are the menu's, and it only refers to them. */
const LATTE = {
  id: 1,
  name: 'Latte',
  basePrice: 4,
  active: true,
  categoryModel: { id: 1, menuId: 7 },
  productVariantGroups: [],
  productAddOnList: [],
  variantMappings: [{ variantPrice: 0.75, defaultSelected: true, measurements: [{ variantId: 5 }] }],
  addOnIds: [9],
};
/**
 * The menu prices Oat at 1.25, while the product's own mapping says 0.75. The sales must show
 * 0.75, so a route that took the menu's price would fail. Variant 6 has no mapping on the product
 * and must not turn up in a sale.
 */
const MILKS = [
  { id: 2, name: 'Milk', productVariants: [{ id: 5, variantName: 'Oat', variantPrice: 1.25 }, { id: 6 }] },
];
/**
 * Store 3 and menu 7, spread as the first two arguments of every edit. They have to agree with
 * BULK, with the record's categoryModel and with the menu number in the scripted paths.
 */
const place = [3, 7] as const;
const BULK = { productIds: [1], storeId: 3, reason: 'Costs', requestKey: 'key' };

/**
 * The order counts: each edit starts from the record that the one before it left. The names are
 * keys in the results, so two equal names would overwrite each other.
 */
const EDITS: [string, () => Promise<unknown>][] = [
  ['a new record', () => edits.updateProduct(...place, 1, { ...LATTE, name: 'Caffè latte' })],
  ['a new price', () => edits.updateProductBasePrice(...place, 1, 5)],
  ['being switched off', () => edits.updateProductActive(...place, 1, false)],
  ['a snooze', () => edits.applyProductSnooze(...place, 1, { preset: 'FOUR_HOURS' })],
  ['the end of a snooze', () => edits.clearProductSnooze(...place, 1)],
  ['a new tag', () => edits.assignProductTags(...place, 1, [3])],
  ['a move to another stock room', () => edits.moveProductStockRoom(...place, 1, 'SALES', 'BACK_STOCK')],
  ['a bulk price', () => edits.bulkModifyProductPrice(...place, { ...BULK, priceType: 'SET', fixedPrice: 6 })],
  ['a bulk edit', () => edits.bulkUpdateCannabisProducts(...place, { ...BULK, basePrice: 7 })],
  [
    'a new photo',
    () =>
      edits.uploadProductPhoto(...place, 1, { uri: 'file:///latte.png', filename: 'latte.png', mimeType: 'image/png' }),
  ],
];

test('a product sells with the same options at the same price online, offline and from a saved order, after every edit', async () => {
  let latte: object = LATTE;
  // Merges the sent body over the record, so fields that an edit leaves out keep their value.
  const save = ({ body }: SentRequest) => (latte = { ...latte, ...asRecord(body) });
  const { actions, ticket } = await openRegister({
    script: {
      'GET product/1': () => latte,
      'GET product/1/pos-detail': () => latte,
      'GET product/50/0': () => [latte],
      'PUT product/update/1': save,
      'PUT product/bulk-modify': () => ((latte = { ...latte, basePrice: 6 }), null),
      'POST menuboard/products/1/media': () => Response.json({ url: 'https://pictures.test/latte.png' }),
      'GET variant-group/getAll/7': MILKS,
      'GET addOns/getAll/7': [{ id: 9, addOnName: 'Syrup', addOnPrice: 0.5 }],
    },
  });

  // The photo edit names this uri, so the file has to exist on the test device before the edits
  // run.
  testDevice.files.set('file:///latte.png', new Uint8Array(1));

  // Picks the product's initial options and one of add-on 9, then puts the line in the cart
  // through the register's own action. What is compared is read back from the cart, not from the
  // line that was built.
  async function sell(product: ProductDetail) {
    const selectedVariants = initialMobileModifiers(product);
    const line = { product, quantity: 1, selectedVariants, addonQuantities: new Map([[9, 1]]), lineNote: '' };
    await actions.onProductDetailConfirmCart([buildCartLineFromDetail(line)]);
    const [sold] = ticket().cart;
    return [sold?.unitPrice, sold?.variants?.map(({ name, price }) => [name, price]), sold?.addons?.length];
  }
  // Offline goes first, so it can't profit from the online read of the same round. The connection
  // is restored before the other two sales, and the next edit therefore starts online.
  async function everySale() {
    connectivityStore.setNetworkConnected(false);
    const offline = await sell(await catalogRepository.getProductById(1));
    connectivityStore.setNetworkConnected(true);
    return {
      offline,
      online: await sell(await catalogRepository.getProductById(1)),
      savedOrder: await sell(await orderManagementRepository.fetchProduct(1)),
    };
  }
  // The unit price is the base price alone: soldAt(5) expects 5, with the 0.75 for Oat listed
  // separately and one add-on.
  const soldAt = (price: number) => [price, [['Oat', 0.75]], 1];

  const sales: Record<string, unknown> = { 'no edit': await everySale() };
  for (const [name, edit] of EDITS) {
    await edit();
    await settle();
    sales[name] = await everySale();
  }
  // One price for each round, starting with the unedited one. The new price makes it 5 from the
  // third round on, the bulk price 6 and the bulk edit 7, which the photo leaves alone. An edit
  // that is added or moved needs its price here; a missing one counts as 0.
  const prices = [4, 4, 5, 5, 5, 5, 5, 5, 6, 7, 7];
  const expected = ['no edit', ...EDITS.map(([name]) => name)].map((name, index) => {
    const sold = soldAt(prices[index] ?? 0);
    return [name, { offline: sold, online: sold, savedOrder: sold }];
  });
  expect(sales).toEqual(Object.fromEntries(expected));
});
