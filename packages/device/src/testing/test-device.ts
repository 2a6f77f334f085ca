import { randomBytes, randomUUID } from 'node:crypto';
import type { CardReader, KeyedCard } from '../cards/cards.types';
import { noCardReader, noKeyedCard } from '../cards/no-cards';
import { systemClock, systemTimeZone } from '../clock';
import type { DeviceInfoSnapshot } from '../device-info.types';
import type {
  AppStateStatus,
  ColorScheme,
  Device,
  DeviceInfo,
  Dialog,
  Fetch,
  GlobalErrorHandler,
  NetworkState,
  Passkeys,
  PermissionName,
} from '../device.types';
import type { Documents } from '../documents/documents.types';
import { createEvents } from '../events';
import type { Hardware } from '../hardware-gate';
import { createHttp } from '../http';
import { createListeners } from '../listeners';
import type { AttachedPrinters } from '../printers/printers.types';
import type { StarPrinters } from '../printers/star.types';
import type { LicenseScanner } from '../scanners/scanners.types';
import type { SecondScreen } from '../screens/second-screen.types';
import { createMemorySecrets, createMemoryStorage } from './fakes';
import { resetTestViews } from './test-views';
import { discardTemporaryDatabases } from './temporary-sqlite';

/** Everything about the device that a test may look at or set. */
export interface TestDeviceState {
  readonly stored: Map<string, string>;
  readonly secrets: Map<string, string>;
  hasSecureStore: boolean;
  /** Where requests go; the real network unless a test scripts it. */
  fetch: Fetch;
  network: NetworkState;
  appState: AppStateStatus;
  colorScheme: ColorScheme | null;
  initialLink: string | null;
  clipboard: string;
  deviceInfo: DeviceInfoSnapshot | null;
  deviceInfoOperations: Omit<DeviceInfo, 'snapshot'>;
  passkeys: Passkeys | null;
  /** Nothing is attached until a test puts a fake here. */
  printers: AttachedPrinters | null;
  starPrinters: StarPrinters | null;
  cardReader: CardReader;
  keyedCard: KeyedCard;
  documents: Documents;
  secondScreen: SecondScreen | null;
  licenseScanner: LicenseScanner | null;
  googleSignIn: Device['googleSignIn'];
  overlayPermission: Device['overlayPermission'];
  /** How often the cookies were emptied. */
  cookieClearings: number;
  /** The device's files, by address. */
  readonly files: Map<string, Uint8Array>;
  errorHandler: GlobalErrorHandler | null;
  readonly buildConfig: Record<string, string | undefined>;
  readonly nativeModules: Map<string, unknown>;
  readonly granted: Set<PermissionName>;
  readonly openedLinks: string[];
  readonly shared: string[];
  /** Dialogs that wait for an answer, oldest first. */
  readonly dialogs: (Dialog & { press(buttonText: string): void })[];
  readonly logged: { level: 'info' | 'warn' | 'error'; message: string; details: unknown[] }[];
}

const freshState = (): TestDeviceState => ({
  stored: new Map(),
  secrets: new Map(),
  hasSecureStore: true,
  fetch: globalThis.fetch,
  network: { isConnected: true, isInternetReachable: true },
  appState: 'active',
  colorScheme: 'light',
  initialLink: null,
  clipboard: '',
  deviceInfo: null,
  deviceInfoOperations: {},
  passkeys: null,
  printers: null,
  starPrinters: null,
  cardReader: noCardReader,
  keyedCard: noKeyedCard,
  documents: {},
  secondScreen: null,
  licenseScanner: null,
  googleSignIn: null,
  overlayPermission: null,
  cookieClearings: 0,
  files: new Map(),
  errorHandler: null,
  buildConfig: {},
  nativeModules: new Map(),
  granted: new Set(),
  openedLinks: [],
  shared: [],
  dialogs: [],
  logged: [],
});

const state = freshState();
let storage = createMemoryStorage(state.stored);
let secrets = createMemorySecrets(state.secrets);

const networkChanges = createListeners<NetworkState>();
const appStateChanges = createListeners<AppStateStatus>();
const schemeChanges = createListeners<ColorScheme | null>();
const incomingLinks = createListeners<string>();
const backHandlers = new Set<() => boolean>();

