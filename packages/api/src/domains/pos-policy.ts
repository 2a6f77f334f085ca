/*
 * Binds one API client to the settings, orders, workspace and catalog domains and hands back a
 * single set of register operations. Policy and alert rules go to settings, cashier PIN checks to
 * workspace and product preferences to catalog; sales, discounts, overrides, alerts and lounge
 * membership go to orders. Customer context and lounge replies pass through a reader before the
 * caller gets them. An override takes two calls in order: the request gives the id that the
 * approval then names.
 */
import { device } from '@brivel/device';
import type { DiscountQuote, PosPolicy } from '@brivel/records';
import type { ApiClient } from '../client';
import { encoded, type Id, path, withQuery } from '../paths';
import {
  type LoungeMembershipRequest,
  type ProductSentiment,
  readCustomerPosContext,
  readLoungeMembership,
} from './customer-context';
import { ASKED_OFTEN, keyFrom, NO_CACHE, operations, type RequestBody, serviceCalls, withoutReply } from './support';

/** A request for a manager's approval. It has a token once it is approved. */
export interface ManagerOverride {
  readonly id: number;
  readonly approvalToken?: string | null;
}

export type SalePinRequest = {
  readonly userId: number;
  readonly pin: string;
  readonly storeId: number;
  /**
   * `keyFrom` looks this field up by name when the request is sent, so a new name here needs the
   * same change in that call.
   */
  readonly requestKey: string;
  /**
   * The consent covers these lines as sent, so a cart that changes afterwards needs another
   * request.
   */
  readonly lines: readonly { productId: number; quantityMilli: number; unitPriceCents: number }[];
};

/** The service's consent to one sale of exactly the lines that it was asked about. */
export interface SalePinAuthorization {
  readonly id: number;
  readonly authorizationToken: string;
  readonly saleFingerprint: string;
  /** Epoch milliseconds. */
  readonly expiresAt: number;
}

/**
 * The type allows both or neither of rate and amount, so keeping to one is up to the caller. A
 * rate of 1000 is 10 percent; an amount of 1000 is 10 dollars.
 */
export type DiscountQuoteRequest = {
  readonly storeId?: number | null;
  readonly deviceId?: string | null;
  readonly cashierId?: number;
  readonly cashierPin?: string;
  readonly customerId?: number | null;
  readonly discountType: 'MILITARY' | 'PERCENT' | 'FIXED';
  readonly subtotalCents: number;
  /** One of the two: a rate in hundredths of a percent, or an amount. */
  readonly requestedRateBps?: number;
  readonly requestedAmountCents?: number;
  readonly currentDiscountCents?: number;
};

/**
 * Quotes count in cents but this amount is in dollars: a discount of 500 cents is passed as 5.
 */
export type DiscountOverrideRequest = {
  readonly cashierId: number;
  readonly storeId: number | null;
  /** Dollars. */
  readonly amount: number;
  readonly reason: string;
  readonly requestKey: string;
  readonly discountFingerprint?: string | null;
};

/**
 * Both fields can be missing and the whole reply can be null, so only `valid === true` is a clear
 * yes.
 */
export interface CashierPinCheck {
  readonly hasPin?: boolean;
  readonly valid?: boolean;
}

