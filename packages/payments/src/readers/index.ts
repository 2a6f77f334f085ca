export {
  TERMINAL_READER_MODES,
  terminalReaderBlocksWindows,
  terminalReaderCanRelease,
  terminalReaderModeAfterConnectivityLoss,
  terminalReaderModeAfterConnectivityRestore,
  terminalReaderRequiresSdkConnection,
  type TerminalReaderMode,
  type TerminalReaderState,
} from './reader-modes';
export {
  filterStationPaymentCapabilities,
  squareHardwareAllowed,
  type SquareHardwareStationRule,
} from './station-rule';
