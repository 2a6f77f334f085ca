import { openAndroidUpdate, type AndroidUpdateNoticeState } from '@brivel/api';
import { buildSettings, createLatest, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  explainReceiptFailure,
  isPrinterIpv4Address,
  isReceiptPrinterFailure,
  loadReceiptPrinterRecoverySettings,
  type ReceiptFailureCopy,
  type ReceiptPrinterRecoverySettings,
} from '@brivel/printing';

/** How the sale's receipt stands, as the screen around the help reports it. */
export interface ReceiptAttempt {
  readonly failureMessage: string;
  readonly busy: boolean;
}

type Section = 'moreHelp' | 'addressSteps' | 'details';

export interface PrinterHelpState extends ReceiptAttempt {
  readonly isOpen: boolean;
  readonly expanded: Readonly<Record<Section, boolean>>;
  readonly isDismissed: boolean;
  readonly printer: ReceiptPrinterRecoverySettings | null;
  readonly typedAddress: string;
  readonly isSaving: boolean;
  readonly status: { readonly kind: 'success' | 'error'; readonly message: string } | null;
  /** Since the last print attempt ended. */
  readonly isAddressUpdated: boolean;
}

const COLLAPSED = { moreHelp: false, addressSteps: false, details: false };

export const hasPrinterFailure = (state: ReceiptAttempt): boolean => isReceiptPrinterFailure(state.failureMessage);
export const isLocked = (state: PrinterHelpState): boolean => state.busy || state.isSaving;
export const canSaveAddress = (state: PrinterHelpState): boolean =>
  state.printer !== null && !isLocked(state) && state.typedAddress.trim() !== state.printer.host;

export function noticeCopy({
  failureMessage: failure,
  printer,
  isAddressUpdated,
}: PrinterHelpState): ReceiptFailureCopy {
  if (isAddressUpdated && printer) {
    return {
      title: 'Printer address updated',
      message: `Brivel will use ${printer.host} for the next receipt attempt. Tap Retry receipt to check the connection.`,
    };
  }
  return explainReceiptFailure(failure, printer?.host);
}

export function createPrinterHelpFlow(first: ReceiptAttempt) {
  const store = createStore<PrinterHelpState>({
    ...first,
    isOpen: false,
    expanded: COLLAPSED,
    isDismissed: false,
    printer: null,
    typedAddress: '',
    isSaving: false,
    status: null,
    isAddressUpdated: false,
  });
  const loads = createLatest();
  const fail = (message: string) => store.setState({ status: { kind: 'error', message } });
  const withMoreHelp = () => ({ expanded: { ...store.getState().expanded, moreHelp: true } });

  async function loadPrinter(): Promise<void> {
    const isCurrent = loads.begin();
    if (!store.getState().isOpen && !hasPrinterFailure(store.getState())) return;
    try {
      const printer = await loadReceiptPrinterRecoverySettings();
      if (isCurrent()) store.setState({ printer, typedAddress: printer?.host ?? '' });
    } catch {
      if (isCurrent()) fail('Couldn’t load the printer address. Open Settings → Printers to check it.');
    }
  }

  /** The saved printer is read anew whenever a change brings it into sight. */
  function change(next: Partial<PrinterHelpState>): void {
    const before = store.getState();
    store.setState(next);
    const after = store.getState();
    if (after.isOpen !== before.isOpen || hasPrinterFailure(after) !== hasPrinterFailure(before)) void loadPrinter();
  }

  /** False while a print or a save holds the sheet open. */
  function close(): boolean {
    if (isLocked(store.getState())) return false;
    change({ isOpen: false, expanded: COLLAPSED });
    return true;
  }

  async function saveAddress(): Promise<void> {
    const state = store.getState();
    const { printer, typedAddress } = state;
    if (!printer || !canSaveAddress(state)) return;
    if (!isPrinterIpv4Address(typedAddress)) {
      return fail('Enter the IP address from the network printout, such as 192.168.1.43.');
    }
    store.setState({ isSaving: true, status: null });
    try {
      await printer.updateAddress(typedAddress);
      store.setState({
        printer: { ...printer, host: typedAddress.trim() },
        isAddressUpdated: true,
        status: { kind: 'success', message: 'Printer address saved. Tap Retry receipt to try the new address.' },
      });
    } catch (error) {
      fail(errorMessage(error, 'Couldn’t save the printer address. Try again.'));
    } finally {
      store.setState({ isSaving: false });
    }
  }

  return {
    ...store,
    start() {
      void loadPrinter();
      return loads.cancel;
    },

    follow(attempt: ReceiptAttempt): void {
      const { busy, failureMessage } = store.getState();
      if (attempt.busy === busy && attempt.failureMessage === failureMessage) return;
      const outcome = hasPrinterFailure(attempt) ? withMoreHelp() : { isOpen: false };
      const hasEnded = busy && !attempt.busy;
      change({ ...attempt, isDismissed: false, ...(hasEnded && { isAddressUpdated: false, ...outcome }) });
    },

    open: () => change({ isOpen: true }),
    close,
    dismiss: () => store.setState({ isDismissed: true }),
    toggle(section: Section): void {
      const { expanded } = store.getState();
      store.setState({ expanded: { ...expanded, [section]: !expanded[section] } });
    },
    typeAddress: (typedAddress: string) => store.setState({ typedAddress, status: null }),
    saveAddress,

    /** After a failure the sheet stays, with the next things to try in sight. */
    retryFromSheet(retry: () => void): void {
      if (hasPrinterFailure(store.getState())) store.setState(withMoreHelp());
      else close();
      retry();
    },

    openFirmwareHelp(): void {
      device.links
        .open(buildSettings.STAR_PRINTER_FIRMWARE_HELP_URL)
        .catch(() => fail('Couldn’t open Star’s instructions. Try again from the printer’s setup utility.'));
    },
    openUpdate(notice: AndroidUpdateNoticeState): void {
      openAndroidUpdate(notice).catch(() => fail('Couldn’t open the update. Try again from Settings.'));
    },
  };
}

export type PrinterHelpFlow = ReturnType<typeof createPrinterHelpFlow>;
