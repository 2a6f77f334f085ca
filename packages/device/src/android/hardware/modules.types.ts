// The Kotlin modules of apps/mobile/modules/brivel-hardware, as the script sees them.
import type { NativePrinterDiagnostics } from '../../printers/printers.types';
import type { SecondDisplay } from '../../screens/second-screen.types';

interface Raises<Name extends string, Payload> {
  addListener(name: Name, listener: (payload: Payload) => void): { remove(): void };
}

export interface NativeUsbDevice {
  readonly vendorId: number;
  readonly productId: number;
  /** Its place on the bus, which changes whenever it is plugged in. */
  readonly deviceName: string;
  readonly productName: string | null;
  readonly manufacturerName: string | null;
  readonly serialNumber: string | null;
  readonly deviceClass: number;
  readonly hasPermission: boolean;
  readonly interfaces: readonly { readonly interfaceClass: number; readonly hasBulkOut: boolean }[];
}

export interface NativeBluetoothDevice {
  readonly name: string | null;
  readonly address: string;
  readonly type: number;
  readonly deviceClass: number | null;
}

export interface NativeService {
  readonly packageName: string;
  readonly name: string;
  readonly label: string;
  readonly versionName: string | null;
}

/** A write answers false when nothing was sent, and fails when the printer stopped midway. */
export interface PrinterModule extends Raises<'onUsbChange', { readonly action: string }> {
  listUsbDevices(): Promise<readonly NativeUsbDevice[]>;
  requestUsbPermission(deviceName: string): Promise<boolean>;
  writeUsb(deviceName: string, interfaceIndex: number, base64: string): Promise<boolean>;
  listBluetoothDevices(): Promise<readonly NativeBluetoothDevice[]>;
  writeBluetooth(address: string, base64: string): Promise<boolean>;
  findServices(action: string): Promise<readonly NativeService[]>;
  enabledPrintServices(): Promise<string | null>;
}

/** What waits for the peer waits for ever, and fails as soon as the connection is closed. */
export interface TcpModule {
  open(): number;
  connect(id: number, host: string, port: number): Promise<void>;
  /** Null once the peer sends nothing more. */
  read(id: number): Promise<Uint8Array | null>;
  write(id: number, bytes: Uint8Array): Promise<void>;
  /** Half-close. */
  finish(id: number): void;
  close(id: number): void;
}

export interface CustomerDisplayModule {
  listDisplays(): Promise<readonly SecondDisplay[]>;
  shownDisplayId(): Promise<number | null>;
  show(displayId: number): Promise<boolean>;
  dismiss(): Promise<boolean>;
}

export interface NativeKey {
  readonly keyCode: number;
  /** With Ctrl or Alt, of the key without them. Zero or less for a key that types nothing by itself. */
  readonly characterCode: number;
  readonly isCtrl: boolean;
  readonly isAlt: boolean;
  readonly isInField: boolean;
  readonly timeMs: number;
}

export interface KeyCaptureModule extends Raises<'onKey', NativeKey> {
  watchKeys(barcodes: boolean, licenses: boolean, burstGapMs: number, licenseGapMs: number): Promise<void>;
}

export type AndroidBuild = Required<NonNullable<NativePrinterDiagnostics['build']>>;

export interface NativeInterface {
  readonly name: string;
  readonly ipAddress: string;
  readonly isConnected: boolean;
}

export interface DeviceInfoModule {
  build(): AndroidBuild;
  installerPackage(): Promise<string | null>;
  hasBackCamera(): Promise<boolean>;
  canDrawOverlays(): Promise<boolean>;
  interfaces(): Promise<readonly NativeInterface[]>;
  waitForWebViewVisualState(viewTag: number): Promise<void>;
}

export interface WebViewModule {
  /**
   * Gives the web view in the view with this tag its script for each document of `origin`, in place of the one before.
   * Null while that view isn't there yet, and false where the system can't do it.
   */
  runAtDocumentStart(viewTag: number, origin: string, script: string): Promise<boolean | null>;
}
