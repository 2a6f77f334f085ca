import type { CardReader, KeyedCard } from './cards/cards.types';
import type { DeviceInfoSnapshot } from './device-info.types';
import type { Documents } from './documents/documents.types';
import type { AttachedPrinters } from './printers/printers.types';
import type { StarPrinters } from './printers/star.types';
import type { LicenseScanner } from './scanners/scanners.types';
import type { SecondScreen } from './screens/second-screen.types';

/** Ends a subscription. Calling it twice does no harm. */
export type Stop = () => void;

/** Plain key-value storage. Keys may hold any characters, values may be several megabytes. */
export interface KeyValueStorage {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  getAllKeys(): Promise<string[]>;
  removeMany(keys: readonly string[]): Promise<void>;
}

/** Tokens and PINs. A PIN can be checked but never read back. */
export interface Secrets {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  saveOfflinePin(key: string, pin: string): Promise<void>;
  verifyOfflinePin(key: string, pin: string): Promise<boolean>;
}

export type SqlValue = string | number | null;

export interface SqlResult {
  readonly rows: Record<string, SqlValue>[];
  readonly rowsAffected: number;
}

export interface SqlExecutor {
  /** Runs one statement. */
  execute(sql: string, params?: readonly SqlValue[]): Promise<SqlResult>;
}

