/*
 * Checks which terms bring the sales or excise rate to zero, changing at most one from a baseline
 * that pays both.
 */
import { expect, test } from 'vitest';
import { savedOrderDiscountTaxRates } from '.';

const ADULT_USE = { taxIncluded: false, taxExempt: false, medicalGuest: false, cannabis: true };

test.each([
  [{}, 0.08, 0.12],
  [{ taxIncluded: true }, 0, 0],
  [{ medicalGuest: true }, 0, 0],
  [{ taxExempt: true }, 0, 0.12],
  [{ cannabis: false }, 0.08, 0],
])('an order with %j pays %f sales tax and %f excise tax', (terms, salesRate, exciseRate) => {
  // The row's terms come last so that they override the baseline.
  const rates = savedOrderDiscountTaxRates({ salesRate: 0.08, exciseRate: 0.12, ...ADULT_USE, ...terms });
  expect(rates).toEqual({ salesRate, exciseRate });
});
