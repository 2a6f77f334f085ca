import { brivelApi, hasHttpStatus } from '@brivel/api';
import { authStore, connectivityStore, createLatest, createStore, subscribeToForeground } from '@brivel/core';
import { errorMessage, type UnknownRecord } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { DEBIT_READER_ENABLED_PARAMETER } from '@brivel/sale-rules';

const DEBIT_READER_SETTING_EVENT = 'brivel:debit-reader-setting';

export interface DebitReaderSettingState {
  readonly enabled: boolean;
  /** The signed-in business's setting has been read. */
  readonly ready: boolean;
  readonly saving: boolean;
  readonly error: string | null;
}

const UNKNOWN = { enabled: false, ready: false, error: null };

/** Whether a dispensary offers the Debit Reader tender. Off until the service says otherwise. */
export function createDebitReaderSetting() {
  const store = createStore<DebitReaderSettingState>({ ...UNKNOWN, saving: false });
  const loads = createLatest();
  let tenant: string | null = null;
  /** Null for a business without the setting, undefined while nobody could tell. */
  let row: UnknownRecord | null | undefined;

  async function load(): Promise<void> {
    const isCurrent = loads.begin();
    if (!tenant) return;
    const read = brivelApi.settings.fetchConfigurationByParameter(DEBIT_READER_ENABLED_PARAMETER);
    // A lost line says nothing of the business: what was known goes on.
    const reply = await read.catch((error: unknown) => (hasHttpStatus(error, 404) ? null : row));
    if (!isCurrent()) return;
    row = reply;
    store.setState(
      row
        ? { enabled: row.value === '1' || row.value === 'true', ready: true, error: null }
        : { ...UNKNOWN, error: 'Could not load Debit Reader setting. Reopen settings when connected.' },
    );
  }

  function followTenant(): void {
    const { tenantSlug } = authStore.getState();
    if (tenantSlug === tenant) return;
    tenant = tenantSlug;
    row = undefined;
    store.setState(UNKNOWN);
    void load();
  }

  async function save(enabled: boolean): Promise<void> {
    if (!row || store.getState().saving) return;
    const savedFor = tenant;
    store.setState({ saving: true });
    try {
      const value = enabled ? '1' : '0';
      await brivelApi.settings.updateConfiguration({ id: row.id, parameter: DEBIT_READER_ENABLED_PARAMETER, value });
      // What was known is over, also if it can't be read now.
      row = undefined;
      await load();
      device.events.emit(DEBIT_READER_SETTING_EVENT);
    } catch (error) {
      if (tenant === savedFor) store.setState({ error: errorMessage(error, 'Could not save Debit Reader setting.') });
    } finally {
      store.setState({ saving: false });
    }
  }

  function start(): Stop {
    const stops = [
      authStore.subscribe(followTenant),
      device.events.subscribe(DEBIT_READER_SETTING_EVENT, () => void load()),
      subscribeToForeground(() => void load()),
      connectivityStore.subscribe((_, before) => {
        const wasOffline = !before.networkConnected || !before.serverReachable;
        if (row === undefined && wasOffline && connectivityStore.isConnected()) void load();
      }),
    ];
    tenant = null;
    followTenant();
    return () => {
      loads.cancel();
      for (const stop of stops) stop();
    };
  }

  return { getState: store.getState, subscribe: store.subscribe, start, save, load };
}
