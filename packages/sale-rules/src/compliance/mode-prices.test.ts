/*
 * Checks that a switch of sale mode moves cannabis lines to that mode's price, and that it works
 * together with the automatic deals.
 */
import { expect, test } from 'vitest';
import { restoreAutomaticVolumePrices } from '../deals';
import { repriceCannabisCart } from './mode-prices';
import { eighth } from './testing/tickets';

test('a switch of mode reprices cannabis, there and back', () => {
  const medical = repriceCannabisCart([eighth()], 'MEDICAL');
  expect(medical).toEqual([eighth({ unitPrice: 8, basePrice: 8 })]);
  expect(repriceCannabisCart(medical, 'ADULT_USE')).toEqual([eighth()]);
});

test('offers, merchandise and lines without the price leave the cart as it is', () => {
  // In turn: an offer's line, merchandise, a line without a medical price, and one whose medical
  // price equals its current 10.
  const cart = [
    eighth({ marketingOfferCode: 'KQ-1' }),
    eighth({ productCannabisModel: null }),
    eighth({ medicalUnitPrice: null }),
    eighth({ medicalUnitPrice: 10 }),
  ];
  expect(repriceCannabisCart(cart, 'MEDICAL')).toBe(cart);
});

test("a deal that lifts doesn't bring the adult price back to a medical sale", () => {
  const inDeal = eighth({
    unitPrice: 7,
    basePrice: 7,
    allocatedUnitPrice: 7,
    originalUnitPrice: 10,
    bundleId: 4,
    bundleGroupId: 'auto-4',
  });
  // Repricing must already have dropped the remembered 10. Otherwise lifting the deal would put 10
  // back in place of 8.
  const lifted = restoreAutomaticVolumePrices(repriceCannabisCart([inDeal], 'MEDICAL'));
  expect(lifted).toEqual([eighth({ unitPrice: 8, basePrice: 8 })]);
});
