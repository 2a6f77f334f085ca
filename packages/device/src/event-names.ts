/** On `device.events`, with the scanned text. */
export const BARCODE_SCAN_EVENT = 'BrivelHardwareBarcodeScan';

/** On `device.events`, with a `UsbDeviceChange`. */
export const USB_CHANGE_EVENT = 'BrivelUsbDeviceChanged';
