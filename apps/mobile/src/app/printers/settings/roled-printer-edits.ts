import { askToConfirm, tell } from '@brivel/core';
import {
  chooseTransport,
  legacyConfigToEntries,
  loadPrinterRawProtocol,
  loadRoledPrinters,
  loadSinglePrinterSettings,
  makePrinterId,
  type PrinterEntry,
  type PrinterRole,
  removePrinter,
  saveRoledPrinters,
  selectPrintersForJob,
  singleToTransportConfig,
  type TcpPrinterConfig,
  upsertPrinter,
  withMovedPrinter,
} from '@brivel/printing';
import { NOT_SAVED, type PrintersStore, tellFailure } from './printers-state';
import { receiptPrinterOf } from './receipt-fields';

const NOTHING_TO_IMPORT =
  'Configure a built-in, USB, Bluetooth, TCP, or AirPrint receipt printer in the section below first.';

/** The list of printers with roles has no save button: every edit is stored at once. */
export function createRoledPrinterEdits(store: PrintersStore) {
  const shown = () => store.getState().roledPrinters;

  async function persistRoledPrinters(roledPrinters: readonly PrinterEntry[]): Promise<void> {
    const before = shown();
    store.setState({ roledPrinters });
    try {
      await saveRoledPrinters(roledPrinters);
    } catch (error) {
      // Tickets go where the stored list says, so that is the one to show, unless a newer edit is on its way.
      const stored = await loadRoledPrinters().catch(() => before);
      if (shown() === roledPrinters) store.setState({ roledPrinters: stored });
      throw error;
    }
  }

  const edit = (id: string, change: Partial<PrinterEntry>) =>
    persistRoledPrinters(shown().map((entry) => (entry.id === id ? { ...entry, ...change } : entry))).catch(
      tellFailure(NOT_SAVED),
    );

  async function importCurrentPrinters(): Promise<void> {
    // A model that was tapped but not saved doesn't count.
    const rawProtocol = await loadPrinterRawProtocol();
    const { receipt } = store.getState();
    const found = legacyConfigToEntries({
      ...receiptPrinterOf(receipt),
      rawProtocol,
      openDrawer: receipt.drawerOnCash,
    });
    if (found.length === 0) return void tell('Nothing to import', NOTHING_TO_IMPORT);

    const added = found.filter((entry) => !shown().some(({ id }) => id === entry.id));
    await persistRoledPrinters([...shown(), ...added]);
    void tell(
      'Imported',
      added.length > 0
        ? `Added ${added.length} printer(s) to the roled list.`
        : 'Those printers are already in the list.',
    );
  }

  /**
   * The list has no address to edit. But a new address may as well be another printer's, and the one in the list would
   * then lose its tickets.
   */
  async function followReceiptPrinter(from: TcpPrinterConfig, to: TcpPrinterConfig): Promise<void> {
    if (!withMovedPrinter(shown(), from, to)) return;
    const hasMoved = await askToConfirm({
      title: 'Same printer?',
      message: `A printer under “Stations & roles” has the address ${from.host}. Is ${to.host} its new address?`,
      cancel: 'No, another printer',
      confirm: 'Yes, its new address',
    });
    const moved = hasMoved && withMovedPrinter(shown(), from, to);
    if (moved) await persistRoledPrinters(moved);
  }

  /** Not where several are saved and another one of the list takes receipts: the language may be meant for that one. */
  async function followReceiptLanguage(): Promise<void> {
    const saved = await loadSinglePrinterSettings();
    const { target } = chooseTransport(saved.rawProtocol, singleToTransportConfig(saved));
    const listed = shown().find(({ transport }) => target && makePrinterId(transport) === makePrinterId(target));
    if (!listed) return;
    const isShared = legacyConfigToEntries({ ...saved, openDrawer: false }).length > 1;
    if (isShared && selectPrintersForJob(shown(), 'receipt').some(({ id }) => id !== listed.id)) return;
    await persistRoledPrinters(upsertPrinter(shown(), { ...listed, rawProtocol: saved.rawProtocol }));
  }

  return {
    followReceiptPrinter,
    followReceiptLanguage,
    handleSetRoledRole: (id: string, role: PrinterRole) =>
      edit(id, role === 'kitchen' ? { role, openDrawer: false } : { role }),
    handleToggleRoledDrawer: (id: string, openDrawer: boolean) => edit(id, { openDrawer }),
    handleImportCurrentPrinters: () => importCurrentPrinters().catch(tellFailure(NOT_SAVED)),

    async handleRemoveRoledPrinter(id: string): Promise<void> {
      const isConfirmed = await askToConfirm({
        title: 'Remove printer',
        message: 'Remove this printer from the roled list?',
        confirm: 'Remove',
        destructive: true,
      });
      if (isConfirmed) await persistRoledPrinters(removePrinter(shown(), id)).catch(tellFailure(NOT_SAVED));
    },
  };
}

export type RoledPrinterEdits = ReturnType<typeof createRoledPrinterEdits>;
