export type HardwareCategory =
  | 'receipt-printer'
  | 'label-printer'
  | 'barcode-scanner'
  | 'cash-drawer'
  | 'scale'
  | 'payment-terminal'
  | 'pos-device'
  | 'other';

export type PrinterFamily = 'Star Micronics' | 'Epson' | 'Zebra' | 'GoDEX' | 'POS-X';

export type HardwareTransport =
  | 'usb'
  | 'bluetooth-le'
  | 'bluetooth-classic'
  | 'bluetooth-dual'
  | 'network'
  | 'built-in'
  | 'unknown';

export interface NativeHardwareDevice {
  /** Only USB and Bluetooth devices have one. */
  readonly id?: string;
  readonly name: string;
  readonly category: HardwareCategory;
  readonly transport: HardwareTransport;
  readonly connected?: true;
  readonly configured?: true;
  readonly vendorId?: number;
  readonly productId?: number;
  readonly manufacturer?: string | null;
  readonly productName?: string | null;
  readonly serialNumber?: string | null;
  readonly deviceClass?: number;
  readonly interfaceClasses?: readonly number[];
  readonly address?: string;
  readonly printerFamily?: PrinterFamily;
  readonly sourceBridge: 'BrivelEscPosPrinter' | 'Brivel printer settings' | 'BrivelDeviceInfo';
  readonly metadata: object;
}

export interface BluetoothInventoryStatus {
  readonly state: 'available' | 'disabled' | 'unavailable' | 'permission-denied';
  readonly message: string;
}

/** Every peripheral that the device knows of, for the web register, which can see none itself. */
export interface NativeHardwareInventory {
  readonly source: string;
  readonly capturedAt: string;
  readonly platform: 'android';
  readonly usb: {
    readonly status: { readonly state: 'available' | 'unavailable' };
    readonly devices: readonly NativeHardwareDevice[];
  };
  readonly bluetooth: { readonly status: BluetoothInventoryStatus; readonly devices: readonly NativeHardwareDevice[] };
  readonly installedPrinters: readonly NativeHardwareDevice[];
  readonly serialPorts: readonly [];
  readonly configuredPeripherals: readonly NativeHardwareDevice[];
  readonly categories: Readonly<Record<HardwareCategory, readonly NativeHardwareDevice[]>>;
  readonly knownPrinterFamilies: readonly PrinterFamily[];
  readonly networkInterfaces: readonly object[];
  readonly bridgeMetadata: object;
  readonly errors: readonly { readonly probe: string; readonly code: 'Unavailable'; readonly message: string }[];
}
