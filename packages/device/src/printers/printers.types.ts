export interface UsbDevice {
  readonly vendorId: number;
  readonly productId: number;
  readonly deviceName?: string;
  readonly label?: string;
  readonly productName?: string | null;
  readonly manufacturerName?: string | null;
  readonly serialNumber?: string | null;
  readonly deviceClass?: number;
  /** A device tells either all its interfaces' classes or one. */
  readonly interfaceClasses?: readonly number[];
  readonly interfaceClass?: number;
  readonly hasBulkOut?: boolean;
  readonly hasPermission?: boolean;
}

export interface BluetoothDevice {
  readonly name?: string | null;
  readonly address: string;
  readonly bonded?: boolean;
  readonly deviceType?: 'classic' | 'le' | 'dual';
  readonly deviceClass?: number;
}

export interface NativePrintService {
  readonly packageName: string;
  readonly name: string;
  readonly label?: string;
  readonly action?: string;
}

export interface NativePrinterDiagnostics {
  readonly build?: {
    readonly manufacturer?: string;
    readonly brand?: string;
    readonly model?: string;
    readonly device?: string;
    readonly product?: string;
    readonly hardware?: string;
    readonly release?: string;
    readonly sdkInt?: number;
    readonly fingerprint?: string;
  };
  readonly packages?: readonly {
    readonly packageName: string;
    readonly label?: string;
    readonly versionName?: string;
  }[];
  readonly hasWoyouPackage?: boolean;
  readonly usbDevices?: readonly UsbDevice[];
  readonly enabledPrintServicesRaw?: string;
  readonly printServices?: readonly NativePrintService[];
  readonly aidlServices?: readonly NativePrintService[];
}

/**
 * USB, Bluetooth and built-in printers. A payload is the base64 of complete printer bytes. A print answers false when
 * the printer refused it. Jobs for one printer are written one at a time, whoever sends them.
 */
export interface AttachedPrinters {
  readonly printBase64: (vendorId: number, productId: number, payload: string) => Promise<boolean>;
  readonly printBluetoothBase64?: (address: string, payload: string) => Promise<boolean>;
  readonly printBuiltInPrinterBase64?: (provider: 'woyou', payload: string) => Promise<boolean>;
  readonly ensureUsbPermission?: (vendorId: number, productId: number) => Promise<boolean>;
  readonly listUsbDevices: () => Promise<readonly UsbDevice[]>;
  /** The paired ones. Fails with a `code` that contains "E_BT_DISABLED" while Bluetooth is off. */
  readonly listBluetoothDevices?: () => Promise<readonly BluetoothDevice[]>;
  readonly isBuiltInPrinterAvailable?: () => Promise<boolean>;
  readonly getPrinterDiagnostics?: () => Promise<NativePrinterDiagnostics>;
}

/** The payload of the device event "BrivelUsbDeviceChanged". */
export interface UsbDeviceChange {
  /** Contains "ATTACHED" on attach; anything else is a detach. */
  readonly action: string;
}
