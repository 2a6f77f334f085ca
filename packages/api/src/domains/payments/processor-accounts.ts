/*
 * Covers the accounts through which a business takes cards: connecting them, listing them and
 * tying them to stores. The methods are thin requests that put their values in the path, and
 * mostly return the reply as it came. Lookups that a caller can do without turn a failure into
 * null, while the others let it through.
 */
import { asRecord } from '@brivel/core/values';
import { encoded, Endpoint, type Id, path, type PathValue } from '../../paths';
import { mutation, NO_BODY, NO_CACHE, orNull, type RequestBody, type ServiceCalls } from '../support';

export interface StripeAuthorizationParams {
  readonly state: string;
  readonly storeId: Id;
}

/**
 * Only the public key has a known type; any other member must be checked before use.
 */
export interface StoreStripeAccount {
  readonly publicKey?: string | null;
  readonly [member: string]: unknown;
}

/**
 * Without params the result is empty and the path stays as it was. With state 'a:b' and store 5 it
 * is ?state=a%3Ab&storeId=5.
 */
function authorizationQuery(params: StripeAuthorizationParams | null | undefined): string {
  return params ? path`?state=${encoded(params.state)}&storeId=${params.storeId}` : '';
}

/** The business's accounts with card processors, and which of them a store uses. */
export function processorAccountOperations(api: ServiceCalls) {
  return {
    async fetchStripePlatformPublishableKey(): Promise<string | null> {
      const reply = asRecord(await orNull(() => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_PUBLISHABLE_KEY)));
      // Three names are accepted for the key, in this order. Only null and undefined move on to
      // the next name: a blank publicKey hides a good key after it.
      const key = reply.publishableKey ?? reply.publicKey ?? reply.key;
      // Anything but text, and text that is blank once trimmed, gives null, so callers never get
      // an empty key.
      return (typeof key === 'string' && key.trim()) || null;
    },

    // Connecting a Stripe account
    listStripeAccounts: () => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_ACCOUNTS),
    listStandardStripeAccounts: () => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_ACCOUNTS_STANDARD),
    fetchStripeOnboardUrl: (id: Id) => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_ONBOARD(id)),
    fetchStripeAccountStatus: (accountId: string) => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_ACCOUNT_STATUS(accountId)),
    fetchStripeAccountLink: (accountId: string) => api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_ACCOUNT_LINK(accountId)),
    // The url may be absent or null even when the request succeeds.
    fetchStripeDashboardUrl: (accountId: string) =>
      api.get<{ readonly url?: string | null }>(Endpoint.PAYMENT_GATEWAY_STRIPE_DASHBOARD_URL(accountId)),
    fetchStripeStandardAuthorizationUrl: (params?: StripeAuthorizationParams | null) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_STANDARD_AUTH + authorizationQuery(params), NO_CACHE),
    // This is a GET, but it hands over a code, so it must reach the service and not be answered
    // from the cache.
    onboardStandardWithCode: (code: string, params?: StripeAuthorizationParams | null) =>
      api.get(Endpoint.PAYMENT_GATEWAY_STRIPE_STANDARD_ONBOARD(code) + authorizationQuery(params), NO_CACHE),
    saveManualStripeAccount: (body: RequestBody) => api.post(Endpoint.PAYMENT_GATEWAY_STRIPE_STANDARD_MANUAL, body),

    // Gateways
    fetchPaymentGatewayDefinitions: () => api.get(Endpoint.PAYMENT_GATEWAY_LIST),
    fetchGatewayClientsForStore: (first: PathValue, second: PathValue) =>
      api.get(Endpoint.PAYMENT_GATEWAY_CLIENTS(first, second)),
    // The whole change is in the path, new state included, so the four values must come in the
    // order that the endpoint expects.
    patchPaymentGatewayClientActive: (first: PathValue, second: PathValue, third: PathValue, fourth: PathValue) =>
      api.patch(Endpoint.PAYMENT_GATEWAY_PATCH_CLIENT_ACTIVE(first, second, third, fourth), NO_BODY),
    registerNmiDevice: (id: Id, deviceId: string) =>
      api.post(Endpoint.PAYMENT_GATEWAY_NMI_REGISTER_DEVICE(id, deviceId), {}),

    // A store's accounts: null when it has none, or when that can't be found out
    fetchStripeAccountForStore: (storeId: Id) =>
      orNull(() => api.get<StoreStripeAccount>(Endpoint.STORE_STRIPE(storeId))),
    fetchSquareAccountForStore: (storeId: Id) => orNull(() => api.get(Endpoint.STORE_SQUARE(storeId))),
    fetchNmiAccountForStore: (storeId: Id) => orNull(() => api.get(Endpoint.STORE_NMI(storeId))),
    fetchAeropayAccountForStore: (storeId: Id) => orNull(() => api.get(Endpoint.STORE_AEROPAY(storeId))),

    // Square accounts are mapped with PATCH and Stripe accounts with POST, so the two calls can't
    // share one verb.
    mapSquareAccountToStore: (storeId: Id, accountId: string) =>
      api.patch(Endpoint.STORE_SQUARE_MAP(storeId, accountId), NO_BODY),
    mapStripeAccountToStore: (storeId: Id, accountId: string) =>
      api.post(Endpoint.STORE_STRIPE_MAP(storeId, accountId), NO_BODY),
    unmapStripeAccountFromStore: (storeId: Id) =>
      api.delete(Endpoint.STORE_STRIPE_UNMAP(storeId), mutation('unmapStripeAccountFromStore')),
  };
}