const send: Fetch = (input, init) => state.fetch(input, init);

const logAt =
  (level: 'info' | 'warn' | 'error') =>
  (message: string, ...details: unknown[]) =>
    void state.logged.push({ level, message, details });

/** The facilities that a person or the system would operate; in Node a test operates them instead. */
export const drivenDevice: Omit<Device, 'sqlite' | 'hardwareGate' | keyof Hardware> = {
  get storage() {
    return storage;
  },
  get secrets() {
    return state.hasSecureStore ? secrets : null;
  },
  get buildConfig() {
    return state.buildConfig;
  },
  get documents() {
    return state.documents;
  },
  get secondScreen() {
    return state.secondScreen;
  },
  get googleSignIn() {
    return state.googleSignIn;
  },
  get overlayPermission() {
    return state.overlayPermission;
  },
  get licenseScanner() {
    return state.licenseScanner;
  },
  http: createHttp(send, async () => void (state.cookieClearings += 1)),
  network: {
    entryPoints: { fetch: send, WebSocket: null, EventSource: null, XMLHttpRequest: null, sendBeacon: null },
    query: async () => state.network,
    subscribe: networkChanges.subscribe,
  },
  appState: { current: () => state.appState, subscribe: appStateChanges.subscribe },
  appearance: { colorScheme: () => state.colorScheme, subscribe: schemeChanges.subscribe },
  backButton: {
    subscribe(handler) {
      backHandlers.add(handler);
      return () => void backHandlers.delete(handler);
    },
  },
  links: {
    open: async (url) => void state.openedLinks.push(url),
    initial: async () => state.initialLink,
    subscribe: incomingLinks.subscribe,
  },
  clipboard: {
    async setString(text) {
      state.clipboard = text;
    },
  },
  share: {
    async share({ message }) {
      state.shared.push(message);
      return 'shared';
    },
  },
  permissions: {
    check: async (name) => state.granted.has(name),
    request: async (name) => (state.granted.has(name) ? 'granted' : 'denied'),
  },
  events: createEvents(),
  dialogs: {
    show: (dialog) =>
      new Promise((resolve) => {
        const open = {
          ...dialog,
          press(buttonText: string) {
            const button = dialog.buttons.find(({ text }) => text === buttonText);
            if (!button) throw new Error(`The dialog "${dialog.title}" has no button "${buttonText}".`);
            state.dialogs.splice(state.dialogs.indexOf(open), 1);
            resolve(button.answer);
          },
        };
        state.dialogs.push(open);
      }),
  },
  clock: systemClock,
  get deviceInfo() {
    return { ...state.deviceInfoOperations, snapshot: async () => state.deviceInfo };
  },
  errors: {
    getGlobalHandler: () => state.errorHandler,
    setGlobalHandler(handler) {
      state.errorHandler = handler;
    },
  },
  log: { info: logAt('info'), warn: logAt('warn'), error: logAt('error') },
  randomUUID: () => randomUUID(),
  randomBytes: (count) => new Uint8Array(randomBytes(count)),
  readFile: async (address) =>
    state.files.get(address) ?? Promise.reject(new Error('The selected document could not be read.')),
  timeZone: systemTimeZone,
  osVersion: () => process.versions.node,
  osApiLevel: () => process.versions.node,
  loadPasskeys: () => state.passkeys,
  nativeModule: (name) => state.nativeModules.get(name) ?? null,
};

/** The test's hand on the device. It is reset before every test. */
export const testDevice = Object.assign(state, {
  reset() {
    discardTemporaryDatabases();
    resetTestViews();
    Object.assign(state, freshState());
    storage = createMemoryStorage(state.stored);
    secrets = createMemorySecrets(state.secrets);
  },
  changeNetwork(network: NetworkState) {
    state.network = network;
    networkChanges.emit(network);
  },
  changeAppState(status: AppStateStatus) {
    state.appState = status;
    appStateChanges.emit(status);
  },
  changeColorScheme(scheme: ColorScheme | null) {
    state.colorScheme = scheme;
    schemeChanges.emit(scheme);
  },
  receiveLink: incomingLinks.emit,
  /** True when a handler took the press. */
  pressBack: (): boolean => [...backHandlers].reverse().some((handler) => handler()),
});
