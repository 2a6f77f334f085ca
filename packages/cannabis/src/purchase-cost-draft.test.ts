/*
 * Checks the purchase form's conversions against the cost calculation they feed, and how the
 * prompt setting is read from differently shaped settings.
 */
import { expect, test } from 'vitest';
import { previewCannabisPurchaseCost, purchaseNeedsYield } from './purchase-cost';
import { PURCHASE_UNITS, purchaseCostDetails, purchaseCostDraft } from './purchase-cost-draft';
import { readCannabisPurchaseCostPromptEnabled } from './purchase-cost-prompt';

test('a blank amount is no 0, and a saved entry comes back as it was typed', () => {
  const blank = purchaseCostDraft(null, 'G', ' Acme ');
  expect(purchaseCostDetails({ ...blank, fees: '' })).toMatchObject({ amount: Number.NaN, fees: 0, vendor: 'Acme' });
  // The typed "0" and the empty vendor must survive the round trip, even though "EACH" and "Acme"
  // are offered as defaults.
  const typed = { ...blank, quantity: '2', amount: '0', vendor: '' };
  expect(purchaseCostDraft({ details: purchaseCostDetails(typed) }, 'EACH', 'Acme')).toEqual(typed);
});

// The draft is valid except for its blank yield, so a null preview can only come from units that
// don't convert. This keeps `purchaseNeedsYield` in step with the preview for all pairs of units.
test('the yield is asked for exactly where the cost cannot be worked out without it', () => {
  for (const { value: bought } of PURCHASE_UNITS) {
    const draft = { ...purchaseCostDraft(null, bought), quantity: '2', unitsPerCase: '6', amount: '10' };
    for (const { value: sold } of PURCHASE_UNITS) {
      expect(purchaseNeedsYield(bought, sold)).toBe(!previewCannabisPurchaseCost(purchaseCostDetails(draft), sold));
    }
  }
});

test.each([
  [[{ name: ' PURCHASECOSTPROMPTENABLED ', value: 'True' }], true],
  [{ data: [{ name: 'purchaseCostPromptEnabled', value: 1 }] }, true],
  [[{ name: 'purchaseCostPromptEnabled', value: 'yes' }], false],
  [null, false],
])('the prompt setting of %j', (settings, isOn) => expect(readCannabisPurchaseCostPromptEnabled(settings)).toBe(isOn));
