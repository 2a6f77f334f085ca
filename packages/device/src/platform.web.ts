import { createBackButton } from './browser/back-button';
import { createChannel } from './browser/channel';
import { dialogs } from './browser/dialogs';
import { createHostedFacilities } from './browser/hosted-facilities';
import { createLinks } from './browser/links';
import { appearance, appState, connectivity, createErrors } from './browser/page-state';
import { loadPasskeys } from './browser/passkeys';
import { permissions } from './browser/permissions';
import { readServedPage } from './browser/served-page';
import { clipboard, share } from './browser/sharing';
import { CHANNEL_PATH } from './channel/protocol';
import { systemClock, systemTimeZone } from './clock';
import type { Device } from './device.types';
import { createEvents } from './events';
import { createHttp } from './http';
import { consoleLog } from './log';

const page = readServedPage();
const { entryPoints } = page;
const channel = createChannel(
  () => new entryPoints.WebSocket(`ws://${location.host}${CHANNEL_PATH}?token=${page.token}`),
);
const { fetch: hostedFetch, ...hosted } = createHostedFacilities(channel);

/** Such an address names something inside the page, which the host can't reach. */
const isInPage = (input: string | URL | Request) =>
  /^(blob|data):/i.test(input instanceof Request ? input.url : String(input));

export const device: Device = {
  ...hosted,
  http: createHttp((input, init) => (isInPage(input) ? entryPoints.fetch(input, init) : hostedFetch(input, init))),
  network: { ...connectivity, entryPoints },
  appState,
  appearance,
  backButton: createBackButton(),
  links: createLinks(),
  clipboard,
  share,
  permissions,
  events: createEvents(),
  dialogs,
  clock: systemClock,
  deviceInfo: { snapshot: async () => null },
  buildConfig: page.buildConfig,
  errors: createErrors(),
  log: consoleLog,
  randomUUID: () => crypto.randomUUID(),
  timeZone: systemTimeZone,
  osVersion: () => page.osVersion,
  loadPasskeys,
  nativeModule: () => null,
};
