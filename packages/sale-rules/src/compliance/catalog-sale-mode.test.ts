/*
 * Checks which mode the catalog opens in and which products each mode leaves visible. The cases
 * feed plain records to the two functions, with blanks, capitals and numbers mixed in, since
 * stored flags vary in form.
 */
import { expect, test } from 'vitest';
import { cannabisCatalogSaleMode, filterCannabisCatalogForSaleMode } from './catalog-sale-mode';

test('only a named patient sees the medical catalog', () => {
  const patient = { userOtherInfoModel: { customerType: ' Medical ' } };
  expect(cannabisCatalogSaleMode(patient, false, 'MEDICAL')).toBe('MEDICAL');
  expect(cannabisCatalogSaleMode(patient, true, 'MEDICAL')).toBe('ADULT_USE');
  expect(cannabisCatalogSaleMode({}, false, 'MEDICAL')).toBe('ADULT_USE');
});

test('adult use hides medical stock, however it is marked', () => {
  // Neither "no" nor "DUAL" marks a product as medical only, so this one must stay visible.
  const open = { productCannabisModel: { medicalOnly: 'no', market: 'DUAL' } };
  const products = [
    { productCannabisModel: { rldMedicalOnly: ' Yes' } },
    { productCannabisModel: {}, productCannabis: { medicalOnly: 1 } },
    { productCannabisModel: { compliance: { inventoryMarket: 'medical' } } },
    open,
  ];
  expect(filterCannabisCatalogForSaleMode(products, 'cannabis')).toEqual([open]);
  // Nothing is filtered here, so the same array comes back, not a copy.
  expect(filterCannabisCatalogForSaleMode(products, 'cannabis', 'MEDICAL')).toBe(products);
  expect(filterCannabisCatalogForSaleMode(products, 'retail')).toBe(products);
});
