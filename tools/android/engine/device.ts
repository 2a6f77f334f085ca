import { mkdirSync } from 'node:fs';
import { createRequire } from 'node:module';
import { createNativeTcp } from '@brivel/device/testing/native-tcp';
import { createCardForm } from './card-form';
import { createCardTerminal } from './card-terminal';
import type { Raise, Tell } from './engine';
import { createSqlite } from './sqlite';

const appConfig: { version: string; android: { package: string } } = createRequire(import.meta.url)(
  '../../../apps/mobile/app.config.js',
);

class NativeResponse {
  private reply?: Response;

  constructor(private readonly tell: Tell) {}

  receive(reply: Response): void {
    const { status, statusText, url, redirected, headers } = reply;
    this.reply = reply;
    this.tell({ status, statusText, url, redirected, _rawHeaders: [...headers] });
  }

  startStreaming = async () => new Uint8Array((await this.reply?.arrayBuffer()) ?? []);
  cancelStreaming = () => this.reply?.body?.cancel();
}

interface RequestFacts {
  readonly method: string;
  readonly headers: [string, string][];
  readonly redirect: RequestRedirect;
}

class NativeRequest {
  private readonly giveUp = new AbortController();

  constructor(
    _tell: Tell,
    private readonly response: NativeResponse,
  ) {}

  async start(url: string, { method, headers, redirect }: RequestFacts, body: Uint8Array<ArrayBuffer> | null) {
    if (new URL(url).hostname !== '127.0.0.1') throw new Error('Out of reach');
    // Android's client insists on a body for these, and Expo gives it one of a single zero byte.
    const sent = body ?? (/^(POST|PUT|PATCH)$/.test(method) ? new Uint8Array(1) : null);
    this.response.receive(await fetch(url, { method, headers, redirect, body: sent, signal: this.giveUp.signal }));
  }

  cancel = () => this.giveUp.abort();
}

const NAMES = { manufacturer: 'Test', brand: 'Test', model: 'Test', device: 'test', product: 'test', hardware: 'test' };
const BUILD = { ...NAMES, release: '14', sdkInt: 34, fingerprint: 'test' };
const DEVICE_TYPE_PHONE = 1;
const USB_PRINTER = {
  vendorId: 1208,
  productId: 514,
  deviceName: '/dev/bus/usb/001/002',
  productName: 'Receipt printer',
  manufacturerName: null,
  serialNumber: null,
  deviceClass: 0,
  hasPermission: true,
  interfaces: [{ interfaceClass: 7, hasBulkOut: true }],
};

export interface DeviceOptions {
  /** For its databases. */
  readonly folder: string;
  readonly settings?: Readonly<Record<string, string>>;
  /** The address of the test counter's. */
  readonly cardReader?: string;
}

export type Device = ReturnType<typeof createDevice>;

/** A phone with a printer on its USB port. What it keeps outlasts the app. */
export function createDevice({ folder, settings = {}, cardReader }: DeviceOptions) {
  mkdirSync(folder, { recursive: true });
  const sqlite = createSqlite(folder);
  const secrets = new Map<string, string>();
  const printed: string[] = [];
  const preparedOrigins = new Set<string>();

  return {
    printed,
    /** Whose documents the web view has been given a script for. */
    preparedOrigins,

    /** The native modules of one run of the app: their operations, and their constants. */
    start(raise: Raise): Record<string, Record<string, unknown>> {
      sqlite.closeAll();
      return {
        ExpoSQLite: sqlite.module,
        ExpoSecureStore: {
          getValueWithKeyAsync: (key: string) => secrets.get(key) ?? null,
          setValueWithKeyAsync: (value: string, key: string) => void secrets.set(key, value),
          deleteValueWithKeyAsync: (key: string) => void secrets.delete(key),
        },
        ExpoFetchModule: { NativeRequest, NativeResponse },
        ExponentConstants: { manifest: JSON.stringify({ ...appConfig, extra: { buildSettings: settings } }) },
        ExpoApplication: { applicationId: appConfig.android.package, nativeApplicationVersion: appConfig.version },
        ExpoDevice: { deviceType: DEVICE_TYPE_PHONE },
        ExpoLocalAuthentication: {
          hasHardwareAsync: () => false,
          isEnrolledAsync: () => false,
          supportedAuthenticationTypesAsync: () => [],
        },
        ReactNativePasskeys: { isSupported: false },
        BrivelDeviceInfo: {
          build: BUILD,
          installerPackage: () => null,
          interfaces: () => [],
          hasBackCamera: () => false,
          canDrawOverlays: () => true,
        },
        BrivelWebView: {
          runAtDocumentStart: (_viewTag: number, origin: string) => Boolean(preparedOrigins.add(origin)),
        },
        BrivelKeyCapture: { watchKeys: () => undefined },
        BrivelCustomerDisplay: { listDisplays: () => [], shownDisplayId: () => null },
        BrivelTcp: { ...createNativeTcp() },
        BrivelEscPosPrinter: {
          listUsbDevices: () => [USB_PRINTER],
          listBluetoothDevices: () => [],
          findServices: () => [],
          enabledPrintServices: () => null,
          writeUsb(_deviceName: string, _interface: number, base64: string) {
            printed.push(Buffer.from(base64, 'base64').toString('latin1'));
            return true;
          },
        },
        StripeTerminalReactNative: createCardTerminal(cardReader, raise),
        StripeSdk: createCardForm(cardReader),
      };
    },
  };
}
