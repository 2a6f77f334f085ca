export { DEFAULT_SCANNER_BURST_OPTIONS, isScannerBurst, type ScannerBurstOptions } from './scanner-burst';
export { appendedInputText, normalizeKeyboardWedgeKey, type WedgeKeyEvent } from './wedge-keys';
export {
  AAMVA_WEDGE_QUIET_WINDOW_MS,
  createWedgeState,
  DEFAULT_WEDGE_OPTIONS,
  feedKey,
  flushIfAamva,
  wedgeQuietWindowMs,
  type WedgeOptions,
  type WedgeState,
  type WedgeStep,
} from './wedge-state';
