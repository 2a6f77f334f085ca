import {
  type CannabisBucketAmounts,
  type CannabisPatientFacts,
  type CannabisPurchaseLine,
  validateCannabisPurchase,
} from '@brivel/cannabis';
import { asList, asRecord, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  type DemoOrder,
  findGuest,
  findProduct,
  type LocalDemoState,
  QUOTE_LIFETIME_MS,
  takeId,
} from '../commerce/state';
import type { RouteRequest } from '../routes';
import { complianceStore, type DemoLimitQuote, STATE_SYSTEM } from './compliance-store';
import { demoGuestAge, hasValidCard, medicalBalance, patientWithCard } from './patients';

/** Only the product and the quantity are taken from the request; the facts are the catalog's. */
function purchaseLine(state: LocalDemoState, sent: unknown): CannabisPurchaseLine {
  const { productId, quantity } = asRecord(sent);
  const product = findProduct(state, productId);
  return {
    name: product?.name ?? 'Unknown demo product',
    qty: Number(quantity),
    productId: Number(productId),
    productCannabisModel: product?.productCannabisModel ?? {},
    adultUseUnitPrice: product?.basePrice,
    medicalUnitPrice: product?.basePrice,
  };
}

/** The service sends its decimals as text. */
function asDecimalTexts(amounts: CannabisBucketAmounts) {
  return {
    adultFlowerGrams: String(amounts.adultFlowerGrams),
    adultConcentrateGrams: String(amounts.adultConcentrateGrams),
    adultEdibleThcMg: String(amounts.adultEdibleThcMg),
    immaturePlantCount: amounts.immaturePlantCount,
    medicalUnits: String(amounts.medicalUnits),
  };
}

/** Judges a cart by the same state rules as the register. A blocked cart is an answer, not a refusal. */
export function quotePurchaseLimits({ state, body }: RouteRequest): DemoLimitQuote {
  const now = device.clock.now();
  const mode = body.saleMode === 'MEDICAL' ? 'MEDICAL' : 'ADULT_USE';
  const customer = findGuest(state, body.customerId);
  const cardId = body.medicalCannabisCardId ?? customer?.userOtherInfoModel?.mmjStateIDNumber;
  const patient = mode === 'MEDICAL' ? patientWithCard(state, cardId) : undefined;
  const isOwnCard = body.customerId == null || customer === patient;
  const patientFacts: CannabisPatientFacts = {
    online: true,
    valid: hasValidCard(patient) && isOwnCard,
    authoritative: true,
    provider: STATE_SYSTEM,
    ...medicalBalance(state, patient),
  };

  const lines = asList(body.lines).map((line) => purchaseLine(state, line));
  const evaluation = validateCannabisPurchase(lines, {
    mode,
    customerAgeYears: demoGuestAge(customer ?? patient),
    patient: mode === 'MEDICAL' ? patientFacts : null,
    now,
  });

  const quote: DemoLimitQuote = {
    provider: STATE_SYSTEM,
    status: evaluation.allowed ? 'ALLOWED' : 'BLOCKED',
    quoteId: `demo-cannabis-quote-${takeId(state)}`,
    cartRevision: textOf(body.cartRevision),
    cartHash: JSON.stringify({ mode, lines: body.lines }),
    expiresAt: now + QUOTE_LIFETIME_MS,
    ruleVersion: 'local-demo-v1',
    saleMode: mode,
    roomType: body.roomType === 'consumption' ? 'consumption' : 'retail',
    totals: asDecimalTexts(evaluation.totals),
    limits: asDecimalTexts(evaluation.limits),
    remaining: asDecimalTexts(evaluation.remaining),
    violations: evaluation.violations.map(({ code, message }) => ({ code, message })),
    wholeCartAdultUseFallback: {
      eligible: evaluation.fallback?.eligible ?? false,
      reason: evaluation.fallback?.reason,
    },
  };
  const { quotes, quotePatients } = complianceStore(state);
  quotes.set(quote.quoteId, quote);
  if (patient && patientFacts.valid) quotePatients.set(quote.quoteId, patient.id);
  return quote;
}

/** For an order that is paid later. Its cart's quote has run out by then, and one of the seed's never had any. */
export function quoteSavedOrder(request: RouteRequest, order: DemoOrder): DemoLimitQuote {
  const { cannabisSaleMode: saleMode, customerId, cannabisRoomType: roomType } = order;
  const lines = order.orderDetails
    .filter(({ productId }) => findProduct(request.state, productId)?.productCannabisModel)
    .map(({ productId, quantity }) => ({ productId, quantity }));
  return quotePurchaseLimits({ ...request, body: { saleMode, customerId, roomType, lines } });
}
