import { tell } from '@brivel/core';
import {
  explainReceiptFailure,
  loadPrinterRawProtocol,
  printService,
  type ReceiptPrintRun,
  type ReceiptPrintRunResult,
  runConfiguredReceiptPrint,
} from '@brivel/printing';
import { integerOf, portOf } from './connection-fields';
import { isReceiptSaved, NOT_SAVED, type PrintersStore, tellFailure, whileBusy } from './printers-state';
import { type ReceiptFields, receiptPrinterOf, saveReceiptFields } from './receipt-fields';
import type { RoledPrinterEdits } from './roled-printer-edits';

const RULE = '-'.repeat(40);

/** It prints on what the fields say, so that a printer can be tried before it replaces the saved one. */
function testReceiptOf(fields: ReceiptFields): ReceiptPrintRun {
  const { tcp, bluetoothAddress, builtInProvider, iosAirPrint, rawProtocol } = receiptPrinterOf(fields);
  return {
    plainText: [RULE, 'Receipt test', RULE, 'Brivel POS', ''].join('\n'),
    escOptions: { openDrawer: fields.drawerOnTest, protocol: rawProtocol },
    source: 'settings-test-receipt-print',
    isTestPrint: true,
    forceReprint: true,
    openDrawer: fields.drawerOnTest,
    printerName: 'Brivel Receipt Test',
    settingsOverrides: {
      tcpHost: tcp?.host ?? null,
      tcpPort: portOf(fields),
      rawProtocol,
      receiptNetworkModel: fields.model,
      usbVendor: integerOf(fields.usbVendor),
      usbProduct: integerOf(fields.usbProduct),
      bluetoothAddress,
      builtinProvider: builtInProvider,
      iosAirPrint,
      autoPrint: fields.autoPrint,
    },
  };
}

const STILL_TO_SAVE = 'Tap “Save receipt settings” to print sales with these settings too.';

const CHECKS = 'Check the printer’s power, paper and connection, then try again.';

/** The run's own message is its whole diagnostic, which the failure report carries to support. */
function testFailureText({ message, printLog }: ReceiptPrintRunResult, host: string): string {
  const { message: explained, about } = explainReceiptFailure(message, host);
  if (about) return explained;
  return [explained, CHECKS, printLog.error?.message].filter(Boolean).join('\n\n');
}

export function createReceiptActions(store: PrintersStore, roledPrinters: RoledPrinterEdits) {
  return {
    editReceipt: (change: Partial<ReceiptFields>) =>
      store.setState({ receipt: { ...store.getState().receipt, ...change } }),

    handleSaveReceiptSettings: () =>
      whileBusy(store, 'saving', tellFailure(NOT_SAVED), async () => {
        const { receipt, savedReceipt } = store.getState();
        const language = await loadPrinterRawProtocol();
        await saveReceiptFields(receipt);
        store.setState({ savedReceipt: receipt });
        const [before, after] = [savedReceipt, receipt].map((fields) => receiptPrinterOf(fields).tcp);
        if (before && after) await roledPrinters.followReceiptPrinter(before, after);
        if (receiptPrinterOf(receipt).rawProtocol !== language) await roledPrinters.followReceiptLanguage();
        void tell('Saved', 'Receipt printer preferences updated.');
      }),

    handleTestReceiptPrint: () =>
      whileBusy(store, 'testingReceipt', tellFailure('Failed'), async () => {
        const { receipt } = store.getState();
        const result = await runConfiguredReceiptPrint(testReceiptOf(receipt));
        if (!result.success) void tell('Failed', testFailureText(result, receipt.ip.trim()));
        else
          void tell('Sent', isReceiptSaved(store.getState()) ? result.message : `${result.message} ${STILL_TO_SAVE}`);
      }),

    /** With the saved settings, as a sale would open it. */
    async handleTestCashDrawer(): Promise<void> {
      if (store.getState().testingDrawer) return;
      await whileBusy(store, 'testingDrawer', tellFailure('Failed'), async () => {
        const { success, message } = await printService.openCashDrawer();
        void (success ? tell('Sent', message || 'Drawer pulse sent.') : tell('Failed', message));
      });
    },
  };
}
