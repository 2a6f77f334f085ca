import { createLatest } from '@brivel/core';
import { createListeners, type Stop } from '@brivel/device';
import { createNetworkScaleDriver } from './model-drivers';
import { SCALE_NOT_CONNECTED, SCALE_OVERTAKEN, type NetworkScaleDriver, type ScaleStatusEvent } from './scale-driver';
import type { ScaleWeight } from './scale-lines';
import type { ScaleTransport } from './scale-transport';

/** Makes the model's driver at each connect, so that its listeners outlast a change of model. */
export function createConfiguredNetworkScaleDriver(transport: ScaleTransport): NetworkScaleDriver {
  const weights = createListeners<ScaleWeight>();
  const statuses = createListeners<ScaleStatusEvent>();
  const requests = createLatest();
  let delegate: NetworkScaleDriver | null = null;
  let relays: Stop[] = [];

  /** The relays end first: the old delegate's last "idle" could otherwise land on a newer connection. */
  async function dismissDelegate(): Promise<void> {
    const old = delegate;
    delegate = null;
    for (const stop of relays.splice(0)) stop();
    await old?.disconnect();
  }

  function requireDelegate(): NetworkScaleDriver {
    if (!delegate) throw new Error(SCALE_NOT_CONNECTED);
    return delegate;
  }

  return {
    async connect(host, port, model) {
      const isCurrent = requests.begin();
      await dismissDelegate();
      if (!isCurrent()) throw new Error(SCALE_OVERTAKEN);
      delegate = createNetworkScaleDriver(model, transport);
      relays = [delegate.onWeight(weights.emit), delegate.onStatus(statuses.emit)];
      await delegate.connect(host, port);
    },
    disconnect() {
      requests.cancel();
      return dismissDelegate();
    },
    onWeight: weights.subscribe,
    onStatus: statuses.subscribe,
    zero: async () => requireDelegate().zero(),
    tare: async () => requireDelegate().tare(),
    test: async () => requireDelegate().test(),
  };
}
