import { trimmedText } from '@brivel/core/values';
import type { SavedOrder } from '@brivel/records';
import type { OrderItemPayload } from '../load-and-save';

/** Where the payment of an order that was placed online stands. */
export interface OnlineOrderState {
  readonly status: string;
  /** Sent back with every change, so that none is made to an order that has changed meanwhile. */
  readonly revision: number;
  readonly amendmentEligible?: boolean;
  readonly marketplace?: boolean;
  readonly workflowManaged?: boolean | null;
  /** When the card's authorization expires. */
  readonly captureBefore?: number | string | null;
  /** What the customer has allowed in advance. */
  readonly allowSubstitutions: boolean;
  readonly allowNoteExtras: boolean;
  readonly currentTotalCents: number;
  /** The most that all amendments together may add. */
  readonly extraLimitCents: number;
  readonly paymentMessage?: string;
  /** In the answer to finalizing: the payment is settled, and the order may leave. */
  readonly handoffReady: boolean;
}

/** Stands for one that could not be read. The order may be paid online all the same. */
export const UNREAD_ONLINE_STATE: OnlineOrderState = {
  status: 'UNKNOWN',
  revision: 0,
  allowSubstitutions: false,
  allowNoteExtras: false,
  currentTotalCents: 0,
  extraLimitCents: 0,
  handoffReady: false,
};

export interface OrderAmendmentChange {
  readonly action: 'ADD' | 'UPDATE' | 'REMOVE';
  readonly orderDetailId?: number;
  readonly item?: OrderItemPayload;
  /** A paid extra that the customer asked for in the order's note. */
  readonly noteRequestedExtra: boolean;
}

const ONLINE_SOURCES = ['CUSTOMER_PANEL', 'DIRAZERUDIVUD', 'WEBSITE', 'ONLINE', 'DOORDASH'];

const LABELS = new Map([
  ['DRAFT', 'Awaiting authorization'],
  ['AUTHORIZED', 'Authorized — awaiting final charge'],
  ['FINALIZING', 'Final payment in progress'],
  ['PAYMENT_ACTION_REQUIRED', 'Payment action required'],
  ['ACTION_REQUIRED', 'Payment action required'],
  ['PAYMENT_FAILED', 'Payment failed'],
  ['PAID', 'Paid'],
  ['LEGACY_CAPTURED', 'Paid — adjusted'],
  ['LEGACY', 'Paid'],
  ['CANCELLED', 'Cancelled'],
  ['UNKNOWN', 'Payment status unknown'],
]);

export const onlinePaymentLabel = (status: string): string => LABELS.get(status) ?? status.replaceAll('_', ' ');

/** Such an order is paid and changed through the online workflow alone, never at the register. */
export function isOnlineOrderManaged(
  order: Pick<SavedOrder, 'orderChannel' | 'orderSource'> | null | undefined,
  state: OnlineOrderState | null | undefined,
): boolean {
  if (!state) return false;
  if (state.marketplace) return true;
  if (state.status === 'LEGACY') return false;
  if (state.workflowManaged != null) return state.workflowManaged;
  // The service gives the first two to the register's own unpaid orders too, and of the last one nothing is known.
  if (!['DRAFT', 'PAY_AT_PICKUP', 'UNKNOWN'].includes(state.status)) return true;
  return (
    trimmedText(order?.orderChannel).toUpperCase() === 'ONLINE' ||
    ONLINE_SOURCES.includes(trimmedText(order?.orderSource).toUpperCase()) ||
    state.revision > 0 ||
    state.captureBefore != null
  );
}

export function canAmendOnlineOrder(state: OnlineOrderState): boolean {
  return state.amendmentEligible ?? (state.status === 'DRAFT' || state.status === 'AUTHORIZED');
}

export function amendmentNeedsAgreement(state: OnlineOrderState, changes: readonly OrderAmendmentChange[]): boolean {
  return changes.some((change) => !(change.noteRequestedExtra ? state.allowNoteExtras : state.allowSubstitutions));
}