export interface SqlDatabase extends SqlExecutor {
  /**
   * Commits when `work` resolves and rolls back when it fails. Statements from outside wait meanwhile,
   * so inside `work` use the executor that it is given: the database's own would wait for itself.
   */
  transaction<T>(work: (transaction: SqlExecutor) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

export interface Sqlite {
  /** `name` is a plain file name, never a path. */
  open(name: string): Promise<SqlDatabase>;
}

/** `close` comes exactly once and last, also after an `error`. */
export interface TcpEvents {
  connect: () => void;
  data: (bytes: Uint8Array) => void;
  close: () => void;
  error: (error: Error) => void;
}

export interface TcpSocket {
  on<Name extends keyof TcpEvents>(event: Name, listener: TcpEvents[Name]): Stop;
  /** Once `done` has been called without an error, the bytes are delivered even after `destroy`. */
  write(data: Uint8Array | string, done?: (error?: Error) => void): void;
  /** Half-close: nothing more is sent, but the peer may still answer. */
  end(): void;
  destroy(): void;
}

export interface TcpTarget {
  readonly host: string;
  readonly port: number;
  /** How long the peer has to accept the connection. */
  readonly timeoutMs: number;
}

export interface Tcp {
  connect(target: TcpTarget): TcpSocket;
}

export type Fetch = (input: string | URL | Request, init?: RequestInit) => Promise<Response>;

export interface Http {
  /** Keeps cookies, fails with the signal's reason when aborted, and gives a body that can be read in chunks. */
  readonly fetch: Fetch;
  /** Puts a gate in front of every later `fetch`, as the demo does so that nothing leaves the device. */
  intercept(gate: (send: Fetch) => Fetch): void;
  /** Forgets every cookie, as a sign-out must: the next person's requests would carry them. */
  clearCookies(): Promise<void>;
}

/** Stands before sockets, printers and card readers, as the demo needs so that nothing real is printed or charged. */
export interface HardwareGate {
  /** While `condition` holds, whatever would reach them fails. */
  shutWhile(condition: () => boolean): void;
  /** Ends the sockets that are open now. */
  closeSockets(): void;
}

export interface NetworkState {
  readonly isConnected: boolean;
  /** Null while the device can't tell. */
  readonly isInternetReachable: boolean | null;
}

export interface EventStream {
  addEventListener(type: string, listener: (event: { readonly data: unknown }) => void): void;
  close(): void;
}

/** Each is null where the platform has none. */
export interface NetworkEntryPoints {
  readonly fetch: Fetch;
  readonly WebSocket: typeof WebSocket | null;
  readonly EventSource: (new (url: string) => EventStream) | null;
  readonly XMLHttpRequest: typeof XMLHttpRequest | null;
  readonly sendBeacon: ((url: string, body?: string) => boolean) | null;
}

export interface Network {
  /** The real ones, taken before anything wraps them. They pass the demo's boundary: requests belong in `http`. */
  readonly entryPoints: NetworkEntryPoints;
  query(): Promise<NetworkState>;
  subscribe(listener: (state: NetworkState) => void): Stop;
}

export type AppStateStatus = 'active' | 'background' | 'inactive';

export interface AppState {
  current(): AppStateStatus;
  subscribe(listener: (status: AppStateStatus) => void): Stop;
}

export type ColorScheme = 'light' | 'dark';

export interface Appearance {
  colorScheme(): ColorScheme | null;
  subscribe(listener: (scheme: ColorScheme | null) => void): Stop;
}

export interface BackButton {
  /** The newest handler is asked first; answering true keeps the press from the others. */
  subscribe(handler: () => boolean): Stop;
}

export interface Links {
  /** Fails when nothing on the device can open the address. */
  open(url: string): Promise<void>;
  /** The link that launched the app. */
  initial(): Promise<string | null>;
  subscribe(listener: (url: string) => void): Stop;
}

export interface Clipboard {
  setString(text: string): Promise<void>;
}

export interface Share {
  share(content: { readonly message: string; readonly title?: string }): Promise<'shared' | 'dismissed'>;
}

export type PermissionName = 'camera' | 'microphone' | 'location' | 'bluetoothScan' | 'bluetoothConnect';
export type PermissionAnswer = 'granted' | 'denied' | 'never_ask_again';

export interface Permissions {
  check(name: PermissionName): Promise<boolean>;
  request(name: PermissionName): Promise<PermissionAnswer>;
}

/** Named events inside the process; native modules raise theirs here too. */
export interface Events {
  emit(name: string, payload?: unknown): void;
  subscribe(name: string, listener: (payload: unknown) => void): Stop;
}

export interface DialogButton<Answer extends string = string> {
  readonly text: string;
  readonly answer: Answer;
  readonly style?: 'default' | 'cancel' | 'destructive';
}

export interface Dialog<Answer extends string = string> {
  readonly title: string;
  readonly message?: string;
  /** At most three, the main action last. */
  readonly buttons: readonly DialogButton<Answer>[];
  /** The answer to a tap outside or the back button. Without one, a button must be pressed. */
  readonly dismissAnswer?: Answer;
}

export interface Dialogs {
  show<Answer extends string>(dialog: Dialog<Answer>): Promise<Answer>;
}

export interface Clock {
  /** Milliseconds since the epoch. */
  now(): number;
  /** Milliseconds that never run backwards, for measuring. */
  monotonic(): number;
}

export interface DeviceInfo {
  /** Null when the device tells nothing about itself. */
  snapshot(): Promise<DeviceInfoSnapshot | null>;
  /** Opens a smart reader's own settings; true when something was opened. */
  readonly openStripeDeviceSettings?: () => Promise<boolean>;
  /** Resolves once the web view with this native tag has drawn its page. */
  readonly waitForWebViewVisualState?: (viewTag: number) => Promise<void>;
}

/** The build's settings by name, as text. `@brivel/core` documents the names and reads them into types. */
export type BuildConfig = Readonly<Record<string, string | undefined>>;

export type GlobalErrorHandler = (error: unknown, isFatal?: boolean) => void;

export interface Errors {
  getGlobalHandler(): GlobalErrorHandler | null;
  setGlobalHandler(handler: GlobalErrorHandler): void;
}

export interface Log {
  info(message: string, ...details: unknown[]): void;
  warn(message: string, ...details: unknown[]): void;
  error(message: string, ...details: unknown[]): void;
}

/** Options and credentials are in the WebAuthn JSON form. A refusal or a cancelled prompt is a failure. */
export interface Passkeys {
  isSupported(): Promise<boolean>;
  create(options: object): Promise<unknown>;
  /** The signed assertion. */
  get(options: object): Promise<unknown>;
}

export interface GoogleSignIn {
  configure(settings: { readonly webClientId: string; readonly offlineAccess: boolean }): Promise<void>;
  /** Fails when the device can't sign in with Google. */
  hasPlayServices(options: { readonly showPlayServicesUpdateDialog: boolean }): Promise<void>;
  /** Shows the account picker. Fails with the `code` "SIGN_IN_CANCELLED" when that is closed. */
  signIn(): Promise<void>;
  getTokens(): Promise<{ readonly idToken?: string | null }>;
}

/** Android's permission to display over other apps. */
export interface OverlayPermission {
  isSupported(): Promise<boolean>;
  canDrawOverlays(): Promise<boolean>;
  /** Whether the app's page of the system settings opened. */
  openOverlaySettings(): Promise<boolean>;
}

export interface Device {
  readonly storage: KeyValueStorage;
  /** Null on a device without a secure store. */
  readonly secrets: Secrets | null;
  readonly sqlite: Sqlite;
  readonly tcp: Tcp;
  readonly http: Http;
  readonly network: Network;
  /** USB, Bluetooth and built-in printers; null where the device can't reach any. */
  readonly printers: AttachedPrinters | null;
  /** Null in a build without them. */
  readonly starPrinters: StarPrinters | null;
  readonly cardReader: CardReader;
  readonly keyedCard: KeyedCard;
  readonly hardwareGate: HardwareGate;
  readonly documents: Documents;
  readonly secondScreen: SecondScreen | null;
  readonly licenseScanner: LicenseScanner | null;
  readonly googleSignIn: GoogleSignIn | null;
  readonly overlayPermission: OverlayPermission | null;
  readonly appState: AppState;
  readonly appearance: Appearance;
  readonly backButton: BackButton;
  readonly links: Links;
  readonly clipboard: Clipboard;
  readonly share: Share;
  readonly permissions: Permissions;
  readonly events: Events;
  readonly dialogs: Dialogs;
  readonly clock: Clock;
  readonly deviceInfo: DeviceInfo;
  readonly buildConfig: BuildConfig;
  readonly errors: Errors;
  readonly log: Log;
  /** A version-4 UUID in lower case. */
  randomUUID(): string;
  /** From the cryptographic generator; at most 1,024 at a time. */
  randomBytes(count: number): Uint8Array;
  /** The content of a picked file, by its `uri`. Never reaches the network. */
  readFile(address: string): Promise<Uint8Array>;
  /** The device's IANA time zone. */
  timeZone(): string;
  /** The release's name, such as "14". */
  osVersion(): string;
  /** Android's number for the release, such as "34"; elsewhere the same as its name. */
  osApiLevel(): string;
  /** Null where the device has no passkey facility. */
  loadPasskeys(): Passkeys | null;
  /** One of the app's own native modules, or null where it is absent. The caller checks its shape. */
  nativeModule(name: string): unknown;
}
