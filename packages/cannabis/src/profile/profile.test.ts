/*
 * Checks the path from a raw cannabis record to bucket totals: a record is classified, its facts
 * become a compliance profile with adult and medical amounts, the profile is validated against a
 * quantity sold, and profiles are added up. The catalog cases state just the amounts they expect
 * and spread them over the all-zero `empty`, so `toEqual` also proves that the remaining amounts
 * stay 0.
 */
import type { CannabisComplianceProfile } from '@brivel/records';
import { describe, expect, test } from 'vitest';
import { addProfile, emptyBucketTotals } from './bucket-totals';
import { cannabisProductClassification } from './classification';
import { normalizeCannabisComplianceProfile, validateProfile } from './compliance-profile';

/**
 * The ID and the version match the `rldInventoryId: 42` that `profileOf` puts into its record. A
 * case whose stock isn't DUAL overrides `inventoryMarket`.
 */
const empty: CannabisComplianceProfile = {
  providerInventoryId: '42',
  inventoryMarket: 'DUAL',
  metadataVersion: 'catalog:42',
  adultFlowerGrams: 0,
  adultConcentrateGrams: 0,
  adultEdibleThcMg: 0,
  immaturePlantCount: 0,
  medicalFlowerGrams: 0,
  medicalDerivedThcMg: 0,
};
/**
 * Flower and edibles count toward an adult and a medical amount at once, so both helpers set the
 * pair to the same number.
 */
const flower = (grams: number) => ({ adultFlowerGrams: grams, medicalFlowerGrams: grams });
const edible = (thcMg: number) => ({ adultEdibleThcMg: thcMg, medicalDerivedThcMg: thcMg });
/**
 * `facts` is spread after the ID so that a case can replace it, as "no id" does with 0.
 */
const profileOf = (facts: object, medical = false) =>
  normalizeCannabisComplianceProfile({ productCannabisModel: { rldInventoryId: 42, ...facts } }, medical);

// Close pairs mark the borders: a null `productCannabisModel` leaves the product UNKNOWN, an empty
// object makes it REGULATED. A MERCHANDISE label gives way to `thc: 0`, because 0 is a stated
// fact, but not to a blank strain or a false flag.
test.each([
  [{ productId: null, id: 3 }, 'MERCHANDISE'],
  [{ productId: 12 }, 'UNKNOWN'],
  [{ id: 12, productCannabisModel: null }, 'UNKNOWN'],
  [{ id: 12, productCannabisModel: {} }, 'REGULATED'],
  [{ cannabisClassification: 'HEMP' }, 'UNKNOWN'],
  [{ cannabisClassification: 'MERCHANDISE', exciseTaxable: true }, 'REGULATED'],
  [{ cannabisClassification: 'MERCHANDISE', productCannabis: { thc: 0 } }, 'REGULATED'],
  [{ cannabisClassification: 'MERCHANDISE', productCannabis: { strain: ' ', medicalOnly: false } }, 'MERCHANDISE'],
])('%j is %s', (record, expected) => expect(cannabisProductClassification(record)).toBe(expected));

