import type { CannabisTicketContext } from '@brivel/records';

/** What an offline sale reads of the register's ticket. */
export type OfflineSaleTicket = CannabisTicketContext & {
  readonly clientOrderKey?: string | null;
  readonly latestOrderId?: number | null;
  readonly paymentTried?: boolean;
};
