import { sharedRequestCoordinator } from '@brivel/api';
import { authStore, createExclusive, createLatest, createStore, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import {
  labelPrintService,
  loadLabelSizePreference,
  loadLabelStockProfile,
  loadStoredPrinters,
  parseCopies,
  parseShelfLifeDays,
  pickDefaultZebraLabelPrinter,
  saveLabelSize,
  saveLabelStockProfile,
  type LabelFormat,
  type LabelPrintResult,
} from '@brivel/printing';
import { toastMessage } from '@brivel/ui';
import { printingConfigRepository } from '../printing-config-repository';
import { foodPrepContent, INITIAL_DESIGNER, matchedItem, type DesignerState } from './designer-state';

const LOAD_FAILED = 'Could not load label settings.';
const PRINT_FAILED = {
  plain: 'Label print failed.',
  foodPrep: 'Food prep label print failed.',
  cannabis: 'Cannabis label print failed.',
};

/** As a sale's label prints: on the saved stock, not the one being tried out in the form. */
function printSample(state: DesignerState): Promise<LabelPrintResult> {
  const { plain, foodPrep } = state.labelSettings;
  switch (state.mode) {
    case 'plain':
      return labelPrintService.printPlainTextLabel(
        state.plainText,
        parseCopies(state.plainCopies),
        plain.labelSize,
        plain.labelTextSize,
      );
    case 'foodPrep':
      return labelPrintService.printRestaurantFoodPrepLabel(
        foodPrepContent(state),
        parseCopies(state.foodPrepCopies),
        foodPrep.labelSize,
      );
    case 'cannabis':
      return labelPrintService.printCannabisContent(
        {
          businessType: 'cannabis',
          name: state.productName,
          labelPrintType: state.cannabisKind === 'barcode' ? 'barcode' : undefined,
          labelTextSize: state.cannabisTextSize,
          basicInfo: { restaurantName: state.sellerName },
          productCannabisModel: state.cannabisFields,
        },
        state.cannabisLabelSize,
      );
  }
}

export function createDesignerFlow() {
  const store = createStore(INITIAL_DESIGNER);
  const loads = createLatest();
  const work = createExclusive();
  const { labels, workspace } = printingConfigRepository;

  /** An item that has a saved shelf life takes it as soon as its name is typed. */
  function edit(change: Partial<DesignerState>): void {
    const before = store.getState();
    const after = { ...before, ...change };
    const match = matchedItem(after);
    const takesSaved = match && (match !== matchedItem(before) || after.shelfLifeDays !== before.shelfLifeDays);
    store.setState(
      takesSaved ? { ...change, itemDays: parseShelfLifeDays(match.shelfLifeDays, after.shelfLifeDays) } : change,
    );
  }

  async function load(): Promise<void> {
    const isCurrent = loads.begin();
    store.setState({ isLoading: true, error: null });
    // From a kept reply, the next save would take back what another station has changed.
    sharedRequestCoordinator.invalidateCacheForDomain('settings');
    let error: string | null = null;
    try {
      const [{ basicInfo, activeStore }, defaults, labelSize, stockProfile, printers] = await Promise.all([
        workspace.load(authStore.getState().storeId),
        // A label can be tried out without them.
        labels.fetchDefaults().catch((cause: unknown) => {
          error = errorMessage(cause, LOAD_FAILED);
          return null;
        }),
        // The size only starts the form off.
        loadLabelSizePreference().catch(() => null),
        loadLabelStockProfile(),
        loadStoredPrinters(),
      ]);
      if (!isCurrent()) return;
      edit({
        ...(defaults && { ...defaults, itemDays: defaults.shelfLifeDays, areSettingsRead: true }),
        error,
        sellerName: basicInfo?.restaurantName || activeStore?.storeName || 'Brivel',
        cannabisLabelSize: labelSize || '2x3',
        stockProfile,
        savedStock: stockProfile,
        printer: pickDefaultZebraLabelPrinter(printers),
        isLoading: false,
      });
    } catch (cause) {
      if (isCurrent()) store.setState({ isLoading: false, error: errorMessage(cause, LOAD_FAILED) });
    }
  }

  async function whileBusy(
    task: (state: DesignerState) => Promise<void>,
    onFailure: (error: unknown) => void,
  ): Promise<void> {
    const release = work.take();
    if (!release) return;
    store.setState({ isBusy: true });
    try {
      await task(store.getState());
    } catch (error) {
      onFailure(error);
    } finally {
      release();
      store.setState({ isBusy: false });
    }
  }

  const showOr = (fallback: string) => (error: unknown) => store.setState({ error: errorMessage(error, fallback) });

  return {
    ...store,
    load,
    edit,
    editFormat(group: 'plain' | 'foodPrep', change: Partial<LabelFormat>): void {
      const { labelSettings } = store.getState();
      edit({ labelSettings: { ...labelSettings, [group]: { ...labelSettings[group], ...change } } });
    },
    typeItemDays: (text: string) => edit({ itemDays: parseShelfLifeDays(text, store.getState().shelfLifeDays) }),
    typeTenantDays: (text: string) => edit({ shelfLifeDays: parseShelfLifeDays(text) }),

    saveTenantDefaults: () =>
      whileBusy(async (state) => {
        store.setState({ error: null });
        if (!state.areSettingsRead) throw new Error('The saved settings could not be read. Refresh before you save.');
        await labels.saveTenantDefaults(state);
        toastMessage.successToast('Label defaults saved.');
        await load();
      }, showOr('Could not save label defaults.')),

    saveItemDefault: () =>
      whileBusy(async ({ itemName, itemDays }) => {
        if (!itemName.trim()) throw new Error('Item name is required.');
        await labels.saveItemDefault(itemName, itemDays);
        toastMessage.successToast('Item shelf life saved.');
        await load();
      }, showOr('Could not save item shelf life.')),

    saveDeviceSize: () =>
      whileBusy(
        async ({ cannabisLabelSize }) => {
          await saveLabelSize(cannabisLabelSize);
          toastMessage.successToast('Cannabis label size saved on this device.');
        },
        () => store.setState({ error: 'Could not save device label size.' }),
      ),

    async saveStock(): Promise<void> {
      if (store.getState().isSavingStock) return;
      store.setState({ isSavingStock: true, error: null });
      try {
        const { stockProfile, savedStock } = store.getState();
        const saved = await saveLabelStockProfile(stockProfile, savedStock);
        store.setState({ stockProfile: saved, savedStock: saved });
        toastMessage.successToast('Preprinted label stock setting saved for this tenant.');
      } catch (error) {
        showOr('Could not save preprinted stock setting.')(error);
      } finally {
        store.setState({ isSavingStock: false });
      }
    },

    printTest: () =>
      whileBusy(
        async (state) => {
          const { ok, error } = await printSample(state);
          if (!ok) throw new Error(error || PRINT_FAILED[state.mode]);
          toastMessage.successToast('Test label sent.');
        },
        (error) => void tell('Print failed', errorMessage(error, 'Could not print test label.')),
      ),
  };
}

export type DesignerFlow = ReturnType<typeof createDesignerFlow>;
