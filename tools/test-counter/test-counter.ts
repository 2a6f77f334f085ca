import { TEST_ACCOUNTS, type TestService, type Words } from '../test-service';
import { startCardReader } from './card-reader';
import type { CounterDevices } from './devices';
import { startCounterPage } from './page/page-server';
import { startLabelPrinter, startPaperPrinter } from './printers';
import { type CounterScale, startScale } from './scale';
import { ownLoopbackAddress, type PowerSwitch } from './switched-server';
import { createCounterWords } from './words';

export interface TestCounterOptions {
  /** Its ready accounts get the scale, and the reader knows the PaymentIntents that it issues. */
  readonly service?: TestService;
  /** Of the printers and the scale, whose ports are fixed. By default a loopback address of the counter's own. */
  readonly host?: string;
  /** Any free ones by default. */
  readonly pagePort?: number;
  readonly readerPort?: number;
  /** Other words to answer in. By default those of the environment's WORDS; null is the usual ones. */
  readonly words?: Words | null;
}

export interface TestCounter extends CounterDevices {
  /** The page. Label previews are served there too. */
  readonly url: string;
  /** The names of its other words. */
  readonly forms: readonly string[];
  close(this: void): Promise<void>;
}

function assignScale(service: TestService, { host, port, model }: CounterScale): void {
  for (const { tenant } of TEST_ACCOUNTS.filter(({ state }) => state === 'ready' || state === 'till-to-count')) {
    const { stations, scales } = service.business(tenant);
    for (const { id } of stations) scales.set(id, { name: 'Counter scale', host, port, model, lockMode: true });
  }
}

/** A shop's hardware on real sockets of this computer, all switched on. */
export async function startTestCounter(options: TestCounterOptions = {}): Promise<TestCounter> {
  const { service, host = ownLoopbackAddress(), pagePort, readerPort } = options;
  const words = createCounterWords(options.words);
  const running: PowerSwitch[] = [];

  async function close(): Promise<void> {
    await Promise.all(running.map((device) => device.switchOff()));
  }

  async function started<Device extends PowerSwitch>(starting: Promise<Device>): Promise<Device> {
    const device = await starting;
    running.push(device);
    return device;
  }

  try {
    const devices: CounterDevices = {
      receiptPrinter: await started(startPaperPrinter({ host, port: 9100, words })),
      kitchenPrinter: await started(startPaperPrinter({ host, port: 9101, words })),
      labelPrinter: await started(startLabelPrinter({ host, port: 9102, words })),
      scale: await started(startScale({ host, words })),
      cardReader: await started(startCardReader((secret) => service?.issuedIntent(secret), words, readerPort)),
    };
    const { url } = await started(startCounterPage(devices, pagePort));
    if (service) assignScale(service, devices.scale);
    return { ...devices, url, forms: words.names, close };
  } catch (error) {
    await close();
    throw error;
  }
}