/** A store's register policy, and what enforces it at the counter: PINs, discount quotes and manager overrides. */
export function createPosPolicyDomain(client: ApiClient) {
  const settings = serviceCalls(client, { domain: 'settings' });
  const orders = serviceCalls(client, { domain: 'orders' });
  const workspace = serviceCalls(client, { domain: 'workspace' });
  const catalog = serviceCalls(client, { domain: 'catalog' });

  // Stands outside the object because `requestDiscountOverride` builds on it; both then share one
  // endpoint and one way of finding the key.
  const requestManagerOverride = (request: RequestBody) =>
    orders.post<ManagerOverride>('manager-override', request, keyFrom(request, 'requestKey'));
  // The manager's PIN travels with the approval itself, with no separate check first. The reply is
  // the override again, now the place to look for `approvalToken`.
  const approveManagerOverride = (overrideId: Id, managerId: Id, pin: string) =>
    orders.post<ManagerOverride>(path`manager-override/${encoded(overrideId)}/approve`, { managerId, pin });

  return operations({
    // `storeId` is handed to `withQuery` as it came, null included, while the device is turned
    // into a string first.
    fetchPosPolicy: (storeId?: Id | null, deviceId?: string | null) =>
      settings.get<PosPolicy>(withQuery('pos/policy', { deviceId: deviceId ?? '', storeId }), ASKED_OFTEN),
    updatePosPolicy: (policy: RequestBody) => settings.put('pos/policy', policy),

    // The reply can be null, so test for that before reading the token.
    authorizeSalePin: (request: SalePinRequest) =>
      orders.post<SalePinAuthorization | null>('pos/sale-authorization/pin', request, keyFrom(request, 'requestKey')),
    verifyCashierPin: (userId: Id, pin: string) =>
      workspace.post<CashierPinCheck | null>(path`user/${encoded(userId)}/verify-pin`, { pin }),

    quoteDiscount: (request: DiscountQuoteRequest) => orders.post<DiscountQuote | null>('pos/discounts/quote', request),
    // The two types follow the spread, so they win over fields of the same name in the request.
    // `requestKey` survives the spread, which is how the shared function still finds it.
    requestDiscountOverride: (request: DiscountOverrideRequest) =>
      requestManagerOverride({ ...request, transactionType: 'DISCOUNT', entityType: 'ORDER' }),
    requestManagerOverride,
    approveDiscountOverride: approveManagerOverride,
    approveManagerOverride,

    fetchCustomerPosContext: async (customerId: Id, storeId?: Id | null) =>
      readCustomerPosContext(
        await orders.get(withQuery(path`pos/customers/${encoded(customerId)}/context`, { storeId }), NO_CACHE),
      ),
    // The ids appear in the path and again in the body. `clientUpdatedAt` is the caller's time; no
    // clock is read here.
    updateProductPreference: (
      customerId: Id,
      productId: Id,
      preference: { sentiment: ProductSentiment; clientUpdatedAt: number },
    ) =>
      catalog.put(path`product-preferences/customers/${encoded(customerId)}/products/${encoded(productId)}`, {
        productId,
        customerId,
        ...preference,
      }),

    fetchInventoryAlertRules: (storeId?: Id | null) =>
      settings.get(withQuery('pos/inventory-alerts/rules', { storeId }), NO_CACHE),
    saveInventoryAlertRule: (rule: RequestBody) =>
      withoutReply(settings.put('pos/inventory-alerts/rules', rule, keyFrom(rule, 'requestKey'))),
    fetchInventoryAlerts: (storeId?: Id | null) => orders.get(withQuery('pos/inventory-alerts', { storeId }), NO_CACHE),
    acknowledgeInventoryAlert: (alertId: Id) =>
      withoutReply(orders.patch(path`pos/inventory-alerts/${encoded(alertId)}/acknowledge`, {})),

    fetchLoungeMembership: async (customerId: Id, storeId?: Id | null) =>
      readLoungeMembership(await orders.get(withQuery(loungePath(customerId), { storeId }), NO_CACHE)),
    // The reply to the save goes through the same reader as a fetch, so the caller can show it
    // without asking again.
    saveLoungeMembership: async (customerId: Id, membership: LoungeMembershipRequest) =>
      readLoungeMembership(await orders.put(loungePath(customerId), membership, keyFrom(membership, 'requestKey'))),
    /** Every call is a visit of its own. */
    async checkInLoungeMember(customerId: Id, storeId?: Id | null) {
      // Made once and used twice, so the body and the idempotency key agree. Calling again after a
      // failure makes a new key and so counts as another visit.
      const requestKey = device.randomUUID();
      return readLoungeMembership(
        await orders.post(
          `${loungePath(customerId)}/check-in`,
          { storeId, requestKey },
          { idempotencyKey: requestKey },
        ),
      );
    },
  });
}

/**
 * The id is encoded here, so the check-in call can add its ending as plain text. Being a `const`
 * below its users is no problem: they read it only when an operation runs.
 */
const loungePath = (customerId: Id) => path`pos/customers/${encoded(customerId)}/lounge-membership`;
