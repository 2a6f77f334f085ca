import { brivelApi } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { keepRetailLicense } from '@brivel/printing';
import {
  CANNABIS_RETAIL_LICENSE_SETTING,
  cannabisReceiptNeedsRetailLicense,
  cannabisRetailLicenseSettingValue,
} from '@brivel/receipts';
import { cacheCannabisReceiptLicense, onCannabisReceiptLicenseRequested } from '@brivel/regulator';

export interface LicensePromptState {
  readonly mode: 'reminder' | 'print-required';
  readonly visible: boolean;
  /** Null until someone has typed or the stored number has arrived. */
  readonly typed: string | null;
  readonly saving: boolean;
  readonly error: string | null;
}

/** The prompt of one cannabis store. Another store gets another flow, so that no number is ever saved for the wrong one. */
export function createLicensePromptFlow(storeId: number) {
  const { getState, setState, subscribe } = createStore<LicensePromptState>({
    mode: 'reminder',
    visible: false,
    typed: null,
    saving: false,
    error: null,
  });
  const checks = createLatest();

  async function check(): Promise<void> {
    const isCurrent = checks.begin();
    const settings = await brivelApi.settings.fetchCannabisSettingsForStore(storeId);
    if (!isCurrent()) return;
    // Taken for a store without a number, it would forget the one that offline receipts print.
    if (!Array.isArray(settings)) throw new Error('The store’s settings could not be read.');
    const license = cannabisRetailLicenseSettingValue(settings);
    cacheCannabisReceiptLicense(storeId, license);
    setState({ typed: getState().typed ?? license ?? null });
    if (cannabisReceiptNeedsRetailLicense('cannabis', license)) setState({ visible: true });
  }

  function start(): Stop {
    // Nothing is shown: should the number be missing, the first print asks for it.
    check().catch((error: unknown) => device.log.warn('The retail license could not be checked.', error));
    const stopListening = onCannabisReceiptLicenseRequested((wanted) => {
      if (wanted === null || wanted === storeId) setState({ mode: 'print-required', error: null, visible: true });
    });
    return () => {
      checks.cancel();
      stopListening();
    };
  }

  async function save(): Promise<void> {
    const value = getState().typed?.trim();
    if (!value || getState().saving) return;
    setState({ saving: true, error: null });
    try {
      await brivelApi.settings.updateCannabisSettings({ name: CANNABIS_RETAIL_LICENSE_SETTING, value, storeId });
      // A read from before the save would take the number out of the cache again.
      checks.cancel();
      await keepRetailLicense(storeId, value);
      setState({ typed: value, visible: false, saving: false });
    } catch (error) {
      setState({ saving: false, error: errorMessage(error, 'The license could not be saved. Please try again.') });
    }
  }

  return {
    getState,
    subscribe,
    start,
    save,
    type: (typed: string) => setState({ typed, error: null }),
    putOff: () => {
      if (!getState().saving) setState({ visible: false });
    },
  };
}
