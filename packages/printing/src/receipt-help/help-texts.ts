export type ReceiptHelpPlatform = 'android' | 'ios' | 'desktop' | 'browser';

export interface ReceiptPrinterHelpTexts {
  readonly connection: string;
  readonly restart: string;
  readonly advanced: string | null;
  readonly reprint: string;
  readonly sharedPrinter: string;
  readonly addressChanges: string;
  readonly starScanner: string;
  readonly starFirmware: string;
}

export const starMcPrint3IpSteps: readonly string[] = [
  'Leave the Ethernet cable connected and make sure paper is loaded.',
  'Turn the printer off.',
  'Hold FEED, then press and release POWER while continuing to hold FEED.',
  'Release FEED when printing starts. Let all sheets finish printing.',
  'Find “IP Address” under “Current IP Parameters Status” on the network printout.',
];

const ADVANCED: Readonly<Record<ReceiptHelpPlatform, string | null>> = {
  android:
    'If Brivel still cannot reconnect on Android, open Settings → Apps → Brivel → Force stop, then reopen Brivel.',
  ios: 'If Brivel still cannot reach a network printer, allow Brivel under Settings → Privacy & Security → Local Network, then retry. For a Bluetooth printer, pair it in Settings → Bluetooth and reconnect it.',
  desktop: 'If printing still fails, check the printer’s queue and connection in your computer’s printer settings.',
  browser: null,
};

function connectionHelp(platform: ReceiptHelpPlatform, network: boolean): string {
  if (platform === 'browser') {
    return 'Choose the correct receipt printer in the browser print dialog. Allow print pop-ups for Brivel if the dialog does not open.';
  }
  if (platform === 'ios') {
    return network
      ? 'Keep the printer and this iPad or iPhone on the same local network. The first connection asks iOS to allow local network access; tap Allow.'
      : 'Check the printer and pair it in Settings → Bluetooth if it is a Bluetooth model, then select it again in Brivel’s printer settings.';
  }
  return network
    ? 'Keep the printer and this device on the same local network.'
    : 'Check the printer connection and select the correct receipt printer in Brivel’s printer settings.';
}

export function receiptPrinterHelp(platform: ReceiptHelpPlatform, network = false): ReceiptPrinterHelpTexts {
  return {
    connection: connectionHelp(platform, network),
    restart:
      platform === 'browser'
        ? 'After checkout has finished, restart the printer and reload Brivel. Check the printer’s queue in your computer’s printer settings.'
        : 'After checkout has finished, restart the printer, fully close Brivel, then reopen it.',
    advanced: ADVANCED[platform],
    reprint:
      'Open the saved order and reprint its receipt. If payment was completed, do not charge the customer again.',
    sharedPrinter:
      'If other tablets or computers use this printer, temporarily close Brivel on those devices, then retry here. Reopen them after checking the connection.',
    addressChanges:
      'If the printer’s IP address keeps changing, ask your network administrator to reserve an address for it on the router.',
    starScanner:
      'If a scanner is plugged into the Star printer, enable printer-hosted scanning on only one Brivel device.',
    starFirmware:
      'Check the exact model and firmware on the first page of the printer’s self-test printout. StarIO10 requires firmware 3.0 or later for MCP31L, MCP31LB, MCP31C, MCP31CB and MCP30, and 5.0 or later for MCP31CI and MCP31CBI. If it is older, use Star Quick Setup Utility to update it after checkout has finished.',
  };
}
