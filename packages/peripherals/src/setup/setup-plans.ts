export type HardwareDevice = 'scale' | 'scanner';
export type HardwareConnection = 'network' | 'usb';
export type HardwarePlatform = 'android';

export interface HardwareSetupPlan {
  readonly support: 'supported' | 'unavailable';
  readonly title: string;
  readonly summary: string;
  readonly steps: readonly string[];
  readonly testInstruction: string;
  /** Why the connection can't be used, and what to do instead. */
  readonly unavailableReason?: string;
}

const PROGRAMMING_STEP =
  'Scan the BSD-40U programming barcodes in order: Enter Setup, USB HID Keyboard, Enable Terminating Character Suffix, CR (0x0D, Enter/CR), Sense Mode, then Exit Setup. Keep PDF417, Code 128, UPC/EAN, and QR enabled.';
const SWITCH_STEP =
  'Start with the top switch in Normal (green); it changes motion tolerance only. Sense Mode scans presented barcodes automatically. Level Mode requires holding either side trigger. USB HID is selected with a programming barcode.';

const ANDROID_PLANS: Record<HardwareDevice, Record<HardwareConnection, HardwareSetupPlan>> = {
  scale: {
    usb: {
      support: 'unavailable',
      title: 'USB weight scale',
      summary: 'USB scale protocols are model-specific and need a matching Brivel driver.',
      steps: [],
      testInstruction: '',
      unavailableReason:
        'This version supports the OHAUS Scout SJX1502N/E with its Ethernet Interface Kit. Do not connect an unsupported USB scale until Brivel confirms the exact model and protocol.',
    },
    network: {
      support: 'supported',
      title: 'OHAUS Scout network scale',
      summary: 'Supported model: OHAUS Scout SJX1502N/E with the Ethernet Interface Kit.',
      steps: [
        'Connect the OHAUS Ethernet kit to the store network and turn on the scale.',
        'Make sure this register and the scale are connected to the same store network.',
        'Find the scale IP address. It looks like 192.168.1.231.',
        'Enter the scale name and IP address. Leave the model and port unchanged.',
        'Leave “Only commit stable weights” on, then save the scale.',
      ],
      testInstruction: 'Place an item on the scale, wait for the reading to stop changing, then choose Test scale.',
    },
  },
  scanner: {
    usb: {
      support: 'supported',
      title: 'Newland BSD-40U direct USB',
      summary: 'The fixed-mount presentation scanner acts like a keyboard and types each barcode into Brivel.',
      steps: [
        'Connect the BSD-40U directly to the tablet with a supported powered USB-OTG adapter.',
        'Set the BSD-40U interface to USB HID keyboard mode.',
        PROGRAMMING_STEP,
        SWITCH_STEP,
        'Focus the scanner test, present a barcode to the scan window, and wait for the good-read beep.',
      ],
      testInstruction:
        'Focus the test box, present a known product label to the BSD-40U, and confirm the barcode appears below.',
    },
    network: {
      support: 'supported',
      title: 'Newland BSD-40U through Star mC-Print3',
      summary: 'the Brivel Android app receives BSD-40U scans from the printer over the store network.',
      steps: [
        PROGRAMMING_STEP,
        SWITCH_STEP,
        'Turn off the mC-Print3. Plug the BSD-40U cable into a rear USB-A peripheral port—not USB-B, USB-C, or this device.',
        'Connect the mC-Print3 by Ethernet and put the printer and this device on the same store network. Reserve the printer IP address in the router.',
        'Update the mC-Print3 to firmware 3.0 or newer so it can report USB HID scanner events.',
        'In Settings > Printers, save the printer as Star mC-Print3 with its LAN IP. Brivel will reuse an existing saved setup automatically.',
        'Turn the printer on, wait for “BSD-40U connected and ready,” then present a barcode to the scanner window.',
      ],
      testInstruction:
        'Wait for “BSD-40U connected and ready,” then scan a known product label. Test a PDF417 driver license too if ID scanning is used.',
    },
  },
};

const PLATFORMS = { android: { label: 'Android', plans: ANDROID_PLANS } };

export function getHardwareSetupPlan(
  device: HardwareDevice,
  connection: HardwareConnection,
  platform: HardwarePlatform,
): HardwareSetupPlan {
  return PLATFORMS[platform].plans[device][connection];
}

export const hardwarePlatformLabel = (platform: HardwarePlatform): string => PLATFORMS[platform].label;
