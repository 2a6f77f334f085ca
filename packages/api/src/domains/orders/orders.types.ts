import type { Id, Moment } from '../../paths';

export interface StoreRange {
  readonly storeId: Id;
  readonly from: Moment;
  readonly to: Moment;
}

/** What the service knows of the order that carries a ticket's client order key. */
export interface ClientOrderLookup {
  readonly found?: boolean;
  readonly orderId?: number | null;
  readonly paid?: boolean | null;
  readonly deleted?: boolean | null;
  readonly kdsTicketState?: string | null;
}

export interface ReceiptPayLink {
  readonly payUrl?: string | null;
}

export interface DiscountApproval {
  readonly managerId: Id;
  readonly managerPin: string;
}

export interface PhonePaymentDesignation {
  readonly customerId: number;
  readonly phoneNumberReadBackConfirmed: boolean;
  readonly [member: string]: unknown;
}

export interface SalesAuditFilter {
  readonly storeId?: Id | null;
  readonly from?: Moment | null;
  readonly to?: Moment | null;
  readonly auditType?: string | null;
}

export interface StoreNotificationQuery {
  readonly afterId: Id;
  readonly startDate: Moment;
  readonly endDate: Moment;
  readonly storeId: Id;
}

export interface CdsRouteQuery {
  readonly fromMillis: number;
  readonly toMillis: number;
  readonly routeName: string;
  readonly status: string;
  readonly storeId: Id;
}

export interface KdsFeedQuery {
  readonly storeId: Id;
  readonly routeId: Id;
  readonly states?: string | null;
  readonly statuses?: string | null;
}
