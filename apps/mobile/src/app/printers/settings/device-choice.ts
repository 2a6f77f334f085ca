import { tell } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import {
  brivelPrinterEvents,
  formatBluetoothPrinterName,
  formatUsbPrinterName,
  getBrivelEscPosPrinter,
  notifyPrinterSettingsChanged,
  type PrinterDeviceSelection,
  printerDiscoveryRepository,
  type PrinterProbeTarget,
  saveStoredPrinters,
} from '@brivel/printing';
import { toastMessage } from '@brivel/ui';
import { probeCurrentPrinter } from './connection-check';
import { usbFieldsOf } from './connection-fields';
import { buildPrimaryPrinter } from './label-fields';
import { NOT_SAVED, type PrintersStore, type PrinterTarget, tellFailure, whileBusy } from './printers-state';

const NO_DISCOVERY = 'Printer device discovery is only available on Android or iOS MFi Bluetooth builds.';

/** For a search that nobody asked for. Opening the picker searches again, and tells. */
const logFailure = (error: unknown) => device.log.warn('The attached printers could not be listed.', error);

function choiceOf({ kind, device: printer }: PrinterDeviceSelection) {
  if (kind === 'usb') {
    const transport = { kind, vendorId: printer.vendorId, productId: printer.productId } satisfies PrinterProbeTarget;
    return { name: formatUsbPrinterName(printer), fields: usbFieldsOf(printer), transport };
  }
  const address = printer.address.trim();
  return { name: formatBluetoothPrinterName(printer), fields: { bluetooth: address }, transport: { kind, address } };
}

type Choice = ReturnType<typeof choiceOf>;

/** Finding the USB and Bluetooth printers, and making one of them the receipt or the label printer. */
export function createDeviceChoice(store: PrintersStore) {
  async function discover({ withAlerts }: { readonly withAlerts: boolean }): Promise<void> {
    if (!getBrivelEscPosPrinter()) {
      if (withAlerts) void tell('Unavailable', NO_DISCOVERY);
      return;
    }
    await whileBusy(store, 'discovering', withAlerts ? tellFailure('Discovery failed') : logFailure, async () => {
      const { bluetoothPermissionGranted, ...lists } = await printerDiscoveryRepository.listAndroidDevices();
      store.setState(lists);
      if (withAlerts && !bluetoothPermissionGranted) {
        toastMessage.warningToastWithClose('Bluetooth permission was not granted.');
      }
    });
  }

  const refreshDevices = () => discover({ withAlerts: true });

  async function storeReceiptPrinter({ fields, transport }: Choice): Promise<void> {
    store.setState({ receipt: { ...store.getState().receipt, ...fields } });
    await (transport.kind === 'usb'
      ? printerDiscoveryRepository.saveReceiptUsbDevice(transport)
      : printerDiscoveryRepository.saveReceiptBluetoothDevice(transport.address));
    store.setState({ savedReceipt: { ...store.getState().savedReceipt, ...fields } });
    notifyPrinterSettingsChanged();
  }

  function storeLabelPrinter({ name, fields, transport }: Choice): Promise<void> {
    const { label: typed, savedCloudKey } = store.getState();
    const label = { ...typed, ...fields, name, connection: transport.kind };
    store.setState({ label });
    // A record without the key would remove it, and a half-typed key must not replace it.
    return saveStoredPrinters([{ ...buildPrimaryPrinter(label), apiKey: savedCloudKey }]);
  }

  return {
    refreshDevices,
    closeDevicePicker: () => store.setState({ pickerVisible: false }),

    openDevicePicker(pickerTarget: PrinterTarget): Promise<void> {
      store.setState({ pickerTarget, pickerVisible: true });
      return refreshDevices();
    },

    /** The picker stays open when the choice could not be stored. */
    async handleDeviceSelection(selection: PrinterDeviceSelection): Promise<void> {
      const { pickerTarget } = store.getState();
      const choice = choiceOf(selection);
      try {
        await (pickerTarget === 'receipt' ? storeReceiptPrinter(choice) : storeLabelPrinter(choice));
      } catch (error) {
        return tellFailure(NOT_SAVED)(error);
      }
      await probeCurrentPrinter(store, pickerTarget, choice.transport);
      store.setState({ pickerVisible: false });
    },

    watchUsb: (): Stop =>
      brivelPrinterEvents.onUsbDeviceChanged(({ action }) => {
        void discover({ withAlerts: false });
        if (action.includes('ATTACHED')) toastMessage.successToastWithClose('USB printer connected.');
        else toastMessage.warningToastWithClose('USB printer disconnected.');
      }),
  };
}
