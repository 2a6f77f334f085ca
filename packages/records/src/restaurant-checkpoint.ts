/** A register's unfinished ticket, kept on the device. Further members are stored and returned as written. */
export type RestaurantCheckpoint = {
  version: 1;
  id: string;
  tenant: string;
  storeId: number;
  deviceId: string;
  /** Epoch milliseconds. An older draft never overwrites a newer one. */
  updatedAt: number;
  /** A payment was under way when the draft was written. */
  paymentPending: boolean;
  /** The ticket as its writer holds it. */
  draft: Record<string, unknown>;
  orderId?: number | string | null;
  selectedGuest?: unknown;
  [member: string]: unknown;
};
