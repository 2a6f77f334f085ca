import { getActiveCashierSession, pause } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { type CardAnswer, device, type Reader, type ReaderDiscoveryMethod } from '@brivel/device';
import {
  buildConnectParams,
  buildDiscoverParams,
  connectStatusMessage,
  discoveryStatusMessage,
  getAppsOnDevicesHostSync,
  getCardPresentDiscoveryMethods,
  getTerminalService,
} from '../terminal';
import type { ReaderRun } from './reader-payment.types';

const READER_WAIT_MS = 2500;
const LOOK_EVERY_MS = 100;

const NO_READER = {
  tap_to_pay: 'This device is not available as a Tap to Pay reader.',
  card_present:
    'No Stripe card readers were found. For Apps on Devices confirm the reader is registered; for a smart reader confirm it is online and assigned to this location; for Bluetooth confirm it is powered on and nearby.',
};

const isTapReader = ({ deviceType }: Reader) => deviceType === 'tapToPay' || deviceType === 'cotsDevice';

/**
 * Two registers that connect to the same smart reader take it from each other. A smart reader has its own built in: were
 * it to ask for its card at a colleague's, another guest might pay.
 */
async function choose(readers: readonly Reader[], mustBeOwn: boolean, pageStation?: Promise<string | null>) {
  const online = readers.filter(({ status }) => status !== 'offline');
  const first = mustBeOwn ? undefined : (online[0] ?? readers[0]);
  // A slow list of stations holds up no card that can go to one reader only.
  if (online.length === 0 || (first && online.length === 1)) return first;
  const stationName = trimmedText((await pageStation) ?? getActiveCashierSession().stationName).toLowerCase();
  return online.find(({ label }) => stationName !== '' && trimmedText(label).toLowerCase() === stationName) ?? first;
}

/** For a call that only tidies up. Where there was nothing to cancel it fails, and that changes nothing. */
export const ignoringFailure = (call: Promise<unknown>): Promise<unknown> => call.catch(() => undefined);

export async function disconnectReader(): Promise<void> {
  const { error } = await device.cardReader.disconnectReader();
  if (!error) getTerminalService()?.setConnectedReader(null);
}

/** A search that has found a reader is left running: connecting ends it. */
async function discover(run: ReaderRun, method: ReaderDiscoveryMethod): Promise<CardAnswer & { reader?: Reader }> {
  // Neither Tap to Pay nor a smart reader that finds itself leaves a choice.
  const isSearch = method === 'internet' || method === 'bluetoothScan';
  const pageStation = isSearch ? run.charge.readPageStation?.().catch(() => null) : undefined;
  let readers: readonly Reader[] = [];
  const stopListening = device.cardReader.subscribe((notice) => {
    if (notice.type !== 'readersDiscovered') return;
    readers = notice.readers;
    getTerminalService()?.setDiscoveredReaders(readers);
  });
  try {
    run.show('discovering', discoveryStatusMessage(method));
    const { error } = await device.cardReader.discoverReaders(
      buildDiscoverParams(method, run.charge.locationId, false),
    );
    for (let waited = 0; waited < READER_WAIT_MS; waited += LOOK_EVERY_MS) {
      if (error || readers.length > 0 || !run.isWanted()) break;
      await pause(LOOK_EVERY_MS);
    }
    const reader = await choose(readers, isSearch && getAppsOnDevicesHostSync(), pageStation);
    if (reader && !error && run.isWanted()) return { reader };
    await ignoringFailure(device.cardReader.cancelDiscovering());
    return { error };
  } finally {
    stopListening();
  }
}

async function findReader(run: ReaderRun): Promise<{ reader: Reader; method: ReaderDiscoveryMethod }> {
  let lastError: unknown;
  for (const method of await getCardPresentDiscoveryMethods(run.charge.mode)) {
    run.assertWanted();
    const { reader, error } = await discover(run, method);
    if (reader) return { reader, method };
    lastError = error;
  }
  throw lastError ?? new Error(NO_READER[run.charge.mode]);
}

async function keepOrConnect(run: ReaderRun): Promise<Reader> {
  const wantsTap = run.charge.mode === 'tap_to_pay';
  const connected = await device.cardReader.getConnectedReader();
  run.assertWanted();
  if (connected && isTapReader(connected) === wantsTap) {
    run.show('connecting', connectStatusMessage(wantsTap ? 'tapToPay' : 'internet'));
    return connected;
  }
  if (connected) {
    run.show('discovering', 'Switching card readers...');
    await disconnectReader();
  } else {
    getTerminalService()?.setConnectedReader(null);
  }

  const { reader, method } = await findReader(run);
  run.show('connecting', connectStatusMessage(method));
  const answer = await device.cardReader.connectReader(buildConnectParams(method, reader, run.charge));
  if (answer.error) throw answer.error;
  return answer.reader ?? reader;
}

/** A connected reader that suits the mode. */
export async function connectSuitableReader(run: ReaderRun): Promise<Reader> {
  const reader = await keepOrConnect(run);
  getTerminalService()?.setConnectedReader(reader);
  return reader;
}
