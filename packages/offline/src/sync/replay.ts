import type { OfflineOwner } from '@brivel/core';
import type { OfflineOrderQueue } from '../outbox';

export const PRINT_JOB_TYPES = ['receipt', 'kitchen_ticket', 'report'] as const;

/** What a replay needs of printing. Start-up hands it in, since printing imports this room. */
export interface ReplayPrinting {
  readonly print: (job: {
    readonly type: (typeof PRINT_JOB_TYPES)[number];
    readonly plainText: string;
  }) => Promise<{ readonly success: boolean; readonly message: string }>;
  readonly updateOrderMapping: (localOrderId: number, serverOrderId: number) => Promise<void>;
}

/** Of payments, handed in for the same reason: fails while a card is on its way to the order, whose total then stays. */
export type RefuseNewTotal = (orderId: number) => Promise<void>;

/** Somebody else has seen to the order, which stays as it is. Staff are to be told what was saved here. */
export class LeftToStaffError extends Error {
  constructor(
    readonly orderId: number,
    readonly title: string,
    readonly saved: string,
  ) {
    super(`${title}, and was left as it is.`);
  }
}

export interface Replay {
  readonly owner: OfflineOwner;
  readonly outbox: OfflineOrderQueue;
  readonly printing: ReplayPrinting | null;
  readonly refuseNewTotal: RefuseNewTotal | null;
  /** The operations whose dialogs are open. */
  readonly told: Set<string>;
}
