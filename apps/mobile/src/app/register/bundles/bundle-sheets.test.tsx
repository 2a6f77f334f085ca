import type { ProductBundle, ProductDetail } from '@brivel/records';
import type { RestaurantPosViewModel } from '@brivel/register';
import { screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { button, isDisabled, press, shows, showSale } from '../testing/show-sale';
import { registerView } from '../testing/views';
import { createDealPicks, picksAreValid } from './deal-picks';

const SALSA = { id: 4, name: 'Salsa', variantList: [{ id: 90, variantModel: { id: 41, variantName: 'Verde' } }] };
const TACO: ProductDetail = { id: 1, name: 'Taco', basePrice: 6, productVariantGroups: [SALSA] };
const GUMMY: ProductDetail = {
  id: 2,
  name: 'Gummy',
  basePrice: 6,
  productCannabisModel: { storeAvailableQuantity: 2 },
};
const PAIR: ProductBundle = {
  id: 8,
  name: 'Pair',
  fixedPrice: 19.5,
  requiredQuantity: 2,
  active: true,
  productRules: [{ productId: 1 }, { productId: 2 }],
};
const TIERS = [
  { minQuantity: 3, unitPrice: 4.5 },
  { minQuantity: 2, unitPrice: 5 },
];
const DEAL: ProductBundle = { ...PAIR, dealType: 'AUTOMATIC_QUANTITY', pricingMode: 'VOLUME_TIER', priceTiers: TIERS };

function opened(fields: Partial<RestaurantPosViewModel['bundleConfigureModal']>) {
  return {
    bundleConfigureModal: { ...registerView().bundleConfigureModal, visible: true, products: [TACO, GUMMY], ...fields },
  };
}

const radio = (name: string) => screen.getByRole('radio', { name });

test('an edited bundle restores one row for each item, and equal inputs made anew leave the choices', async () => {
  const gummy = { productId: 2, quantity: 1, variantSelections: [] };
  const editing = () => opened({ bundle: { ...PAIR }, editingParentLineId: 'p', initialSelections: [{ ...gummy }] });
  const { actions, change } = await showSale(editing());
  expect([shows('2/2 selected · Ready to add'), shows('$19.50 before tax')]).toEqual([true, true]);
  await press(button('Change Item 2'));
  await press(radio('Verde'));
  await change(editing());
  await press(button('Update bundle'));
  await press(radio('Choose Taco for Item 2'));
  await press(button('Update bundle'));
  const taco = { ...gummy, productId: 1 };
  expect(actions.onConfirmBundleSelections.mock.calls).toEqual([
    [[gummy, { ...taco, variantSelections: [{ groupId: 4, variantId: 41, name: 'Verde' }] }]],
    [[gummy, taco]],
  ]);
});

test('the sheet tells why its quote failed, but not what the register said before', async () => {
  const { change } = await showSale({ ...opened({ bundle: PAIR }), message: 'Taco added.' });
  const told = () => screen.queryAllByRole('alert').map(({ textContent }) => textContent);
  expect(told()).toEqual([]);
  await change({ ...opened({ bundle: PAIR, submitting: true }), message: null });
  await change({ ...opened({ bundle: PAIR }), message: 'The deal has ended.' });
  expect(told()).toEqual(['The deal has ended.']);
});

test('a required row without products can’t be confirmed', async () => {
  await showSale(opened({ bundle: PAIR, products: [] }));
  expect([shows(/^No eligible products for this pack/), isDisabled(button('Add bundle'))]).toEqual([true, true]);
});

test('a deal opens on its smallest size, and is added once exactly that many are picked', async () => {
  const { actions } = await showSale(opened({ bundle: DEAL }));
  await press(button('Add Gummy'));
  expect(shows('1 of 2 selected')).toBe(true);
  await press(radio('3 products at $4.50 each'));
  await press(button('Add Gummy'));
  await press(button('Add Gummy'));
  expect([button('Add Gummy'), button('Add to Cart')].map(isDisabled)).toEqual([true, true]);
  await press(button('Select Taco, product ID 1'));
  await press(button('Add to Cart'));
  expect(actions.onConfirmAutomaticBundleSelections.mock.calls).toEqual([
    [
      [
        { productId: 1, quantity: 1 },
        { productId: 2, quantity: 2 },
      ],
      3,
    ],
  ]);
});

test('taps faster than the screen pass neither stock nor size, and a pick that has sold out since is no pick', () => {
  const picks = createDealPicks(3);
  for (const product of [GUMMY, GUMMY, GUMMY, TACO, TACO]) picks.add(product);
  expect(picks.getState().counts).toEqual({ 1: 1, 2: 2 });
  const scarce = { ...GUMMY, productCannabisModel: { storeAvailableQuantity: 1 } };
  expect([[TACO, GUMMY], [TACO, scarce], [TACO]].map((list) => picksAreValid(picks.getState(), list))).toEqual([
    true,
    false,
    false,
  ]);
});

test('a deal that applies by itself says so, and offers nothing to pick', async () => {
  const { actions } = await showSale(opened({ bundle: { ...DEAL, pricingMode: 'THRESHOLD_RATE' } }));
  expect([shows(/applies by itself/), shows('Add to Cart')]).toEqual([true, false]);
  await press(button('OK'));
  expect(actions.onDismissBundleConfigure).toHaveBeenCalled();
});
