/*
 * Joins the device's own evaluation of a cart with what the service has said about it into the one
 * record that tells whether checkout may go on and, if not, why. `complianceRecordOf` picks the
 * evaluation to show, adds the quote's verdict where one is required, and then takes the first
 * problem found as the message. Carts that need no compliance check leave early with a neutral
 * record. Nothing is stored here, but results depend on the clocks as well as on the arguments.
 */
import { serviceClock } from '@brivel/api';
import type { CannabisPurchaseEvaluation } from '@brivel/cannabis';
import { device } from '@brivel/device';
import type { PurchaseLimitQuote } from '@brivel/records';
import { mobileCannabisInventoryRoutingNotice } from '@brivel/regulator';
import { calculateCannabisCompliance, rawGuest, withCurrentMedicalQuoteBalance } from '@brivel/sale-rules';
import type { CannabisComplianceState } from '../state/register-state';
import type { RestaurantPosCannabisCompliance } from '../view-model/compliance.types';
import type { CartFacts } from './cart-facts';

/** What the service has said about the cart, and how much of it still holds. */
export interface Standing extends Pick<
  CannabisComplianceState,
  'quote' | 'quotePending' | 'complianceNotice' | 'storeGapSalesEnabled'
> {
  readonly isQuoteCurrent: boolean;
  readonly isPatientVerified: boolean;
  readonly isGapEligible: boolean;
  /** The state's system holds this very sale, or may: what it allowed then is not asked again. */
  readonly isHeld: boolean;
}

/**
 * Offline is tested first, so a gap sale's calculation applies only with a connection. Those two
 * cases are calculated afresh because `facts.evaluation` was made with other flags. The remaining
 * case keeps that evaluation and applies the quote's balance, judged by the service's clock and
 * not the device's.
 */
function shownEvaluation(facts: CartFacts, { quote, isGapEligible }: Standing): CannabisPurchaseEvaluation {
  const now = device.clock.now();
  if (!facts.online) return calculateCannabisCompliance(facts.context, false, false, true, now);
  if (isGapEligible) return calculateCannabisCompliance(facts.context, true, true, false, now);
  return withCurrentMedicalQuoteBalance(facts.evaluation, quote, facts.revision, serviceClock.now());
}

/**
 * The status alone isn't enough: an 'ALLOWED' quote that lists a violation is refused, and so is a
 * medical sale whose patient isn't verified. A missing list of violations counts as empty.
 */
function quoteAllowsSale({ mode }: CartFacts, { quote, isQuoteCurrent, isPatientVerified }: Standing): boolean {
  if (!isQuoteCurrent || (mode === 'MEDICAL' && !isPatientVerified)) return false;
  return quote?.status === 'ALLOWED' && !quote.violations?.length;
}

/**
 * The order matters. A pending quote hides an older notice, and a notice hides the general text
 * about a missing quote. Offline, the notice and the staleness are passed over, since no new quote
 * can be had.
 */
function quoteProblem({ online }: CartFacts, standing: Standing): string | null {
  if (standing.isGapEligible) return null;
  if (standing.quotePending) return 'Checking authoritative purchase limits…';
  if (online && standing.complianceNotice !== null) return standing.complianceNotice;
  if (online && !standing.isQuoteCurrent) return 'Purchase-limit quote is missing, stale, or does not match this cart.';
  return standing.quote?.violations?.[0]?.message ?? null;
}

/**
 * The first match wins, so how the lines are routed outranks the quote's provider. A cart of local
 * lines only reads "Local only" even if a BioTrack quote is present.
 */
function providerLabelOf({ routing }: CartFacts, { quote, isGapEligible }: Standing): string {
  if (isGapEligible) return 'Gap fallback';
  if (routing.allCannabisLinesLocalOnly) return 'Local only';
  if (routing.hybrid) return 'DAV2I + local';
  if (quote?.provider === 'BIOTRACK') return 'BioTrack';
  return quote?.provider === 'RLD' || quote?.provider === 'DAV2I' ? 'DAV2I' : 'Unknown';
}

function medicalVerificationOf(facts: CartFacts, currentQuote: PurchaseLimitQuote | null, isVerified: boolean) {
  if (facts.mode !== 'MEDICAL') return null;
  const info = rawGuest(facts.context.selectedGuest).userOtherInfoModel;
  // The quote's time counts only if the quote is current and its balance authoritative. Otherwise
  // the time stored with the guest is shown, or null.
  const quoted = currentQuote?.patientBalance?.authoritative ? currentQuote.patientBalance.checkedAt : null;
  return {
    current: facts.online && isVerified,
    cardType: info?.medicalCardType ?? null,
    checkedAt: quoted ?? info?.medicalBalanceCheckedAt ?? null,
  };
}

/**
 * The device's evaluation alone decides here. Any quote left in the standing is withheld, so that
 * it can't block a cart it has no bearing on.
 */
function withoutRegulatedLines({ mode, evaluation, routing }: CartFacts): RestaurantPosCannabisCompliance {
  return {
    mode,
    providerLabel: 'Not applicable',
    gapSalesEnabled: false,
    local: evaluation,
    quote: null,
    quotePending: false,
    blockedMessage: null,
    checkoutAllowed: evaluation.allowed,
    inventoryRouting: routing,
    routingNotice: null,
    allCannabisLinesLocalOnly: false,
    medicalVerification: null,
  };
}

export function complianceRecordOf(facts: CartFacts, standing: Standing): RestaurantPosCannabisCompliance {
  // An empty cart is among these.
  if (!facts.needsCompliance) return withoutRegulatedLines(facts);

  const { quote, isGapEligible, isHeld } = standing;
  const local = shownEvaluation(facts, standing);
  // The local evaluation must pass in each case; a quote is required only online and outside a gap
  // sale. Take an online cart within the local limits whose quote has gone stale:
  // `quoteAllowsSale` is false, checkout is closed, and the message is the one about a missing or
  // stale quote.
  const isAllowed = local.allowed && (isGapEligible || !facts.online || quoteAllowsSale(facts, standing));
  // A held sale overrides local violations too, and its message is blanked below. For other sales
  // a message can be set while checkout is allowed, for instance offline with the store's mode
  // still null, so callers should decide by `checkoutAllowed` and not by the text.
  const checkoutAllowed = isHeld || isAllowed;
  const problem =
    local.violations[0]?.message ??
    (standing.storeGapSalesEnabled === null ? 'The store cannabis compliance mode could not be confirmed.' : null) ??
    quoteProblem(facts, standing) ??
    (checkoutAllowed ? null : 'Cannabis purchase-limit validation is required.');
  // The record passes on `quote` even when it is no longer current; only the medical check time is
  // limited to a current one.
  const currentQuote = standing.isQuoteCurrent ? quote : null;

  return {
    mode: facts.mode,
    providerLabel: providerLabelOf(facts, standing),
    gapSalesEnabled: isGapEligible,
    local,
    quote,
    quotePending: standing.quotePending,
    blockedMessage: isHeld ? null : problem,
    checkoutAllowed,
    inventoryRouting: facts.routing,
    routingNotice: mobileCannabisInventoryRoutingNotice(facts.routing),
    allCannabisLinesLocalOnly: facts.routing.allCannabisLinesLocalOnly,
    medicalVerification: medicalVerificationOf(facts, currentQuote, standing.isPatientVerified),
  };
}