describe('a profile from the catalog', () => {
  const gram = { cannabisQuantity: 1, uom: 'g' };
  // Has a weight but no THC, which makes it the concentrate of unknown strength in the cases
  // below.
  const vape = { type: 'Vape', ...gram };

  // The amounts follow from the units: 500 mg × 0.001 is 0.5 g, and it wins over the 7 g of the
  // package; 30 mL × 10 mg is 300 mg. Concentrate sold by the gram takes 1 × 800 mg and ignores
  // the 900 mg of the whole package.
  test.each([
    [
      'loose flower by the ounce',
      { type: 'Deli Style Cannabis', uom: 'oz', rldMedicalOnly: false },
      flower(28.349523125),
    ],
    [
      'packaged flower',
      { type: 'Cannabis Packaged', rldSaleUnit: 'pkg', cannabisQuantity: 3.5, rldPackageContentUnit: 'g' },
      flower(3.5),
    ],
    [
      "the store's correction of the package",
      { type: 'Bud', cannabisQuantity: '500', uom: 'mg', rldPackageContentQuantity: 7, rldPackageContentUnit: 'g' },
      flower(0.5),
    ],
    ['an infused pre-roll, as flower', { type: 'Infused Pre-Roll', ...gram, thcMg: 300 }, flower(1)],
    [
      'concentrate by the gram, without the THC of its jar',
      { type: 'Concentrate', rldSaleUnit: 'g', rldTotalThcMgPerPackage: 900, rldTotalThcMgPerGram: 800 },
      { adultConcentrateGrams: 1, medicalDerivedThcMg: 800 },
    ],
    ['concentrate of unknown strength', vape, { adultConcentrateGrams: 1 }],
    [
      'an edible with corrected THC',
      { type: 'Gummies', rldTotalThcMgPerPackage: 1000, thcMgPerPackageOverride: 100 },
      edible(100),
    ],
    [
      'a tincture by its potency',
      { category: 'Tincture', cannabisQuantity: 30, uom: 'mL', totalThcMgPerMl: 10 },
      edible(300),
    ],
    ['a topical, for patients alone', { type: 'Infused Topical', thcMg: 50 }, { medicalDerivedThcMg: 50 }],
    ['clones', { type: 'Clone', plantCount: 2 }, { immaturePlantCount: 2 }],
    [
      'medical-only stock',
      { type: 'Bud', ...gram, market: 'dual', medicalOnly: true },
      { ...flower(1), inventoryMarket: 'MEDICAL' },
    ],
    [
      "the store's adult-use stock",
      { type: 'Bud', ...gram, medicalOnly: false },
      { ...flower(1), inventoryMarket: 'ADULT_USE' },
    ],
  ])('%s', (_, facts, amounts) => expect(profileOf(facts)).toEqual({ ...empty, ...amounts }));

  // Several cases spoil a single fact of a record that otherwise yields a profile. The last one
  // shows that a malformed profile from the service gives null and is not replaced by one worked
  // out from the valid `vape` facts.
  test.each([
    ['loose flower of no known market', { type: 'Deli Style Cannabis', uom: 'g' }],
    ['flower by volume', { type: 'Flower', cannabisQuantity: 1, uom: 'ml' }],
    ['an edible of blank strength', { type: 'Edible', thcMg: ' ' }],
    ['half a plant', { type: 'Clone', plantCount: 1.5 }],
    ['an unknown type', { type: 'Other', ...gram }],
    ['no id', { ...vape, rldInventoryId: 0 }],
    ['a broken profile from the service', { ...vape, compliance: { ...empty, metadataVersion: ' ' } }],
  ])('there is none for %s', (_, facts) => expect(profileOf(facts)).toBeNull());

  // The same vape gives a profile above, with `medicalDerivedThcMg` left at 0; for a patient that
  // 0 would hide THC that nobody stated.
  test('a patient cannot buy concentrate of unknown strength', () => expect(profileOf(vape, true)).toBeNull());
});

test("the line's own profile outranks the service's, and medical-only stock outranks both", () => {
  // `adultUnitPrice` is no part of a profile. The expected objects lack it, so the test fails if
  // it is carried over.
  const productCannabisModel = {
    rldMedicalOnly: true,
    complianceProfile: { ...empty, ...flower(1), adultUnitPrice: 5 },
  };
  const medical = { ...empty, inventoryMarket: 'MEDICAL' };
  expect(normalizeCannabisComplianceProfile({ productCannabisModel })).toEqual({ ...medical, ...flower(1) });
  // The line's profile has no flower, so the service's 1 g disappears, while `rldMedicalOnly`
  // still turns DUAL into MEDICAL.
  expect(normalizeCannabisComplianceProfile({ productCannabisModel, complianceProfile: empty })).toEqual(medical);
});

// One plant per unit × 1.5 units is 1.5 plants and is refused; × 2 is whole, and null means there
// is no error.
test.each([
  [{ metadataVersion: ' ' }, 1, 'provider inventory ID and metadata version are required.'],
  [{ adultEdibleThcMg: -1 }, 1, 'bucket contributions must be finite non-negative values.'],
  [{ immaturePlantCount: 1 }, 1.5, 'immature plants must be sold as whole plants.'],
  [{ immaturePlantCount: 1 }, 2, null],
])('validating %j × %d', (fields, quantity, message) => {
  expect(validateProfile({ ...empty, ...fields }, quantity)).toBe(message);
});

// Shows why the order of rounding matters. In medical units, 0.3333333333 g rounds to 333,333 and
// × 3 gives 999,999; rounding after the multiplication would give 1,000,000. The 100 mg edible is
// half of 200 mg and adds 500,000, hence 1,499,999.
test('totals round each unit first, and count 200 mg of THC as a medical unit', () => {
  const totals = emptyBucketTotals();
  addProfile(totals, { ...empty, ...flower(0.3333333333) }, 3);
  addProfile(totals, { ...empty, ...edible(100) }, 1);
  expect(totals).toMatchObject({
    adultFlowerMass: 99_999_999_990_000,
    adultEdibleThc: 100_000,
    medicalUnits: 1_499_999,
  });
});
