/*
 * Runs whole carts through the purchase check and compares the violation codes, warnings, balances
 * and the adult-use fallback. Small builders make lines and contexts that pass by default, so each
 * case states only what it changes. The tables cover the edges of the limits: exactly at, just
 * over, and the same amount split across lines. The last tests cover the two helpers that reduce
 * an evaluation to one violation.
 */
import type { CannabisComplianceProfile } from '@brivel/records';
import { describe, expect, test } from 'vitest';
import type { CannabisPatientFacts, CannabisPurchaseContext, CannabisPurchaseLine } from './evaluation';
import { cannabisCartChangeBlockingViolation, validateCannabisCartLimits, validateCannabisPurchase } from './purchase';

/**
 * A fixed clock, handed over as `now`, keeps the card expiry cases independent of the day the
 * tests run.
 */
const NOW = Date.parse('2026-06-15T18:00:00Z');

/**
 * Every amount starts at 0, the market is DUAL and both prices are set, so an untouched line
 * causes no violation in either mode. `rest` is spread last and can replace any of the line's
 * fields, the quantity and prices included.
 */
function line(profile: Partial<CannabisComplianceProfile>, rest: Partial<CannabisPurchaseLine> = {}) {
  const complianceProfile: CannabisComplianceProfile = {
    providerInventoryId: '1',
    inventoryMarket: 'DUAL',
    metadataVersion: 'RLD:1',
    adultFlowerGrams: 0,
    adultConcentrateGrams: 0,
    adultEdibleThcMg: 0,
    immaturePlantCount: 0,
    medicalFlowerGrams: 0,
    medicalDerivedThcMg: 0,
    ...profile,
  };
  return {
    name: 'Gelato',
    qty: 1,
    productId: 1,
    adultUseUnitPrice: 10,
    medicalUnitPrice: 8,
    complianceProfile,
    ...rest,
  };
}

/**
 * The same grams fill the adult and the medical bucket, so one cart can be checked in both modes:
 * 101 g is over the adult limit and also uses 101 medical units.
 */
const flower = (grams: number, rest?: Partial<CannabisPurchaseLine>) =>
  line({ adultFlowerGrams: grams, medicalFlowerGrams: grams }, rest);
/**
 * One plant per unit makes `qty` the plant count, and a quantity of 1.5 a fraction of a plant.
 */
const plants = (qty: number) => line({ immaturePlantCount: 1 }, { qty });
/**
 * Labelled as cannabis but without a profile, this line yields MISSING_COMPLIANCE_METADATA. The
 * line named 'New' in the long case below has no label either, and is reported as unclassified
 * instead.
 */
const withoutProfile = { name: 'Mystery', qty: 1, productId: 2, cannabisClassification: 'REGULATED' };
const lighter = { name: 'Lighter', qty: 1, productId: 3, cannabisClassification: 'MERCHANDISE' };

const adult: CannabisPurchaseContext = { mode: 'ADULT_USE', customerAgeYears: 21 };

/**
 * The default patient passes: age 30, online, valid, authoritative, with 100 units left. A case
 * overrides single facts through `patient` and the surrounding context through `rest`.
 */
function medical(patient: Partial<CannabisPatientFacts> = {}, rest: Partial<CannabisPurchaseContext> = {}) {
  const facts = { online: true, valid: true, authoritative: true, remainingUnits: 100, ...patient };
  const context: CannabisPurchaseContext = {
    mode: 'MEDICAL',
    customerAgeYears: 30,
    patient: { provider: 'DAV2I', ...facts },
    now: NOW,
    ...rest,
  };
  return context;
}

/**
 * The card expires at NOW itself, which is the last instant it counts as current. One millisecond
 * less is the expired case in the table.
 */
const offline = (patient: Partial<CannabisPatientFacts>) =>
  medical(
    { online: false, expiresAt: new Date(NOW).toISOString(), ...patient },
    { validationMode: 'OFFLINE_DEFERRED' },
  );

