import { createBackButton } from './browser/back-button';
import { createChannel } from './browser/channel';
import { dialogs } from './browser/dialogs';
import { pageDocuments, readPageFile } from './browser/documents';
import { createHostedFacilities } from './browser/hosted-facilities';
import { createLinks } from './browser/links';
import { appearance, appState, connectivity, createErrors } from './browser/page-state';
import { loadPasskeys } from './browser/passkeys';
import { permissions } from './browser/permissions';
import { withScannerKeys } from './browser/scanner-keys';
import { createSecondWindow } from './browser/second-window';
import { readServedPage } from './browser/served-page';
import { clipboard, share } from './browser/sharing';
import { createCounterCardReader, createCounterKeyedCard } from './cards/counter-cards';
import { noCardReader, noKeyedCard } from './cards/no-cards';
import { channelAddress, REPLACED_PATH } from './channel/protocol';
import { systemClock, systemTimeZone } from './clock';
import type { Device } from './device.types';
import { createEvents } from './events';
import { gateHardware } from './hardware-gate';
import { createHttp } from './http';
import { consoleLog } from './log';
import { createStarLinePrinters } from './printers/star-line-printers';

const page = readServedPage();
const { entryPoints } = page;
const address = channelAddress(page.token, crypto.randomUUID());
const channel = createChannel(
  () => new entryPoints.WebSocket(`ws://${location.host}${address}`),
  () => location.replace(REPLACED_PATH),
);
const { fetch: hostedFetch, clearCookies, printCache, callCounter, tcp, ...hosted } = createHostedFacilities(channel);

/** Such an address names something inside the page, which the host can't reach. */
const isInPage = (input: string | URL | Request) =>
  /^(blob|data):/i.test(input instanceof Request ? input.url : String(input));

export const device: Device = {
  ...hosted,
  ...gateHardware({
    tcp,
    printers: null,
    starPrinters: createStarLinePrinters(tcp),
    cardReader: page.hasCardReader ? createCounterCardReader(callCounter) : noCardReader,
    keyedCard: page.hasCardReader ? createCounterKeyedCard(callCounter) : noKeyedCard,
  }),
  documents: { ...pageDocuments, ...printCache },
  secondScreen: createSecondWindow(),
  licenseScanner: null,
  googleSignIn: null,
  overlayPermission: null,
  http: createHttp(
    (input, init) => (isInPage(input) ? entryPoints.fetch(input, init) : hostedFetch(input, init)),
    clearCookies,
  ),
  network: { ...connectivity, entryPoints },
  appState,
  appearance,
  backButton: createBackButton(),
  links: createLinks(),
  clipboard,
  share,
  permissions,
  events: withScannerKeys(createEvents()),
  dialogs,
  clock: systemClock,
  deviceInfo: { snapshot: async () => null },
  buildConfig: page.buildConfig,
  errors: createErrors(),
  log: consoleLog,
  randomUUID: () => crypto.randomUUID(),
  randomBytes: (count) => crypto.getRandomValues(new Uint8Array(count)),
  readFile: (address) => readPageFile(address, entryPoints.fetch),
  timeZone: systemTimeZone,
  osVersion: () => page.osVersion,
  osApiLevel: () => page.osVersion,
  loadPasskeys,
  nativeModule: () => null,
};
