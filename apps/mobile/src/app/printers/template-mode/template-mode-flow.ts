import { brivelApi, type PrintPreferences, readPrintPreferences } from '@brivel/api';
import { createLatest, createStore, isAdminOrManagerRole } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { disableNativePrintTemplateRuntime, usesNativePrintTemplates } from '@brivel/printing';

export interface TemplateModeSubject {
  readonly storeId: number | null;
  readonly stationId: number | null;
  readonly role: string | null | undefined;
}

export interface TemplateModeState {
  /** As the service last confirmed it; until it has, whether this device prints with templates. */
  readonly selected: boolean;
  readonly expectedVersion: number;
  readonly busy: boolean;
  readonly error: string | null;
}

async function turnTemplatesOff(): Promise<void> {
  await disableNativePrintTemplateRuntime('LABEL');
  await disableNativePrintTemplateRuntime('RECEIPT');
}

/** One register's choice between its existing printing and templates, as one person sees it. */
export function createTemplateModeFlow(
  { storeId, stationId, role }: TemplateModeSubject,
  onEnabledChange: (enabled: boolean) => void,
) {
  const store = createStore<TemplateModeState>({ selected: false, expectedVersion: 0, busy: true, error: null });
  const showing = createLatest();
  const register = storeId && stationId ? { storeId, stationId } : null;
  const mayChange = isAdminOrManagerRole(role);

  async function show(ask: (isShown: () => boolean) => Promise<PrintPreferences>, fallback: string): Promise<void> {
    const isShown = showing.hold();
    store.setState({ busy: true, error: null });
    try {
      const { enabled, version } = await ask(isShown);
      if (!isShown()) return;
      store.setState({ selected: enabled, expectedVersion: version, busy: false });
      onEnabledChange(enabled);
    } catch (error) {
      if (isShown()) store.setState({ error: errorMessage(error, fallback), busy: false });
    }
  }

  async function load(): Promise<void> {
    onEnabledChange(false);
    if (!register) return store.setState({ busy: false });
    const isShown = showing.hold();
    // Without the service, a manager must still get at the restore, and at the old printing.
    const selected = (await usesNativePrintTemplates('LABEL')) || (await usesNativePrintTemplates('RECEIPT'));
    if (!isShown()) return;
    if (selected) {
      store.setState({ selected });
      onEnabledChange(true);
    }
    await show(async (isShown) => {
      const reply = await brivelApi.printing.getPreferences(register.storeId, register.stationId);
      const preferences = readPrintPreferences(reply);
      if (isShown() && !preferences.enabled) await turnTemplatesOff();
      return preferences;
    }, 'Could not load printing mode. Existing printing remains selected.');
  }

  async function select(enabled: boolean): Promise<void> {
    const { busy, expectedVersion } = store.getState();
    if (busy || !mayChange || !register) return;
    await show(async () => {
      // First, so that a register whose templates misprint gets its old printing back without the service.
      if (!enabled) await turnTemplatesOff();
      const change = { enabled, expectedVersion };
      return readPrintPreferences(
        await brivelApi.printing.setPreferences(register.storeId, register.stationId, change),
      );
    }, 'Could not save printing mode.');
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    hasRegister: register !== null,
    mayChange,
    select,
    start() {
      void load();
      return showing.cancel;
    },
  };
}
