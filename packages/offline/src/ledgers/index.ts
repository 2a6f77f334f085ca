export {
  CANNABIS_OFFLINE_ACKNOWLEDGEMENT,
  OFFLINE_ACKNOWLEDGEMENT_VERSION,
  RESTAURANT_OFFLINE_ACKNOWLEDGEMENT,
} from './acknowledgement';
export { canonicalJson } from './canonical-json';
export type { NativeCardLedger } from './card-ledger';
export { forwardNativeCard } from './card-routes';
export type { NativeCardIntent, NativeCardRow, NativeCardState } from './card-row';
export { assertCashAmounts } from './cash-amounts';
export type { NativeCashLedger } from './cash-ledger';
export type { NativeCashRow, NativeCashState } from './cash-row';
export type { NativeCashSummary } from './cash-summaries';
export { scrubReceiptCredentials, type WithoutCredentials } from './credentials';
export { isNativeOfflineCardId } from './ids';
export type { MedicalReservation } from './medical-reservations';
export {
  acceptNativeCard,
  beginNativeCard,
  closeOfflineEpisode,
  mayReleasePreparedCardDraft,
  nativeCardLedger,
  nativeCardRows,
  nativeCashRows,
  nativeCashSummaries,
  offlineCashLedger,
  openNativeCardRows,
  recordedOrderId,
  releaseNativeCard,
} from './owner-ledgers';
export {
  hasUnresolvedNativeSale,
  hasUnsentNativeSale,
  nativeOfflineReturnBlocker,
  runningOperationBlocker,
} from './return-blocker';
