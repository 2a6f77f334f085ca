import { tell } from '@brivel/core';
import { printService, type ReceiptPrintRun, runConfiguredReceiptPrint } from '@brivel/printing';
import { integerOf, portOf } from './connection-fields';
import { NOT_SAVED, type PrintersStore, tellFailure, whileBusy } from './printers-state';
import { type ReceiptFields, receiptPrinterOf, saveReceiptFields } from './receipt-fields';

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

export function createReceiptActions(store: PrintersStore) {
  return {
    editReceipt: (change: Partial<ReceiptFields>) =>
      store.setState({ receipt: { ...store.getState().receipt, ...change } }),

    handleSaveReceiptSettings: () =>
      whileBusy(store, 'saving', tellFailure(NOT_SAVED), async () => {
        await saveReceiptFields(store.getState().receipt);
        void tell('Saved', 'Receipt printer preferences updated.');
      }),

    handleTestReceiptPrint: () =>
      whileBusy(store, 'testingReceipt', tellFailure('Failed'), async () => {
        const { success, message } = await runConfiguredReceiptPrint(testReceiptOf(store.getState().receipt));
        void tell(success ? 'Sent' : 'Failed', message);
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
