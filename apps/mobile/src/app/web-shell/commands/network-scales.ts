import { createLatest } from '@brivel/core';
import { errorMessage, stringOrAbsent } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import {
  createNetworkScaleDriver,
  deviceScaleTransport,
  OHAUS_SCOUT_MODEL,
  type NetworkScaleDriver,
  type ScaleStatus,
  type ScaleTransport,
} from '@brivel/peripherals';
import { hostBridgeError, type SendReply } from '../protocol/bridge-reply';
import type { RequestOf } from '../protocol/bridge-request';

interface ScaleSession {
  readonly sessionId: string;
  readonly driver: NetworkScaleDriver;
  readonly listeners: readonly Stop[];
}

const REPLACED = 'Scale session was replaced.';
const NO_WEIGHT = 'The scale is not giving a weight. Check that it is on and not overloaded.';
/** Ten polls. Untold, the page would sell the next item at the last one's weight. */
const WEIGHT_LIFE_MS = 3000;

const warn = (error: unknown): void => device.log.warn('A scale could not be disconnected.', error);

/** Tests a scale for the page, or streams one's weights to it. */
export function createNetworkScales(send: SendReply, transport: ScaleTransport = deviceScaleTransport) {
  const generation = createLatest();
  let session: ScaleSession | null = null;

  const driverFor = (model: unknown) => createNetworkScaleDriver(stringOrAbsent(model) ?? OHAUS_SCOUT_MODEL, transport);

  async function end(ending: ScaleSession | null): Promise<void> {
    if (!ending) return;
    if (session === ending) session = null;
    for (const stop of ending.listeners) stop();
    await ending.driver.disconnect();
  }

  function listen(sessionId: string, driver: NetworkScaleDriver): ScaleSession {
    let silence: ReturnType<typeof setTimeout> | undefined;
    let isSilent = false;

    function tellStatus({ status, message = null }: { status: ScaleStatus; message?: string | null }): void {
      send({ type: 'NATIVE_SCALE_STATUS', payload: { sessionId, status, message } });
    }

    function expectWeight(): void {
      clearTimeout(silence);
      isSilent = false;
      silence = setTimeout(() => {
        isSilent = true;
        tellStatus({ status: 'disconnected', message: NO_WEIGHT });
      }, WEIGHT_LIFE_MS);
    }

    const listeners = [
      driver.onWeight((weight) => {
        if (isSilent) tellStatus({ status: 'connected' });
        expectWeight();
        send({ type: 'NATIVE_SCALE_WEIGHT', payload: { sessionId, weight } });
      }),
      driver.onStatus((event) => {
        if (event.status === 'connected') expectWeight();
        else clearTimeout(silence);
        tellStatus(event);
      }),
      () => clearTimeout(silence),
    ];
    return { sessionId, driver, listeners };
  }

  function refuse(requestId: string, error: unknown, fallback: string): void {
    send(hostBridgeError(requestId, 'NATIVE_SCALE_SESSION_ERROR', errorMessage(error, fallback)));
  }

  return {
    async test({ requestId, payload }: RequestOf<'START_NATIVE_SCALE_TEST'>): Promise<void> {
      const driver = driverFor(payload.model);
      try {
        await driver.connect(payload.host, payload.port);
        send({ type: 'NATIVE_SCALE_TEST_RESULT', requestId, payload: await driver.test() });
      } catch (error) {
        const message = errorMessage(error, 'Could not connect to the network scale.');
        send(hostBridgeError(requestId, 'NATIVE_SCALE_TEST_ERROR', message));
      }
      await driver.disconnect().catch(warn);
    },

    async start({ requestId, payload }: RequestOf<'START_NATIVE_SCALE_SESSION'>): Promise<void> {
      const { sessionId, host, port } = payload;
      const isNewest = generation.begin();
      let own: ScaleSession | null = null;
      try {
        await end(session);
        if (!isNewest()) throw new Error(REPLACED);
        own = session = listen(sessionId, driverFor(payload.model));
        await own.driver.connect(host, port);
        if (!isNewest()) throw new Error(REPLACED);
        send({ type: 'NATIVE_SCALE_SESSION_STARTED', requestId, payload: { sessionId } });
      } catch (error) {
        // Only its own connection: the session that replaced it may bear the same id.
        await end(own).catch(warn);
        refuse(requestId, isNewest() ? error : new Error(REPLACED), 'Could not start the network scale session.');
      }
    },

    async stop({ requestId, payload: { sessionId } }: RequestOf<'STOP_NATIVE_SCALE_SESSION'>): Promise<void> {
      generation.cancel();
      try {
        if (session?.sessionId === sessionId) await end(session);
        send({ type: 'NATIVE_SCALE_SESSION_STOPPED', requestId, payload: { sessionId } });
      } catch (error) {
        refuse(requestId, error, 'Could not stop the network scale session.');
      }
    },

    /** For a page that is going away. */
    leavePage(): void {
      generation.cancel();
      end(session).catch(warn);
    },
  };
}
