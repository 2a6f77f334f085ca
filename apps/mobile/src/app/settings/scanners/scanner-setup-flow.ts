import { createLatest, createStore, type BusinessEntry, businessEntryKey } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { appendedInputText, type HardwareConnection } from '@brivel/peripherals';
import { savePrinterHostedScannerEnabled, startStarLanBarcodeScanner } from '@brivel/printing';
import { toastMessage } from '@brivel/ui/messages';
import { cleanScan } from './clean-scan';
import { loadScannerPrinterHost } from './scanner-printer';

export interface ScannerSetupState {
  readonly loaded: boolean;
  readonly completedGuide: boolean;
  readonly savedNetworkScanner: boolean;
  readonly guideVisible: boolean;
  readonly connection: HardwareConnection;
  /** How the printer's scanner is doing. */
  readonly status: string;
  readonly lastScan: string;
  /** The field still shows a whole scan. The next one is typed behind it, and takes its place. */
  readonly hasEnded: boolean;
  readonly canFinish: boolean;
}

const NOT_CHECKED = 'Choose Continue to check the connection.';
const NOTHING_SCANNED = { lastScan: '', hasEnded: false, canFinish: false };

/** The page looks set up all the same, while the register would get no scans. */
const sayNotSwitchedOn = () =>
  toastMessage.errorToastWith10Seconds('The scanner could not be turned on for this device. Run guided setup again.');

/** Whether this device has a scanner, and the guided setup that gives it one. */
export function createScannerSetupFlow(startScanner = startStarLanBarcodeScanner) {
  const { getState, subscribe, setState } = createStore<ScannerSetupState>({
    loaded: false,
    completedGuide: false,
    savedNetworkScanner: false,
    guideVisible: false,
    connection: 'network',
    status: NOT_CHECKED,
    ...NOTHING_SCANNED,
  });
  const loads = createLatest();
  const attempts = createLatest();

  function load(completedKey: BusinessEntry): Stop {
    const isCurrent = loads.begin();
    setState({ loaded: false });
    void Promise.all([businessEntryKey(completedKey).then(device.storage.getItem), loadScannerPrinterHost()])
      .then(
        ([flag, host]) => ({ completedGuide: flag === '1', savedNetworkScanner: host !== null }),
        // The guided setup is offered either way, and says what can't be read.
        () => null,
      )
      .then((facts) => isCurrent() && setState({ ...facts, loaded: true }));
    return loads.cancel;
  }

  /** Answers the way to end the session, if one began. */
  async function connect(isCurrent: () => boolean) {
    const show = (change: Partial<ScannerSetupState>) => {
      if (isCurrent()) setState(change);
    };
    let failure = 'Could not read the printer settings.';
    show({ lastScan: '', status: 'Checking the Star printer settings…' });
    try {
      const host = await loadScannerPrinterHost();
      if (!host) show({ status: 'The Star mC-Print3 IP address is not configured. Open Settings, then Printers.' });
      if (!host || !isCurrent()) return null;
      failure = 'Could not connect to the scanner.';
      show({ status: `Connecting to the Star mC-Print3 at ${host}…` });
      return await startScanner(host, {
        onScan: (text) =>
          show({ lastScan: cleanScan(text), canFinish: true, status: 'Scan received. The scanner is ready.' }),
        onScannerConnected: () => show({ status: 'Scanner connected and ready.' }),
        onScannerDisconnected: () => show({ status: 'Printer found, but the scanner is disconnected.' }),
        onCommunicationError: (message) => show({ status: `Connection problem: ${message}` }),
      });
    } catch (error) {
      show({ status: errorMessage(error, failure) });
      return null;
    }
  }

  function listenToPrinterScanner(): Stop {
    const session = connect(attempts.begin());
    return () => {
      attempts.cancel();
      // Nobody listens any more, and the next session deals with a connection that wouldn't close.
      session.then((end) => end?.()).catch(() => {});
    };
  }

  async function finish(completedKey: BusinessEntry): Promise<void> {
    setState({ completedGuide: true });
    await Promise.all([
      // Without this mark the guide is merely offered again at the next visit.
      businessEntryKey(completedKey)
        .then((key) => device.storage.setItem(key, '1'))
        .catch(() => {}),
      getState().connection === 'network' && savePrinterHostedScannerEnabled(true).catch(sayNotSwitchedOn),
    ]);
  }

  function typeUsbScan(text: string): void {
    const { lastScan, hasEnded } = getState();
    setState({ lastScan: cleanScan(hasEnded ? appendedInputText(lastScan, text) : text), hasEnded: false });
  }

  function submitUsbScan(): void {
    if (getState().lastScan) setState({ canFinish: true, hasEnded: true });
  }

  return {
    getState,
    subscribe,
    load,
    listenToPrinterScanner,
    openGuide: () => setState({ ...NOTHING_SCANNED, status: NOT_CHECKED, guideVisible: true }),
    closeGuide: () => setState({ guideVisible: false }),
    chooseConnection: (connection: HardwareConnection) => setState({ ...NOTHING_SCANNED, connection }),
    typeUsbScan,
    submitUsbScan,
    finish,
  };
}

export type ScannerSetupFlow = ReturnType<typeof createScannerSetupFlow>;
