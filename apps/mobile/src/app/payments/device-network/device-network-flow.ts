import { createLatest, createStore } from '@brivel/core';
import { device, type DeviceInfoSnapshot, getDeviceInfoSnapshot } from '@brivel/device';
import { getStripeOfflineReconcileService, openStripeDeviceSettings } from '@brivel/payments';
import { toastMessage } from '@brivel/ui/messages';

interface DeviceNetworkState {
  readonly refreshing: boolean;
  readonly info: DeviceInfoSnapshot | null;
  readonly opening: boolean;
  /** This owner's card payments that were stored offline and have not reached their order. */
  readonly pendingCount: number;
}

export function createDeviceNetworkFlow() {
  const store = createStore<DeviceNetworkState>({ refreshing: true, info: null, opening: false, pendingCount: 0 });
  const refreshes = createLatest();

  async function refresh(): Promise<void> {
    const isCurrent = refreshes.begin();
    store.setState({ refreshing: true });
    try {
      const payments = getStripeOfflineReconcileService();
      const [info] = await Promise.all([getDeviceInfoSnapshot(), payments.load()]);
      if (isCurrent()) store.setState({ info, pendingCount: payments.getOutstandingCount() });
    } catch (error) {
      // What was read last stays: above all, a warning about waiting payments.
      device.log.warn('The device’s state could not be read.', error);
    }
    if (isCurrent()) store.setState({ refreshing: false });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    refresh,

    async openReaderSettings(): Promise<void> {
      store.setState({ opening: true });
      if (!(await openStripeDeviceSettings()))
        toastMessage.errorToastWithClose('This device has no reader settings to open.');
      store.setState({ opening: false });
      await refresh();
    },

    start() {
      void refresh();
      return device.network.subscribe(() => void refresh());
    },
  };
}
