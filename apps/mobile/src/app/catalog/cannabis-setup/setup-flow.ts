import { brivelApi, type ProductTagDefinition } from '@brivel/api';
import {
  cannabisDraftFromModel,
  cannabisDraftIsComplete,
  createAdminPinGate,
  formatManufacturerName,
  productCannabisRecord,
  productMenuId,
  rldCartSetupError,
  type CannabisProductDraft,
} from '@brivel/catalog';
import { createLatest, createStore } from '@brivel/core';
import { statedNumber } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { toastMessage } from '@brivel/ui/messages';
import {
  canSavePurchaseLimit,
  createRldPurchaseLimitSetup,
  type PurchaseLimitState,
} from '../product-type/purchase-limit-setup';
import { loadStrainTags, type ProductTags } from '../strain-tag/strain-tags';
import { saveSetup, setupName, type SetupToSave } from './save-setup';
import type { RldProductSetupModalProps as Props } from './setup-props';

export interface SetupState {
  readonly name: string;
  readonly priceText: string;
  readonly draft: CannabisProductDraft;
  readonly definitions: readonly ProductTagDefinition[];
  readonly currentTags: ProductTags;
  readonly tagId: number | null;
  readonly initialTagId: number | null;
  readonly tagsLoading: boolean;
  readonly purchaseLimit: PurchaseLimitState;
  readonly saving: boolean;
  readonly error: string | null;
  /** The form steps aside, as it is, for the PIN and then for the manufacturers. */
  readonly shown: 'form' | 'pin' | 'manufacturers';
}

/** What the form still asks for, in its own order. */
export function missingFromSetup(
  { name, priceText, draft, tagId, purchaseLimit }: SetupState,
  { product, needsPrice, needsDetails, needsTag }: Props,
): string[] {
  const model = productCannabisRecord(product);
  const hasManufacturer = draft.manufacturer.trim() !== '';
  // The manufacturer is named by itself.
  const isDescribed = cannabisDraftIsComplete({ ...draft, manufacturer: 'any' }, model);
  const { productType, value, loading, loadError } = purchaseLimit;
  const asked: readonly (readonly [string, boolean])[] = [
    ['product name', name.trim() === ''],
    ['strain tag', needsTag && tagId === null],
    ['package quantity and unit', needsDetails && !isDescribed],
    ['manufacturer', needsDetails && !hasManufacturer],
    ['price', needsPrice && (statedNumber(priceText) ?? 0) <= 0],
    // While it is being read or could not be, its own card says so.
    ['purchase-limit category', productType !== null && value === '' && !loading && !loadError],
  ];
  return asked.flatMap(([field, isMissing]) => (isMissing ? field : []));
}

/** What a save would send, or null while none may start. */
export function setupToSave(state: SetupState, props: Props): Omit<SetupToSave, 'savePurchaseLimit'> | null {
  const { product, storeId, needsPrice, needsDetails, needsTag, editOnly = false } = props;
  const { draft, tagId, currentTags } = state;
  const menuId = productMenuId(product);
  const name = state.name.trim();
  const price = needsPrice ? statedNumber(state.priceText) : null;
  if (!storeId || !menuId || state.tagsLoading || state.saving) return null;
  if (missingFromSetup(state, props).length > 0 || !canSavePurchaseLimit(state.purchaseLimit)) return null;

  const newTagId = needsTag && tagId !== state.initialTagId ? tagId : null;
  const details = needsDetails ? draft : null;
  return { product, storeId, menuId, editOnly, name, price, details, newTagId, currentTags };
}

export function createSetupFlow({ product, needsTag }: Props) {
  const purchaseLimit = createRldPurchaseLimitSetup(brivelApi.cannabisCompliance);
  const pinGate = createAdminPinGate();
  const { getState, subscribe, setState } = createStore<SetupState>({
    name: setupName(product),
    priceText: '',
    draft: cannabisDraftFromModel(productCannabisRecord(product)),
    definitions: [],
    currentTags: product.controlledTags ?? [],
    tagId: null,
    initialTagId: null,
    tagsLoading: needsTag,
    purchaseLimit: purchaseLimit.getState(),
    saving: false,
    error: null,
    shown: 'form',
  });
  const openings = createLatest();
  const tagLoads = createLatest();
  purchaseLimit.subscribe((state) => setState({ purchaseLimit: state }));
  const changeDraft = (change: Partial<CannabisProductDraft>) =>
    setState({ draft: { ...getState().draft, ...change } });

  async function loadTags(productId: number, knownTags: ProductTags): Promise<void> {
    const isCurrent = tagLoads.begin();
    setState({ tagsLoading: true });
    try {
      const { definitions, productTags, tagId } = await loadStrainTags(productId, knownTags);
      if (isCurrent()) setState({ definitions, currentTags: productTags, tagId, initialTagId: tagId });
    } catch {
      if (isCurrent()) setState({ error: 'Product labels could not be loaded. Close and try again.' });
    } finally {
      if (isCurrent()) setState({ tagsLoading: false });
    }
  }

  async function save(props: Props): Promise<void> {
    const setup = setupToSave(getState(), props);
    if (!setup) return;
    const isStillOpen = openings.hold();
    setState({ saving: true, error: null });
    try {
      const saved = await saveSetup({ ...setup, savePurchaseLimit: purchaseLimit.save });
      // Its caller may have gone on to another product, whose line this must not become.
      if (isStillOpen()) await props.onSaved(saved);
    } catch (failure) {
      const error = rldCartSetupError(failure);
      if (isStillOpen()) setState({ error });
      else toastMessage.errorToastWithClose(error);
    } finally {
      setState({ saving: false });
    }
  }

  async function manageManufacturers(): Promise<void> {
    if (getState().saving || getState().shown !== 'form') return;
    setState({ shown: 'pin' });
    setState({ shown: (await pinGate.ensureAdminPin()) ? 'manufacturers' : 'form' });
  }

  return {
    getState,
    subscribe,
    purchaseLimit,
    pinGate,
    start: (): Stop => openings.cancel,
    followTags(productId: number, knownTags: ProductTags): Stop {
      void loadTags(productId, knownTags);
      return () => {
        tagLoads.cancel();
        setState({ tagsLoading: false });
      };
    },
    save,
    manageManufacturers,
    closeManufacturers: (): void => setState({ shown: 'form' }),
    setName: (name: string): void => setState({ name }),
    setPriceText: (priceText: string): void => setState({ priceText }),
    selectTag: (tagId: number): void => setState({ tagId }),
    changeDraft,
    tidyManufacturer: (): void => changeDraft({ manufacturer: formatManufacturerName(getState().draft.manufacturer) }),
    chooseCategory(value: string): void {
      purchaseLimit.onChange(value);
      setState({ error: null });
    },
    clearError: (): void => setState({ error: null }),
  };
}

export type SetupFlow = ReturnType<typeof createSetupFlow>;