// Each row gives a name, the lines, the context and the expected codes. The codes are compared as
// an ordered list, so moving a check inside the validation breaks these cases even if the same
// violations are found. The row with a nanogram more is over by 100,000 fixed-point units, since a
// gram has 14 decimals there.
test.each<[string, CannabisPurchaseLine[], CannabisPurchaseContext, string[]]>([
  ['merchandise needs no age', [lighter], { ...adult, customerAgeYears: null }, []],
  ['nor a patient', [lighter], { mode: 'MEDICAL', customerAgeYears: null }, []],
  ['exactly two ounces', [flower(28.349523125, { qty: 2 })], adult, []],
  ['in half ounces', [flower(14.1747615625, { qty: 4 })], adult, []],
  ['in 32nds', Array.from({ length: 64 }, () => flower(28.349523125 / 32)), adult, []],
  ['loose, on three lines', [0.5, 0.5, 1].map((qty) => flower(28.349523125, { qty })), adult, []],
  ['a nanogram more', [flower(56.69904625), flower(1e-9)], adult, ['ADULT_FLOWER_LIMIT_EXCEEDED']],
  ['tenths add up to exactly 16 g', Array.from({ length: 160 }, () => line({ adultConcentrateGrams: 0.1 })), adult, []],
  ['exactly 800 mg and six plants', [line({ adultEdibleThcMg: 100 }, { qty: 8 }), plants(6)], adult, []],
  ['an adult of unknown age', [flower(1)], { ...adult, customerAgeYears: null }, ['AGE_RESTRICTED']],
  [
    'lines come first, then plants, age and limits',
    [
      line({ adultEdibleThcMg: 801, adultConcentrateGrams: 17 }),
      plants(7),
      { name: 'New', qty: 1, productId: 9 },
      flower(1, { qty: 0 }),
      withoutProfile,
      plants(1.5),
    ],
    { ...adult, customerAgeYears: 20 },
    [
      'UNKNOWN_CANNABIS_CLASSIFICATION',
      'INVALID_QUANTITY',
      'MISSING_COMPLIANCE_METADATA',
      'INVALID_COMPLIANCE_METADATA',
      'IMMATURE_PLANT_LIMIT_EXCEEDED',
      'AGE_RESTRICTED',
      'ADULT_CONCENTRATE_LIMIT_EXCEEDED',
      'ADULT_EDIBLE_LIMIT_EXCEEDED',
    ],
  ],
  [
    'a line of the wrong market and without a price still counts',
    [line({ adultFlowerGrams: 60, inventoryMarket: 'MEDICAL' }, { adultUseUnitPrice: -1 })],
    adult,
    ['INVENTORY_MARKET_MISMATCH', 'MISSING_MODE_PRICE', 'ADULT_FLOWER_LIMIT_EXCEEDED'],
  ],
  ['a free line has a price', [flower(1, { adultUseUnitPrice: 0 })], adult, []],
  ['a patient is not held to the adult limits', [flower(100)], medical({}, { customerAgeYears: 18 }), []],
  ['but to the plant limit', [plants(7)], medical(), ['IMMATURE_PLANT_LIMIT_EXCEEDED']],
  ['a patient of 17', [flower(1)], medical({}, { customerAgeYears: 17 }), ['AGE_RESTRICTED']],
  ['an invalid card', [flower(1)], medical({ valid: false }), ['MEDICAL_CARD_INVALID']],
  ['offline, on the last instant of the card', [flower(1)], offline({}), []],
  ['offline, after it', [flower(1)], offline({ expiresAt: new Date(NOW - 1).toISOString() }), ['MEDICAL_CARD_INVALID']],
  ['offline, without an expiry', [flower(1)], offline({ expiresAt: undefined }), ['MEDICAL_CARD_INVALID']],
  ['offline, the cached balance binds', [flower(101)], offline({}), ['MEDICAL_ALLOTMENT_EXCEEDED']],
  ['offline, without a cached balance', [flower(500)], offline({ remainingUnits: null }), []],
])('%s', (_, lines, context, codes) => {
  const { allowed, violations } = validateCannabisPurchase(lines, context);
  expect(violations.map(({ code }) => code)).toEqual(codes);
  // `allowed` has to agree with the list: any violation at all refuses the sale.
  expect(allowed).toBe(codes.length === 0);
});

// The threshold is 80% of 56.69904625 g, about 45.359 g. So 45.3 g gives no warning, although its
// 79.9% would round to 80, while 45.36 g does. At 57 g the total is over the limit, which is a
// violation and no longer a warning.
test.each([
  [45.3, []],
  [45.36, [{ bucket: 'adultFlowerGrams', percentUsed: 80, message: 'flower is at 80% of its limit.' }]],
  [56.69904625, [{ bucket: 'adultFlowerGrams', percentUsed: 100, message: 'flower is at 100% of its limit.' }]],
  [57, []],
])('the warnings for %d g of flower', (grams, warnings) => {
  expect(validateCannabisPurchase([flower(grams)], adult).warnings).toEqual(warnings);
});

