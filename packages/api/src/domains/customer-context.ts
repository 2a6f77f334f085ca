import { isRecord, numberOr, positiveIdOf, recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';

export interface CustomerFlag {
  /** Upper-case words joined by underscores. */
  readonly flagCode: string;
  /** "CRITICAL" or "WARNING"; anything else is good news. */
  readonly severity: string;
  readonly note: string;
}

export type ProductSentiment = 'FAVORITE' | 'DISLIKE' | 'NEUTRAL';

export interface ProductPreference {
  readonly productId: number;
  readonly sentiment: string;
  readonly note: string | null;
  /** Epoch milliseconds, by the device that made the change. */
  readonly clientUpdatedAt: number;
}

/** Amounts are dollars. */
export interface CustomerLastOrder {
  readonly id: number;
  readonly orderDate: string | number | null;
  readonly totalAmount: number;
  readonly orderDetails: readonly {
    /** Null when the product no longer exists. */
    readonly productId: number | null;
    readonly productName: string;
    readonly quantity: number;
    readonly basePrice: number;
  }[];
}

/** What the store knows of a guest, for the sale in progress. */
export interface CustomerPosContext {
  readonly orderCount: number;
  readonly lifetimeSpend: number;
  readonly lastOrder: CustomerLastOrder | null;
  readonly productPreferences: readonly ProductPreference[];
  readonly flags: readonly CustomerFlag[];
}

export interface LoungeMembership {
  /** Only "ACTIVE" may check in. */
  readonly status: string;
  readonly tier: string;
  readonly currentPeriodSpendCents: number;
  readonly minimumSpendCents: number;
  readonly visitCount: number;
}

/** Times are epoch milliseconds. */
export type LoungeMembershipRequest = {
  readonly storeId?: number | null;
  readonly status?: string;
  readonly tier?: string;
  readonly startsAt?: number;
  readonly expiresAt?: number | null;
  readonly minimumSpendCents?: number;
  readonly graceDays?: number;
  readonly waivedThrough?: number | null;
  readonly requestKey?: string;
};

function readLastOrder({ id, orderDate, totalAmount, orderDetails }: UnknownRecord): CustomerLastOrder {
  return {
    id: numberOr(id, 0),
    orderDate: typeof orderDate === 'number' ? orderDate : textOf(orderDate) || null,
    totalAmount: numberOr(totalAmount, 0),
    orderDetails: recordsIn(orderDetails).map((line) => ({
      productId: positiveIdOf(line.productId),
      productName: textOf(line.productName),
      quantity: numberOr(line.quantity ?? 1, 1),
      basePrice: numberOr(line.basePrice, 0),
    })),
  };
}

export function readCustomerPosContext(reply: unknown): CustomerPosContext | null {
  if (!isRecord(reply)) return null;
  return {
    orderCount: numberOr(reply.orderCount, 0),
    lifetimeSpend: numberOr(reply.lifetimeSpend, 0),
    lastOrder: isRecord(reply.lastOrder) ? readLastOrder(reply.lastOrder) : null,
    productPreferences: recordsIn(reply.productPreferences).map((preference) => ({
      productId: numberOr(preference.productId, 0),
      sentiment: textOf(preference.sentiment),
      note: textOf(preference.note) || null,
      clientUpdatedAt: numberOr(preference.clientUpdatedAt, 0),
    })),
    flags: recordsIn(reply.flags).map(({ flagCode, severity, note }) => ({
      flagCode: textOf(flagCode),
      severity: textOf(severity),
      note: textOf(note),
    })),
  };
}

/** Null for a guest who is no member. */
export function readLoungeMembership(reply: unknown): LoungeMembership | null {
  if (!isRecord(reply) || !reply.status) return null;
  return {
    status: textOf(reply.status),
    tier: textOf(reply.tier),
    currentPeriodSpendCents: numberOr(reply.currentPeriodSpendCents, 0),
    minimumSpendCents: numberOr(reply.minimumSpendCents, 0),
    visitCount: numberOr(reply.visitCount, 0),
  };
}
