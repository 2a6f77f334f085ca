import type { CartLineItem, ProductDetail, SavedOrder } from '@brivel/records';
import type {
  FinalizeAction,
  OrderAmendmentPreview,
  OrderAmendmentRecord,
  OrderAmendmentRequest,
} from './online-calls';
import { amendmentNeedsAgreement, type OnlineOrderState, type OrderAmendmentChange } from './online-state';

export interface AdjustmentState {
  /** Null until it is loaded; the card stays hidden meanwhile. */
  readonly online: OnlineOrderState | null;
  readonly history: readonly OrderAmendmentRecord[];
  readonly adjusting: boolean;
  readonly changes: readonly OrderAmendmentChange[];
  readonly reason: string;
  readonly agreement: string;
  /** Changes configured from now on are paid note extras. */
  readonly noteExtra: boolean;
  readonly busy: boolean;
  readonly message: string | null;
  /** The service's figures, with the request that they are for. */
  readonly preview: { readonly reply: OrderAmendmentPreview; readonly request: OrderAmendmentRequest } | null;
  /** The product list is open, to add a line or to substitute this one. */
  readonly picking: { readonly substituteId?: number } | null;
  readonly editing: { readonly product: ProductDetail; readonly line: CartLineItem } | null;
}

export const NO_ADJUSTMENT: AdjustmentState = {
  online: null,
  history: [],
  adjusting: false,
  changes: [],
  reason: '',
  agreement: '',
  noteExtra: false,
  busy: false,
  message: null,
  preview: null,
  picking: null,
  editing: null,
};

export function canPreview({ online, busy, changes, reason, agreement }: AdjustmentState): boolean {
  if (!online || busy || changes.length === 0 || !reason.trim()) return false;
  return !amendmentNeedsAgreement(online, changes) || agreement.trim() !== '';
}

export function canFinalize({ online, busy, changes }: AdjustmentState): boolean {
  return online !== null && !busy && changes.length === 0 && !['DRAFT', 'LEGACY', 'CANCELLED'].includes(online.status);
}

export function handOverOf({ orderTypeModel, orderType }: SavedOrder): FinalizeAction {
  return /delivery/i.test(orderTypeModel?.kind || orderTypeModel?.type || orderType || '') ? 'DELIVERY' : 'PICKUP';
}
