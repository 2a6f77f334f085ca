import { createLatest, createStore, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import {
  defaultScalePort,
  deleteMobileScaleConfig,
  loadMobileScaleConfig,
  normalizeMobileScaleConfig,
  saveMobileScaleConfig,
  scaleModelName,
  type MobileScaleConfig,
  type ScaleModel,
} from '@brivel/peripherals';
import { testScale, type ScaleResultLine } from './scale-test';

export interface ScaleSettingsState {
  /** As it stands in the form; null until it is loaded. */
  readonly config: MobileScaleConfig | null;
  /** As the register uses it. */
  readonly saved: MobileScaleConfig | null;
  readonly busy: boolean;
  readonly result: ScaleResultLine | null;
}

export const canReachForScale = ({ config, busy }: ScaleSettingsState): boolean =>
  !busy && Boolean(config?.host.trim());

/** An empty form has nothing to save. */
export const isScaleSaved = ({ config, saved }: ScaleSettingsState): boolean =>
  !config?.host.trim() || JSON.stringify(config) === JSON.stringify(saved);

const isSameScale = (one: MobileScaleConfig, other: MobileScaleConfig | null): boolean =>
  one.model === other?.model && one.host.trim() === other.host.trim();

/** The form of one register. Another register gets another flow, so no late answer can land in the wrong form. */
export function createScaleSettingsFlow(storeId: number, stationId: number) {
  const { getState, subscribe, setState } = createStore<ScaleSettingsState>({
    config: null,
    saved: null,
    busy: false,
    result: null,
  });
  const visits = createLatest();
  const unconfigured = normalizeMobileScaleConfig(null, storeId, stationId);

  const showFailure = (error: unknown, fallback: string) =>
    setState({ result: { kind: 'error', message: errorMessage(error, fallback) } });

  /** A test's answer speaks for no other scale. */
  function resultFor(next: MobileScaleConfig): ScaleResultLine | null {
    const { config, result } = getState();
    return isSameScale(next, config) ? result : null;
  }

  /** What was typed since `sent` stays in the form, and is not saved yet. So does a test's answer, but no failure. */
  function settle(saved: MobileScaleConfig, sent: MobileScaleConfig | null): void {
    const { config } = getState();
    const next = config && config !== sent ? config : saved;
    const result = resultFor(next);
    setState({ config: next, saved, result: result?.kind === 'error' ? null : result });
  }

  function start(): Stop {
    const isCurrent = visits.begin();
    void loadMobileScaleConfig(storeId, stationId)
      // An empty form still lets the scale be entered and tested; saving says what is wrong with the service.
      .catch(() => unconfigured)
      .then((config) => isCurrent() && setState({ config, saved: config }));
    return visits.cancel;
  }

  function edit(change: Partial<Pick<MobileScaleConfig, 'name' | 'host' | 'lockMode' | 'model' | 'port'>>): void {
    const { config } = getState();
    if (!config) return;
    const next = { ...config, ...change };
    setState({ config: next, result: resultFor(next) });
  }

  async function whileBusy(work: (config: MobileScaleConfig) => Promise<void>): Promise<void> {
    const state = getState();
    if (!state.config || !canReachForScale(state)) return;
    setState({ busy: true });
    try {
      await work(state.config);
    } finally {
      setState({ busy: false });
    }
  }

  async function save(config: MobileScaleConfig): Promise<void> {
    try {
      settle(await saveMobileScaleConfig({ ...config, configured: true }), config);
      void tell('Scale saved', '');
    } catch (error) {
      showFailure(error, 'Could not save the scale.');
    }
  }

  async function test(config: MobileScaleConfig): Promise<void> {
    setState({ result: { kind: 'info', message: 'Connecting…' } });
    const result = await testScale(config);
    if (isSameScale(config, getState().config)) setState({ result });
  }

  async function remove(): Promise<void> {
    const { config } = getState();
    try {
      await deleteMobileScaleConfig(storeId, stationId);
      settle(unconfigured, config);
    } catch (error) {
      showFailure(error, 'Could not delete the scale.');
    }
  }

  return {
    getState,
    subscribe,
    start,
    edit,
    chooseModel: (model: ScaleModel) => edit({ model, port: defaultScalePort(model), name: scaleModelName(model) }),
    save: () => whileBusy(save),
    test: () => whileBusy(test),
    remove,
  };
}

export type ScaleSettingsFlow = ReturnType<typeof createScaleSettingsFlow>;
