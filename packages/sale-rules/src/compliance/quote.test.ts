/*
 * Follows a quote from the ticket to the decision: how its revision is written, which lines it
 * asks about, and how the state's balance changes a local evaluation. The last tables cover failed
 * and refused quotes, which may or may not become gap sales. Times are measured against the fixed
 * NOW, so the results don't depend on the day of the run.
 */
import type { PurchaseLimitQuote } from '@brivel/records';
import { describe, expect, test } from 'vitest';
import { cannabisGapFallbackCodesAllowed, cannabisQuoteFailureAllowsGap } from './gap-codes';
import {
  canAttemptNormalCannabisQuote,
  cannabisCartRevision,
  purchaseLimitQuoteLines,
  withCurrentMedicalQuoteBalance,
} from './quote';
import { eighth, NOW, patientTicket } from './testing/tickets';
import { calculateCannabisCompliance } from './ticket-evaluation';

test('a revision names the mode, the guest and every line', () => {
  // Without a guest the four guest facts are still written, as nulls, so each keeps its place in
  // the text.
  expect(cannabisCartRevision({ cart: [eighth()] }, NOW)).toBe('ADULT_USE:[null,null,null,null]:L:7:2:REGULATED');
  const keypad = eighth({ lineId: 'K', lineType: 'custom', productId: 0, productCannabisModel: null });
  expect(cannabisCartRevision(patientTicket([eighth({ quantity: 2.5 }), keypad]), NOW)).toBe(
    'MEDICAL:[5,631195200000,"MILLIS",36]:L:7:2.5:REGULATED|K:0:2:UNKNOWN',
  );
});

test('only catalog lines with an inventory id are quoted', () => {
  // This record has cannabis facts but no inventory id. The line's product id 7 must not be sent
  // in its place.
  const withoutId = eighth({ productCannabisModel: { type: 'Flower', cannabisQuantity: 1, uom: 'g' } });
  const cart = [withoutId, eighth({ productId: 0 }), eighth({ productCannabisModel: null }), eighth()];
  expect(purchaseLimitQuoteLines({ cart })).toEqual([{ lineId: 'L', productId: 7, inventoryId: 'B7', quantity: 2 }]);
});

describe("the state's balance", () => {
  // The cached balance has 1 unit left, too little for this cart, so the evaluation starts out
  // refused.
  const overCachedBalance = calculateCannabisCompliance(patientTicket([eighth()], { medicalUnitsRemaining: 1 }), true);
  const quote: PurchaseLimitQuote = {
    quoteId: 'q',
    cartHash: 'h',
    status: 'ALLOWED',
    saleMode: 'MEDICAL',
    cartRevision: 'r1',
    expiresAt: NOW + 1,
    patientBalance: { authoritative: true, beforeUnits: 10, projectedUnits: 1 },
    totals: { medicalUnits: 9 },
  };
  // Each case changes a few fields of a quote that otherwise holds for revision r1 at NOW.
  const merged = (changes: Partial<PurchaseLimitQuote>) =>
    withCurrentMedicalQuoteBalance(overCachedBalance, { ...quote, ...changes }, 'r1', NOW);

  test('replaces the cached one, for better or worse', () => {
    expect(merged({})).toMatchObject({
      allowed: true,
      warnings: [{ percentUsed: 90, message: 'medical allotment is at 90% of its limit.' }],
      totals: { medicalUnits: 9, adultFlowerGrams: 7 },
      remaining: { medicalUnits: 1 },
      medicalBalance: { provider: 'DAV2I', beforeUnits: 10, projectedUnits: 1 },
    });
    // A number written as text counts too: 10.5 exceeds 10, so the refusal returns and the 90%
    // warning goes.
    expect(merged({ totals: { medicalUnits: '10.5' } })).toMatchObject({
      allowed: false,
      violations: [{ message: 'Cart uses 10.5 medical units but only 10 remain.' }],
      warnings: [],
    });
  });

  // Each change alone spoils the quote, and the very same evaluation object must come back. A
  // quote that expires exactly at NOW has already lapsed.
  test.each<Partial<PurchaseLimitQuote>>([
    { cartRevision: 'r0' },
    { expiresAt: NOW },
    { saleMode: 'ADULT_USE' },
    { patientBalance: { ...quote.patientBalance, authoritative: false } },
    { totals: { medicalUnits: null } },
    { totals: { medicalUnits: ' ' } },
    { totals: { medicalUnits: -1 } },
  ])('is ignored with %j', (changes) => expect(merged(changes)).toBe(overCachedBalance));

  test('is asked for when it may settle the matter, and only then', () => {
    expect(canAttemptNormalCannabisQuote(overCachedBalance)).toBe(true);
    // 17 units of 3.5 g make 59.5 g in an adult-use sale, which no patient balance can excuse.
    const tooMuch = calculateCannabisCompliance({ cart: [eighth({ quantity: 17 })] }, true);
    expect(canAttemptNormalCannabisQuote(tooMuch)).toBe(false);
  });
});

/**
 * Wraps a coded failure in the given number of plain errors, so depth 3 puts the code on the
 * fourth object that is looked at.
 */
function causedBy(depth: number): unknown {
  return depth === 0 ? { code: 'PROVIDER_UNAVAILABLE' } : new Error('Failed', { cause: causedBy(depth - 1) });
}

test.each([
  ["a code in the service's envelope", { responseJson: { data: { code: ' rld_reporting_hold ' } } }, true],
  ['another code hides its cause', { code: 'AGE_RESTRICTED', cause: causedBy(0) }, false],
  ['three causes deep', causedBy(3), true],
  ['four causes deep', causedBy(4), false],
  ['a bare text', 'PROVIDER_UNAVAILABLE', false],
])('a gap sale after %s', (_, error, allowed) => expect(cannabisQuoteFailureAllowsGap(error)).toBe(allowed));

// The middle case passes in mixed case. One refusal outside the list spoils the whole set, and an
// empty set gives no ground for a gap sale.
test.each([
  [[], false],
  [['inventory_mismatch', 'RLD_TRANSPORT_ERROR'], true],
  [['INVENTORY_MISMATCH', 'ADULT_FLOWER_LIMIT_EXCEEDED'], false],
])('a gap sale after the refusals %j', (codes, allowed) =>
  expect(cannabisGapFallbackCodesAllowed(codes)).toBe(allowed),
);
