import { device, type Fetch, type Tcp } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
// oxlint-disable-next-line no-restricted-imports -- the device's own sockets, over a line that is played here
import { createTcp } from '../../../packages/device/src/tcp/tcp';
import { SERVICE_URL } from '../protocol';
import { hasInternet, nextSpellAt, weatherAt } from '../weather';
import { shop } from './shop-link';
import { openStorage } from './storage';
import type { Surroundings } from './surroundings';

const fetchThroughShop =
  ({ life, steps }: Surroundings): Fetch =>
  async (input, init = {}) => {
    const url = input instanceof Request ? input.url : String(input);
    const { method = 'GET', body, signal } = init;
    const line = `${method} ${url.replace(SERVICE_URL, '')}`;
    signal?.throwIfAborted();
    steps.take(`before ${line}`);
    const headers = Object.fromEntries(new Headers(init.headers));
    const request = { url, method, headers, body: typeof body === 'string' ? body : null };
    const isThrough = hasInternet(weatherAt(life.weatherSeed, Date.now()));
    if (!isThrough) shop('trace', `${line}: no connection`);
    const { afterMs, reply } = isThrough ? shop('request', request) : { afterMs: 100, reply: null };
    await new Promise((arrive, fail) => {
      setTimeout(arrive, afterMs);
      signal?.addEventListener('abort', () => fail(signal.reason));
    });
    steps.take(`before the answer to ${line}`);
    // As both of the app's platforms word it.
    if (!reply) throw new TypeError('Network request failed');
    return new Response(reply.body || null, { status: reply.status, headers: { 'Content-Type': 'application/json' } });
  };

/** The receipt printer, which is off now and then. */
const printerPort = ({ chance, steps }: Surroundings): Tcp =>
  createTcp((_, report) => {
    const isOff = chance.oneIn(12);
    setTimeout(() => (isOff ? report.error(new Error('connect ECONNREFUSED')) : report.connect()), 20);
    return {
      write(bytes, done) {
        steps.take('before the paper');
        shop('paper', Buffer.from(bytes).toString('base64'));
        steps.take('after the paper');
        setTimeout(() => done(), 20);
      },
      end: () => void setTimeout(report.close, 20),
      destroy: () => undefined,
    };
  });

function followWeather(seed: string | null): void {
  const isConnected = weatherAt(seed, Date.now()) !== 'no-network';
  if (isConnected !== testDevice.network.isConnected) {
    testDevice.changeNetwork({ isConnected, isInternetReachable: isConnected });
  }
  setTimeout(() => followWeather(seed), nextSpellAt(Date.now()) - Date.now());
}

/** A device on which every write and every word to the outside is a counted step. */
export function installDevice(surroundings: Surroundings): void {
  const { life, chance } = surroundings;
  const randomBytes = (count: number) => Uint8Array.from({ length: count }, () => chance.between(0, 255));
  const randomUUID = () =>
    Buffer.from(randomBytes(16))
      .toString('hex')
      .replace(/(.{8})(.{4}).(.{3}).(.{3})/, '$1-$2-4$3-8$4-');

  for (const [name, value] of Object.entries({ ...openStorage(surroundings), randomBytes, randomUUID })) {
    Object.defineProperty(device, name, { value });
  }
  Math.random = chance.fraction;
  Object.assign(testDevice, { fetch: fetchThroughShop(surroundings), tcp: printerPort(surroundings) });
  testDevice.buildConfig.SERVICE_URL = SERVICE_URL;
  followWeather(life.weatherSeed);
}
