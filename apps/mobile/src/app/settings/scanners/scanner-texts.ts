export const FIRST_TIME_STEPS = [
  { title: 'Choose the connection', line: 'Direct USB, or through a Star mC-Print3.' },
  { title: 'Follow the device steps', line: 'See instructions made for this phone or tablet.' },
  { title: 'Test one barcode', line: 'Confirm the scanner is ready before finishing.' },
];

export const platformRows = [
  'Newland BSD-40U through a configured Star mC-Print3 network connection',
  'Camera scanner in supported POS/catalog flows',
  'Bluetooth HID scanners in keyboard-wedge mode',
  'USB-OTG keyboard-wedge scanners when the device/vendor supports them',
  'Newland HR2081 in USB HID keyboard mode with an Enter/CR suffix',
  'WebHID pairing remains a desktop web/Deskshell-only control',
];

export const SETUP_CHECKLIST = [
  '1. Scan the BSD-40U programming barcodes in order: Enter Setup, USB HID Keyboard, Enable Terminating Character Suffix, CR (0x0D), Sense Mode, then Exit Setup. Keep PDF417, Code 128, UPC/EAN, and QR enabled.',
  '2. Start with the top switch in Normal (green). It switches motion tolerance only; USB HID is selected with a programming barcode. Sense Mode scans automatically when a barcode is presented. In Level Mode, press and hold either side trigger to scan.',
  '3. Turn off the mC-Print3, connect the BSD-40U to a rear USB-A peripheral port—not USB-B, USB-C, or the Android device—then turn the printer back on.',
  '4. Use mC-Print3 firmware 3.0 or newer. Connect the printer and this device to the same network and reserve the printer IP address in the router.',
  '5. In Settings / Printers, save Star mC-Print3 with its LAN IP. Brivel detects and reuses an existing saved setup automatically. Only one USB scanner or HID input device can be attached to the printer at a time.',
  '6. Open guided scanner setup, confirm “BSD-40U connected and ready,” then test one product barcode and one PDF417 driver license before opening the register.',
];

export const INVENTORY_NOTE =
  'Product scans match inventory already synchronized from RLD. If a product is not found, refresh compliance inventory and verify its barcode, provider inventory ID, batch/lot, UPC, or SKU.';
export const SCANNING_OVERVIEW =
  'Mobile scanning supports the Star mC-Print3 attached scanner, native camera scanning, manual entry, and keyboard-wedge diagnostics. WebHID/WebUSB pairing is desktop web/Deskshell-only.';
export const DESKTOP_HANDOFF =
  'For granted HID devices, default scanner selection, and WebHID permission repair, use Settings / Scanners in the web or Deskshell desktop app on Chrome or Edge. Mobile keeps scanner-specific behavior in native camera and keyboard-wedge flows.';
