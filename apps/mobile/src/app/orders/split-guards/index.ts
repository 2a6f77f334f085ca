export { canSplit, useSplitPaymentGuard } from './online-guard';
export { flushLatestSplitSave, type SplitSaves } from './save-flush';
export { assertSavedSplitTotal, assertSplitOrderUnchanged } from './unchanged-guards';