describe('a medical balance', () => {
  // The rows follow the stricter figure: 400 remaining against 425 - 50 gives 375, a reported 500
  // is capped at 425, and 430 used would leave -5, which becomes 0. A reservation of -30 is
  // ignored, and one NaN makes the balance null.
  test.each([
    [{ remainingUnits: 400, usedUnits: 50 }, 0, 375],
    [{ remainingUnits: 500 }, 0, 425],
    [{ remainingUnits: null, usedUnits: 430 }, 0, 0],
    [{ remainingUnits: 100 }, 30, 70],
    [{ remainingUnits: 100 }, -30, 100],
    [{ remainingUnits: 100, usedUnits: Number.NaN }, 0, null],
  ])('%o less %d reserved is %s', (patient, localReservedMedicalUnits, beforeUnits) => {
    const evaluation = validateCannabisPurchase([flower(1)], medical(patient, { localReservedMedicalUnits }));
    expect(evaluation.medicalBalance?.beforeUnits).toBe(beforeUnits);
  });

  // In the first two rows the patient isn't authoritative or online, so the balance is not read at
  // all. In the third it is read, but holds no number. The message tells these two causes apart.
  test.each([
    [{ authoritative: false }, 'The statewide medical allotment cannot be verified.'],
    [{ online: false }, 'The statewide medical allotment cannot be verified.'],
    [{ remainingUnits: null }, 'The provider did not return a usable medical allotment balance.'],
  ])('is unavailable with %o', (patient, message) => {
    expect(validateCannabisPurchase([flower(1)], medical(patient)).violations).toEqual([
      { code: 'MEDICAL_BALANCE_UNAVAILABLE', message: expect.stringContaining(message) },
    ]);
  });

  // The 9 g of flower count as 9 units and the 200 mg of THC as one, so 10 units meet a balance of
  // 7.5. The medical remainder stops at 0 instead of going to -2.5. Adult use is offered because 9
  // g is within the adult limit and the customer is 30.
  test('that is exceeded names both amounts and offers adult use', () => {
    const cart = [flower(9), line({ medicalDerivedThcMg: 200 })];
    expect(validateCannabisPurchase(cart, medical({ remainingUnits: 7.5 }))).toMatchObject({
      violations: [{ message: 'Cart uses 10 medical units but only 7.5 remain.' }],
      totals: { medicalUnits: 10, adultFlowerGrams: 9 },
      remaining: { medicalUnits: 0, adultFlowerGrams: 47.69904625 },
      medicalBalance: { authoritative: true, provider: 'DAV2I', beforeUnits: 7.5, projectedUnits: 0 },
      fallback: { eligible: true },
    });
  });
});

// An entitlement of 2.7 is floored to 2, so three plants are too many for the medical sale. The
// fallback compares with the state's own limit of 6 and stays eligible.
test('a narrower plant entitlement binds the medical sale, not the adult-use alternative', () => {
  expect(validateCannabisPurchase([plants(3)], medical({ narrowerPlantEntitlement: 2.7 }))).toMatchObject({
    limits: { immaturePlantCount: 2 },
    violations: [{ message: 'Cart exceeds the 2-immature-plant transaction limit.' }],
    fallback: { eligible: true },
  });
});

// The fallback gives the first reason that applies, so each row passes the checks of the rows
// before it. The lighter shows that merchandise without a profile is not held to the metadata
// rule. Lines that can't be switched are listed by name: Gelato for its market, Haze for its
// missing price.
test.each<[CannabisPurchaseLine[], number, string]>([
  [[flower(1)], 20, 'Customer must be 21 or older.'],
  [[flower(1), withoutProfile], 21, 'Every cannabis line requires complete compliance metadata.'],
  [[flower(57), lighter], 21, 'The whole cart exceeds an adult-use transaction limit.'],
  [
    [line({ inventoryMarket: 'MEDICAL' }), flower(1, { name: 'Haze', adultUseUnitPrice: undefined })],
    21,
    'Gelato, Haze cannot be sold as adult use.',
  ],
])('no switch to adult use (%#)', (lines, customerAgeYears, reason) => {
  const { fallback } = validateCannabisPurchase(lines, medical({}, { customerAgeYears }));
  expect(fallback).toEqual({ eligible: false, reason });
});

// Both violations of the first cart are of the kinds that are skipped, so the result is null.
// Adding 60 g of flower brings one that blocks, and the search has to pass over the others to find
// it.
test('missing metadata and too many edibles may enter the cart; too much flower may not', () => {
  const cart = [withoutProfile, line({ adultEdibleThcMg: 900 })];
  expect(cannabisCartChangeBlockingViolation(validateCannabisPurchase(cart, adult))).toBeNull();
  const withFlower = validateCannabisPurchase([...cart, flower(60)], adult);
  expect(cannabisCartChangeBlockingViolation(withFlower)?.code).toBe('ADULT_FLOWER_LIMIT_EXCEEDED');
});

// Plants are checked before the flower limit, so seven plants with 60 g of flower report 'plants'.
// The medical short form knows no age, and an age code contains none of the category words, which
// leaves 'edibles'.
test('the short form reports the first violation by category', () => {
  expect(validateCannabisCartLimits([flower(1)], false)).toEqual({ allowed: true });
  expect(validateCannabisCartLimits([plants(7), flower(60)], false)).toMatchObject({ category: 'plants' });
  expect(validateCannabisCartLimits([flower(1)], true)).toMatchObject({ allowed: false, category: 'edibles' });
});
