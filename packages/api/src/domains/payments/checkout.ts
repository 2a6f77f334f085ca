/*
 * Builds the requests that surround a payment and passes them to the shared service calls, keeping
 * no state between them. Most replies are returned as they arrive; the offline policy and a single
 * promo code go through a reader that gives null for a value of the wrong shape.
 */
import { isRecord, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { encoded, Endpoint, type Id, path } from '../../paths';
import { mutation, orNull, type RequestBody, type ServiceCalls } from '../support';
import type { StripeDeclineRecord } from './card-checkout';
import { readOfflineFeePolicy } from './offline-fee-policy';

type Keyed = RequestBody & { readonly idempotencyKey?: string | null };

/** The service judges a promo code by the register's own time. */
function asOfNow(): string {
  // The clock is read at each call and written in UTC, whatever the device's time zone: 03:04:05
  // becomes 03%3A04%3A05.000Z. The text starts the query, so it can only follow a path that has
  // none yet.
  return path`?currDate=${encoded(new Date(device.clock.now()).toISOString())}`;
}

/** The coupon's fields, for the sale rules to judge. Null when the reply holds no coupon. */
function readPromoCoupon(reply: unknown): UnknownRecord | null {
  // The coupon may come bare or inside a data member. The test is for the member's presence, so {
  // data: null } gives null and isn't taken for a coupon itself.
  const coupon = isRecord(reply) && 'data' in reply ? reply.data : reply;
  return isRecord(coupon) ? coupon : null;
}

/** What a checkout asks before and around a payment: methods, fees, sessions and promo codes. */
export function checkoutOperations(api: ServiceCalls) {
  return {
    fetchPaymentGatewaysForStore: (storeId: Id) => api.get(Endpoint.PAYMENT_GATEWAY_BY_STORE(storeId)),
    fetchPaymentConfig: (storeId: Id, channel?: string) => api.get(Endpoint.PAYMENT_CONFIG(storeId, channel)),
    fetchGooglePaySettings: () => api.get(Endpoint.GOOGLE_PAY_SETTINGS),
    updateGooglePaySettings: (enabled: boolean) =>
      api.put(Endpoint.GOOGLE_PAY_SETTINGS, { enabled }, mutation('updateGooglePaySettings')),

    quoteFees: (body: RequestBody) => api.post(Endpoint.PAYMENT_FEE_QUOTE, body),
    validateFees: (body: RequestBody) => api.post(Endpoint.PAYMENT_FEE_VALIDATE, body),
    fetchOfflineFeePolicy: (storeId?: Id | null, currency?: string) =>
      api.get(Endpoint.PAYMENT_FEE_OFFLINE_POLICY(storeId, currency)).then(readOfflineFeePolicy),
    // A failed request gives null here, so missing fee settings don't stop the caller.
    fetchStripeProcessingFees: () => orNull(() => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_FEE)),
    fetchStripeCustomerProcessingFees: () =>
      orNull(() => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_CUSTOMER_PROCESSING_FEE)),

    createPaymentSession<Body extends Keyed>(body: Body, options?: Keyed) {
      // The caller's key wins over the body's, and an empty or null key falls through to the next.
      // With neither, mutation supplies a fresh one. The body is sent unchanged, so it may still
      // show a key that lost.
      const key = options?.idempotencyKey || body.idempotencyKey;
      return api.post(Endpoint.PAYMENT_SESSION_CREATE, body, mutation('createPaymentSession', key));
    },
    fetchPaymentSession: (sessionId: Id) => api.get(Endpoint.PAYMENT_SESSION_BY_ID(sessionId)),
    cancelPaymentSession: (sessionId: Id) =>
      api.post(Endpoint.PAYMENT_SESSION_CANCEL(sessionId), {}, mutation('cancelPaymentSession')),
    recordStripeDecline: (body: StripeDeclineRecord) =>
      api.post(Endpoint.STRIPE_DECLINE_TELEMETRY, body, mutation('recordStripeDecline')),

    fetchPromoByStoreAndCode: (storeId: Id, code: string) =>
      api.get(Endpoint.PROMO_CODE_CASHIER(storeId, code) + asOfNow()).then(readPromoCoupon),
    fetchPromosByStoreAndClientType: (storeId: Id) =>
      api.get(Endpoint.PROMO_CODE_CLIENT_TYPE_CASHIER(storeId) + asOfNow()),
  };
}
