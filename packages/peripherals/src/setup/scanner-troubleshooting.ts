import type { HardwarePlatform } from './setup-plans';

export const scannerSupportSymptoms = [
  { id: 'no_scan', label: 'No scans reach Brivel' },
  { id: 'stopped', label: 'Scanner worked before and stopped' },
  { id: 'license', label: 'Products scan, but IDs do not' },
  { id: 'lookup', label: 'Scan received, but customer lookup fails' },
] as const;

export type ScannerSymptomId = (typeof scannerSupportSymptoms)[number]['id'];

const CHECK_CONNECTION =
  'For a printer-hosted scanner, confirm the saved Star mC-Print3 in Settings → Printers matches this station and its current LAN IP. Keep this device and printer on the same network. For direct USB on Android, check the USB-OTG adapter and keyboard mode.';
const CHECK_SWITCH =
  'Open guided setup and enable “Use the printer-hosted scanner on this device” on the designated register only. The saved printer does not prove scanning is enabled on this device. Another register holding the scanner connection can prevent this one from receiving scans.';
const TEST_BOTH_KINDS =
  'Run guided setup and test a product barcode, then the PDF417 barcode on the back of an ID. A product test alone does not confirm ID scanning. Confirm that Brivel received and parsed the ID before finishing.';
const CONTACT_SUPPORT =
  'If this still fails, contact technical support with your app version, device/browser, scanner model, connection type, saved printer IP, exact status/error, when it stopped, and whether product and ID tests received data. Do not include an ID photo, license number, or raw scan data.';

const ANDROID_STEPS: Record<ScannerSymptomId, readonly string[]> = {
  no_scan: [
    CHECK_CONNECTION,
    CHECK_SWITCH,
    'For printer-hosted use, check the scanner cable is in a rear USB-A peripheral port. If the printer is connected but the scanner is disconnected, reconnect that cable and restart the printer. For direct USB, confirm keystrokes reach the focused test field.',
    TEST_BOTH_KINDS,
    CONTACT_SUPPORT,
  ],
  stopped: [
    CHECK_SWITCH,
    CHECK_CONNECTION,
    'If the printer IP changed, update the existing station printer in Settings → Printers. Avoid restoring a deleted duplicate. Reload Brivel after saving; then restart the printer if it still cannot connect.',
    TEST_BOTH_KINDS,
    CONTACT_SUPPORT,
  ],
  license: [
    'Use the PDF417 barcode on the back of the ID. QR and the front of the card are different inputs. Check that the scanner supports PDF417 and that this symbology is enabled using its manufacturer programming guide.',
    'Set USB HID keyboard mode with an Enter/CR suffix. Clean the scanner window and present the complete barcode without glare. Run the ID test and check whether data arrived and parsed.',
    'If no ID data arrives, check scanner programming. If data arrives but is rejected, record the exact Brivel error; reconnecting the printer will not correct an unreadable or unsupported ID.',
    TEST_BOTH_KINDS,
    CONTACT_SUPPORT,
  ],
  lookup: [
    'Confirm the ID test received and parsed data. If it did not, choose “Products scan, but IDs do not” instead.',
    'Check the internet connection and that you are signed in to the correct business and store. Retry once and record the exact lookup error.',
    'A new customer may need review or creation. Follow the customer review screen and required ID checks; a received scan does not guarantee an existing customer match.',
    CONTACT_SUPPORT,
  ],
};

const STEPS = { android: ANDROID_STEPS };

export function scannerTroubleshootingSteps(
  platform: HardwarePlatform,
  symptomId: string,
): readonly string[] | undefined {
  const symptom = scannerSupportSymptoms.find(({ id }) => id === symptomId);
  return symptom && STEPS[platform][symptom.id];
}
