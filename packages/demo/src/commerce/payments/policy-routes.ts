/*
 * Answers what the register asks about permissions, discounts, promotions and loyalty, mainly with
 * fixed values that let a sale go on. The one setting that a request can change is the opening
 * till count, which is kept in the demo state. Authorizations and discount quotes take a fresh id
 * from the state and expire a fixed time after the device clock's present.
 */
import { defaultLoyaltyProgram } from '@brivel/api';
import { numberOr } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { PosPolicy } from '@brivel/records';
import { emptyList, route, type Route, type RouteRequest } from '../../routes';
import { findGuest, QUOTE_LIFETIME_MS, takeId } from '../state';

/** Nobody is asked for a PIN in the demo. Only the opening till count can be switched. */
function posPolicy({ state, method, body }: RouteRequest): PosPolicy {
  // The route accepts any method, so the check for PUT keeps other requests from changing the
  // setting. The text 'true' is ignored, as only a real boolean counts.
  if (method === 'PUT' && typeof body.requireOpeningTillCount === 'boolean') {
    state.requireOpeningTillCount = body.requireOpeningTillCount;
  }
  // Built after the change above, so the answer to a PUT already shows the new setting. Until it
  // has been set, it reads as off.
  return {
    storeId: 1,
    deviceId: null,
    role: 'OWNER',
    capabilities: { administerPos: true, manageCatalog: true, approveOverrides: true, operateRegister: true },
    features: {
      productTags: true,
      bundlesV2: false,
      inventoryRelease: false,
      customerProfileEnhancements: true,
      discountAuthorization: false,
      inventoryAlerts: false,
      loungeMembership: false,
    },
    userPrivileges: { discountsWithoutManagerPin: true, priceUpdatesWithoutManagerPin: true },
    security: {
      requireOpeningTillCount: state.requireOpeningTillCount ?? false,
      perSalePin: false,
      postSaleReauth: false,
      postSaleReauthDelaySeconds: 0,
    },
    militaryDiscount: { enabled: false, combinationRule: 'BEST_SINGLE', allowedRatesBps: [], maximumRateBps: 0 },
  };
}

function saleAuthorization({ state, body }: RouteRequest) {
  // The fingerprint is the sent lines as JSON, so the same lines in the same order give the same
  // text.
  return {
    id: takeId(state),
    userId: 1,
    storeId: 1,
    saleFingerprint: JSON.stringify(body.lines),
    // A placeholder that nothing checks, as is the discount's.
    authorizationToken: 'quill-fog-ember-pastures-sigh',
    expiresAt: device.clock.now() + QUOTE_LIFETIME_MS,
  };
}

function discountQuote({ state, body, sent }: RouteRequest) {
  const subtotalCents = numberOr(body.subtotalCents, 0);
  const appliedRateBps = numberOr(body.requestedRateBps, 0);
  // Rates are in hundredths of a percent: 2000 cents at 1250 gives 2000 * 1250 / 10000 = 250
  // cents. Rounding keeps the result in whole cents.
  const byRate = Math.round((subtotalCents * appliedRateBps) / 10_000);
  // The amount is taken from the request only if the type is sent as FIXED. A missing type is
  // reported as FIXED too, but its discount comes from the rate: 500 on 2000 cents gives 100.
  return {
    discountType: body.discountType ?? 'FIXED',
    subtotalCents,
    appliedRateBps,
    discountCents: body.discountType === 'FIXED' ? numberOr(body.requestedAmountCents, 0) : byRate,
    appliedSource: 'LOCAL_DEMO',
    requiresManagerOverride: false,
    discountFingerprint: JSON.stringify(sent),
    actorMaxRateBps: 10_000,
    actorMaxFixedCents: subtotalCents,
    combinationRule: 'BEST_SINGLE',
    authorizationId: takeId(state),
    authorizationToken: 'harbor-mint-lantern-drift-quietly',
    authorizationExpiresAt: device.clock.now() + QUOTE_LIFETIME_MS,
  };
}

/** The store's policy, and what it lets a sale have: discounts, promotions, loyalty. */
export const policyRoutes: readonly Route[] = [
  route('ANY', 'pos/policy', posPolicy),
  route('POST', 'pos/sale-authorization/pin', saleAuthorization),
  route('POST', 'pos/discounts/quote', discountQuote),

  route('GET', 'promo-code/client-type/cashier/{n}', emptyList),
  route('GET', 'reward/getAll', emptyList),
  route('GET', '(notification|coupon)/*', emptyList),
  route('ANY', 'loyalty/checkout/preview', () => ({ enabled: false, rewards: [], balance: 0, pointsBalance: 0 })),
  route('ANY', 'loyalty/(points/earn|orders/{n}/reconcile|redemptions/{n}/(commit|cancel))', () => ({
    status: 'COMPLETED',
    pointsEarned: 0,
  })),

  // Asked in every sale to a guest. Unanswered, each would keep the register waiting while the client tries again.
  route('GET', 'loyalty/program', () => defaultLoyaltyProgram(1)),
  route('GET', 'loyalty/customers/{n}/balance', ({ state }, guestId) => ({
    balance: findGuest(state, guestId)?.loyaltyPoints ?? 0,
  })),
  route('GET', 'pos/customers/{n}/context', () => null),
];
