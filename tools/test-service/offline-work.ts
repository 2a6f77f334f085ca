import type { NativeCashReceipt, OfflineGrant, OfflineSeller } from '@brivel/api';
import type { UnknownRecord } from '@brivel/core/values';

/** What a business's registers were allowed to do without a connection, and what they have uploaded. Oldest first. */
export interface OfflineWork {
  readonly grants: (OfflineGrant & OfflineSeller)[];
  readonly episodes: UnknownRecord[];
  readonly cashSales: { readonly sale: UnknownRecord; receipt: NativeCashReceipt }[];
  readonly cardSales: { readonly sale: UnknownRecord; readonly orderId: number }[];
  grantLifetimeMs: number;
  /** The compliance status that a dispensary's undecided sale has when it is next asked for. */
  regulatorVerdict: string;
}

export const noOfflineWork = (): OfflineWork => ({
  grants: [],
  episodes: [],
  cashSales: [],
  cardSales: [],
  grantLifetimeMs: 86_400_000,
  regulatorVerdict: 'ACCEPTED',
});
