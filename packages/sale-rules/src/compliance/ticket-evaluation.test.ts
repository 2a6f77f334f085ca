/*
 * Runs the ticket evaluation and the checks that precede it over small carts, with the clock fixed
 * at NOW. The first table passes each ticket through calculateCannabisCompliance and compares the
 * violation codes in order, so both a missing code and a changed order fail. The later tests cover
 * the patient's balance and the lines that cannot be judged at all. The shared lines are never
 * mutated; a case that needs another quantity spreads a copy.
 */
import type { CannabisTicketContext } from '@brivel/records';
import { expect, test } from 'vitest';
import { eighth, NOW, patientTicket } from './testing/tickets';
import { calculateCannabisCompliance, cannabisClassificationBlockingMessage } from './ticket-evaluation';
import { requiresCannabisCompliance } from './ticket-facts';

/**
 * Product id 0 on a custom line is turned into null before classification, so this line adds no
 * violation although it carries no cannabis record.
 */
const keypad = eighth({ lineType: 'custom', productId: 0, productCannabisModel: null });
const parent = eighth({ lineType: 'bundle_parent', productCannabisModel: null });
/**
 * With both mode prices undefined, purchaseLineOf falls back to the allocated 7 for adult and
 * medical sales alike. The fallback depends on the line type: the same fields on a plain product
 * line give MISSING_MODE_PRICE.
 */
const child = eighth({
  lineType: 'bundle_child',
  allocatedUnitPrice: 7,
  adultUseUnitPrice: undefined,
  medicalUnitPrice: undefined,
});
const onlyBarcode = eighth({ productCannabisModel: { barcode: 'B7' } });
const noBarcode = eighth({ productCannabisModel: { strain: 'Haze' } });
/**
 * The blank is trimmed to an empty card id. Online the stored validation status still counts, so
 * in the medical gap case the card violation comes from asGapOrder; offline the missing id itself
 * makes the card invalid.
 */
const noCard = { mmjStateIDNumber: ' ' };
const guestWithoutBirthday = { id: 1, displayName: 'Bo', loyaltyPoints: null };

test.each<[string, CannabisTicketContext, 'online' | 'gap' | 'offline' | 'offline gap', string[]]>([
  ['before a guest is attached', { cart: [eighth(), keypad] }, 'online', []],
  ['a guest of unknown age', { cart: [eighth()], selectedGuest: guestWithoutBirthday }, 'online', ['AGE_RESTRICTED']],
  [
    'a medical sale without a guest',
    { cart: [eighth()], cannabisSaleMode: 'MEDICAL' },
    'online',
    ['AGE_RESTRICTED', 'MEDICAL_CARD_INVALID'],
  ],
  ["a bundle's child is priced by its share", { cart: [parent, child] }, 'online', []],
  ['for a patient too', patientTicket([parent, child]), 'online', []],
  ['and it counts', { cart: [parent, { ...child, quantity: 17 }] }, 'online', ['ADULT_FLOWER_LIMIT_EXCEEDED']],
  ['no other line gets such a price', { cart: [{ ...child, lineType: 'product' }] }, 'online', ['MISSING_MODE_PRICE']],
  ['a barcode alone is not enough', { cart: [onlyBarcode] }, 'online', ['MISSING_COMPLIANCE_METADATA']],
  ['except for an adult-use gap order', { cart: [onlyBarcode] }, 'gap', []],
  ['which needs it', { cart: [noBarcode] }, 'gap', ['MISSING_COMPLIANCE_METADATA']],
  ['and keeps the limits', { cart: [eighth({ quantity: 17 })] }, 'gap', ['ADULT_FLOWER_LIMIT_EXCEEDED']],
  [
    'a medical gap order needs metadata and a card',
    patientTicket([onlyBarcode], noCard),
    'gap',
    ['MISSING_COMPLIANCE_METADATA', 'MEDICAL_CARD_INVALID'],
  ],
  ['an offline sale is never a gap order', { cart: [onlyBarcode] }, 'offline gap', ['MISSING_COMPLIANCE_METADATA']],
  ['a known patient offline', patientTicket([eighth()]), 'offline', []],
  ['but not without a card id', patientTicket([eighth()], noCard), 'offline', ['MEDICAL_CARD_INVALID']],
  [
    'nor with an old card',
    patientTicket([eighth()], { mmjStateIDExpDate: NOW - 1 }),
    'offline',
    ['MEDICAL_CARD_INVALID'],
  ],
])('%s', (_, ticket, way, codes) => {
  // The way 'offline gap' sets both flags, which shows that offline deferral wins and the gap
  // rules are skipped.
  const offline = way.includes('offline');
  const evaluation = calculateCannabisCompliance(ticket, !offline, way.includes('gap'), offline, NOW);
  expect(evaluation.violations.map(({ code }) => code)).toEqual(codes);
  expect(evaluation.allowed).toBe(codes.length === 0);
});

test("a patient's balance comes from the guest's record", () => {
  // The single line takes 7 units, so 25 before the sale becomes 18 after it.
  const ticket = patientTicket([eighth()], { medicalUnitsUsedLast90Days: 400 });
  expect(calculateCannabisCompliance(ticket, true, false, false, NOW).medicalBalance).toEqual({
    authoritative: true,
    provider: 'DAV2I',
    beforeUnits: 25,
    projectedUnits: 18,
  });
});

// The last row is marked as merchandise but is excise taxable: it is treated as regulated, so it
// fails for missing metadata and not for a missing classification.
test.each([
  [[keypad, parent], false, null],
  [[eighth({ productCannabisModel: null, productCannabis: { thc: 20 } })], true, null],
  [
    [eighth({ productCannabisModel: null })],
    true,
    'Gelato needs a verified cannabis or merchandise classification before checkout.',
  ],
  [
    [eighth({ productCannabisModel: null, cannabisClassification: 'MERCHANDISE', exciseTaxable: true })],
    true,
    'Gelato is missing authoritative cannabis compliance metadata.',
  ],
])('lines that can or cannot be judged (%#)', (cart, required, message) => {
  expect(requiresCannabisCompliance({ cart })).toBe(required);
  expect(cannabisClassificationBlockingMessage({ cart })).toBe(message);
});
