import { createFakePrinters, testDevice } from '@brivel/device/testing';
import { savePrinterUsbConfig } from '@brivel/printing';
import { expect, test } from 'vitest';
import { classifyUsbHardwareDevice, getAndroidNativeHardwareInventory } from '.';

test.each([
  [{ vendorId: 2655 }, { category: 'label-printer', printerFamily: 'Zebra' }],
  [{ label: 'ION PT2' }, { category: 'receipt-printer', printerFamily: 'POS-X' }],
  [{ label: 'Label scanner' }, { category: 'label-printer' }],
  [{ vendorId: 3118, productName: 'Printer' }, { category: 'receipt-printer' }],
  [{ interfaceClass: 3 }, { category: 'barcode-scanner' }],
  [{ deviceName: 'Card-Reader' }, { category: 'payment-terminal' }],
  [{}, { category: 'other' }],
])('%o is %o', (usb, expected) => {
  expect(classifyUsbHardwareDevice({ vendorId: 1, productId: 2, ...usb })).toEqual(expected);
});

test('a probe that fails leaves the others their findings', async () => {
  expect(await getAndroidNativeHardwareInventory()).toBeNull();
  testDevice.printers = {
    ...createFakePrinters(),
    listUsbDevices: async () => [{ vendorId: 1305, productId: 3, deviceName: '/dev/usb/2' }],
    listBluetoothDevices: () => Promise.reject(Object.assign(new Error('Off'), { code: 'E_BT_DISABLED' })),
    getPrinterDiagnostics: async () => ({ hasWoyouPackage: true }),
  };
  await savePrinterUsbConfig({ vendorId: 6495, productId: 1 });

  expect(await getAndroidNativeHardwareInventory({ androidApiLevel: 30, isPosTerminal: true })).toMatchObject({
    usb: { devices: [{ id: 'usb:1305:3:/dev/usb/2', category: 'receipt-printer' }] },
    bluetooth: { status: { state: 'disabled' }, devices: [] },
    installedPrinters: [{ name: 'Built-in Android POS printer service' }],
    categories: { 'label-printer': [{ name: 'Configured USB printer' }], 'pos-device': [{ connected: true }] },
    knownPrinterFamilies: ['Star Micronics', 'GoDEX'],
    errors: [{ probe: 'android.bluetooth', message: 'Error: Off' }],
  });
  expect(await getAndroidNativeHardwareInventory({ androidApiLevel: 31 })).toMatchObject({
    bluetooth: { status: { state: 'permission-denied' } },
    errors: [],
  });
});
