/*
 * Runs one connection to the barcode scanner attached to the receipt printer and turns its events
 * into statuses and scans for the page. The stored settings decide whether there is anything to
 * connect to, and the supervisor calls the connecting step again after failures. A run ends for
 * good when it is stopped, and one that found nothing to connect to stays idle, so changed
 * settings need a new run.
 */
import { device, type Stop } from '@brivel/device';
import {
  loadPrinterHostedScannerEnabled,
  loadReceiptNetworkModel,
  loadTcpConfig,
  startStarLanBarcodeScanner,
} from '@brivel/printing';
import type { NativeHardwareScan, NativeScannerStatus } from '@brivel/records';
import { startScannerReconnectSupervisor } from './reconnect-supervisor';

type ScannerState = NativeScannerStatus['state'];

const SWITCHED_OFF = 'Printer-hosted scanning is off on this device. Receipts can still print from every station.';
const NO_ADDRESS = 'Configure the Star mC-Print3 IP address in Printers to use its attached barcode scanner.';

/**
 * An address alone is not enough for hasStarPrinter, because the stored model must be the
 * mC-Print3 too.
 */
async function loadScannerSettings() {
  const [isOn, model, printer] = await Promise.all([
    loadPrinterHostedScannerEnabled(),
    loadReceiptNetworkModel(),
    loadTcpConfig(),
  ]);
  return { isOn, printer, hasStarPrinter: model === 'mC-Print3' && printer !== null };
}

/** What the page is told before any connection was tried. */
export async function loadWaitingStatus(): Promise<NativeScannerStatus> {
  // Reads the settings without connecting. If scanning is on, the state is 'connecting' even when
  // no printer is stored, and printerConfigured tells the difference.
  const { isOn, hasStarPrinter } = await loadScannerSettings();
  return {
    state: isOn ? 'connecting' : 'not_configured',
    message: isOn ? 'Waiting for this register’s printer settings.' : SWITCHED_OFF,
    printerConfigured: isOn && hasStarPrinter,
    printerHost: null,
    printerPort: null,
    scannerModel: 'BSD-40U',
  };
}

export interface ScannerRunListeners {
  readonly onStatus: (status: NativeScannerStatus) => void;
  readonly onScan: (scan: NativeHardwareScan) => void;
}

/** Holds the connection to the scanner behind the stored printer. Nothing is told once it has been stopped. */
export function startScannerRun({ onStatus, onScan }: ScannerRunListeners): Stop {
  let isCurrent = true;
  // Kept from the latest try, so that an error status, which is told outside of connect, still
  // names the address.
  let printer: { readonly host: string; readonly port: number } | null = null;

  // All statuses go through here, so that the stop silences them in one place.
  function tell(state: ScannerState, message: string, printerConfigured = true): void {
    if (!isCurrent) return;
    const address = { printerHost: printer?.host ?? null, printerPort: printer?.port ?? null };
    onStatus({ state, message, printerConfigured, ...address, scannerModel: 'BSD-40U' });
  }

  function forward(barcode: string): void {
    // A text that begins with '@' or contains 'ANSI ' is passed on as PDF417. For others, such as
    // 4006381333931, the format is unknown and stays null.
    const format = barcode.startsWith('@') || barcode.includes('ANSI ') ? 'PDF417' : null;
    if (isCurrent) onScan({ barcode, format, source: 'star-mc-print3', timestamp: device.clock.now() });
  }

  async function open(host: string, onCommunicationError: (message: string) => void) {
    tell('connecting', `Connecting to the mC-Print3 scanner bridge at ${host}…`);
    // The scanner may announce itself before the start call resolves. Without this flag the status
    // 'printer_connected' would then replace 'scanner_connected'.
    let isAttached = false;
    const close = await startStarLanBarcodeScanner(host, {
      onScan: forward,
      onScannerConnected() {
        isAttached = true;
        tell('scanner_connected', 'BSD-40U connected through the Star mC-Print3 and ready to scan.');
      },
      onScannerDisconnected() {
        isAttached = false;
        tell('scanner_disconnected', 'The mC-Print3 is reachable, but its barcode scanner is disconnected.');
      },
      onCommunicationError,
    });
    if (!isAttached) tell('printer_connected', 'Connected to the mC-Print3; waiting for the attached BSD-40U.');
    return close;
  }

  const stopSupervisor = startScannerReconnectSupervisor({
    async connect(reportCommunicationError) {
      // Read afresh on each try, so a retry uses the address that is stored by then.
      const settings = await loadScannerSettings();
      // The run may have been stopped during the read. Null then keeps a connection from being
      // opened, and the supervisor doesn't try again.
      if (!isCurrent) return null;
      printer = settings.printer;
      // Both cases of 'not_configured' return null and so end the tries. With scanning off, the
      // page still learns whether a usable printer is stored.
      if (!settings.isOn) tell('not_configured', SWITCHED_OFF, settings.hasStarPrinter);
      else if (!settings.hasStarPrinter || !printer) tell('not_configured', NO_ADDRESS, false);
      else return open(printer.host, reportCommunicationError);
      return null;
    },
    onError: (error) =>
      tell('error', error instanceof Error ? error.message : 'Could not connect to the mC-Print3 scanner bridge.'),
  });

  return () => {
    // Cleared before the supervisor stops, so that events raised by the closing are no longer
    // told.
    isCurrent = false;
    stopSupervisor();
  };
}
