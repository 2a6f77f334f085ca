import { errorMessage } from '@brivel/core/values';
import { createNetworkScaleDriver, deviceScaleTransport, type MobileScaleConfig } from '@brivel/peripherals';

export interface ScaleResultLine {
  /** A failed test is a warning; a failed save or delete is an error. */
  readonly kind: 'info' | 'success' | 'warning' | 'error';
  readonly message: string;
}

const NOT_REACHED = 'No scale was reached. Check its power, its network and this IP address.';

/** Asks for one weight over a connection of its own, so that the register's scale session is left alone. */
export async function testScale({ model, host, port }: MobileScaleConfig): Promise<ScaleResultLine> {
  const driver = createNetworkScaleDriver(model, deviceScaleTransport);
  try {
    await driver.connect(host, port);
    const { ok, message, raw, parsedGrams } = await driver.test();
    const answer = raw === null ? '' : ` Raw: ${JSON.stringify(raw)}`;
    const weight = parsedGrams === null ? '' : ` Parsed: ${parsedGrams} g`;
    return { kind: ok ? 'success' : 'warning', message: message + answer + weight };
  } catch (error) {
    return { kind: 'warning', message: `${NOT_REACHED} (${errorMessage(error, 'No connection')})` };
  } finally {
    await driver.disconnect();
  }
}
