import type { DemoBusinessType } from '@brivel/core';
import type { UnknownRecord } from '@brivel/core/values';
import type { CannabisRecord, GuestRecord } from '@brivel/records';

// The demo keeps whatever members a request sends, so its records are open: only what it reads itself is named.

export type DemoCategory = UnknownRecord & { id: number; name: string };

export type DemoProductTag = {
  readonly id: number;
  readonly code: string;
  readonly displayName: string;
  readonly color: string;
  readonly sortOrder: number;
  readonly active: boolean;
};

export type DemoProduct = UnknownRecord & {
  id: number;
  categoryId: number;
  name: string;
  basePrice: number;
  active: boolean;
  controlledTags: DemoProductTag[];
  /** Replaced on a change, never edited: the lines of past orders share it. */
  productCannabisModel: CannabisRecord | null;
  costUpdatedAt?: number | null;
};

/** As a store's settings have it: "Dine In" of the kind "DINE_IN". */
export type DemoOrderType = readonly [name: string, kind: string];

export type DemoOrderLine = UnknownRecord & { id: number; basePrice: number; quantity: number };

export type DemoPayment = UnknownRecord & {
  id: number;
  amount: number;
  refundAmount: number;
  tipAmount: number;
  paymentType: 'cash' | 'card';
  createdDate: number;
};

export type DemoOrder = UnknownRecord & {
  id: number;
  subtotal: number;
  discount: number;
  tax: number;
  exciseTax: number;
  tips: number;
  totalAmount: number;
  paid: boolean;
  paymentType: string;
  orderStatusId: number;
  orderDate: number;
  createdDate: number;
  modifiedDate: number;
  /** The same list as `orderDetailsModelList`. */
  orderDetails: DemoOrderLine[];
  orderDetailsModelList: DemoOrderLine[];
  /** The same list as `orderPaymentModelList`. */
  orderPayments: DemoPayment[];
  orderPaymentModelList: DemoPayment[];
};

export type DemoSavedCost = UnknownRecord & { id: number };

export interface DemoPurchaseCostEntry {
  view: {
    readonly batchKey: string;
    readonly saleUnit: string;
    readonly productCostUpdatedAt: number | null;
    readonly current: DemoSavedCost | null;
    /** Newest first. */
    readonly history: readonly DemoSavedCost[];
  };
  /** The JSON text of each accepted request, by its request key. */
  readonly receipts: Map<string, string>;
}

/** One demo business. It lives in memory only. */
export interface LocalDemoState {
  readonly businessType: DemoBusinessType;
  readonly orderTypes: readonly DemoOrderType[];
  readonly products: DemoProduct[];
  readonly categories: DemoCategory[];
  /** The most recently created first, deleted ones included. */
  readonly orders: DemoOrder[];
  guests: GuestRecord[];
  /** The id counter that all backends share. */
  nextId: number;
  /** The ids of the products whose regulator inventory still awaits its setup. */
  readonly pendingInventory: Set<number>;
  cannabisPurchaseCosts?: Map<string, DemoPurchaseCostEntry>;
  requireOpeningTillCount?: boolean;
  /** Some services keep a line's price per unit as it was sent, with fractions of a cent. Others round it, as here. */
  keepsUnitPrices?: boolean;
}
