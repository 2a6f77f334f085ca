/*
 * Reads which purchase-limit category a store has for one product type, and stores a chosen one
 * when asked. `follow` starts a load for a store and type and hands back the function that cancels
 * it. A load replaces the whole state first, so a choice made for another type doesn't carry over.
 * `load` and `save` share one tracker of the latest load, and an answer changes the state only
 * while that tracker still counts it as current.
 */
import {
  readRldComplianceTypeMappings,
  type CannabisComplianceDomain,
  type RldComplianceTypeMapping,
} from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { mappingOfType, RLD_PURCHASE_LIMIT_CATEGORIES } from './product-type';

export interface PurchaseLimitState {
  readonly storeId: number | null;
  readonly productType: string | null;
  /** The chosen category, or empty. */
  readonly value: string;
  /** The store has the type connected already. */
  readonly saved: boolean;
  readonly loading: boolean;
  readonly loadError: string | null;
}

type MappingsApi = Pick<CannabisComplianceDomain, 'rldComplianceTypeMappings' | 'saveRldComplianceTypeMapping'>;

const NO_STORE = 'Select this product’s store before loading its purchase-limit category.';
const NOT_LOADED = 'Could not load the saved purchase-limit category. Try again.';

/**
 * A null type has nothing to load, so `fresh(7, null)` starts idle while `fresh(7, 'Flower')`
 * starts out loading.
 */
function fresh(storeId: number | null, productType: string | null): PurchaseLimitState {
  return { storeId, productType, value: '', saved: false, loading: productType !== null, loadError: null };
}

/**
 * An `UNMAPPED` mapping counts as no category even if it carries one. A category outside the known
 * list also comes back empty, so the form asks for a choice instead of showing a value it has no
 * label for.
 */
function storedCategory(mapping: RldComplianceTypeMapping | null): string {
  if (!mapping || mapping.mappingSource === 'UNMAPPED') return '';
  return RLD_PURCHASE_LIMIT_CATEGORIES.find(({ value }) => value === mapping.complianceCategory)?.value ?? '';
}

/**
 * A null type passes because there is nothing to store, and `save` then returns without a request.
 * With a type, the load must have ended without an error and a category must be chosen.
 */
export function canSavePurchaseLimit({ productType, loading, loadError, value }: PurchaseLimitState): boolean {
  return productType === null || (!loading && !loadError && value !== '');
}

/** The purchase-limit category of one product type in one store: read, chosen where there is none, and stored. */
export function createRldPurchaseLimitSetup(api: MappingsApi) {
  const { getState, subscribe, setState } = createStore(fresh(null, null));
  const loads = createLatest();

  async function load(storeId: number | null, productType: string | null): Promise<void> {
    const isCurrent = loads.begin();
    setState(fresh(storeId, productType));
    if (!productType) return;
    // A missing store is kept as a load error, which also makes `canSavePurchaseLimit` refuse.
    if (!storeId) return setState({ loading: false, loadError: NO_STORE });
    try {
      const mappings = readRldComplianceTypeMappings(await api.rldComplianceTypeMappings(storeId));
      // Taken for "no category yet", it would let this form overwrite the whole store's.
      if (!mappings) throw new Error(NOT_LOADED);
      const value = storedCategory(mappingOfType(mappings, productType));
      if (isCurrent()) setState({ value, saved: value !== '', loading: false });
    } catch {
      if (isCurrent()) setState({ loading: false, loadError: NOT_LOADED });
    }
  }

  // Rejects both when the form isn't ready and when the request fails, so the caller has to handle
  // the rejection; neither failure is written to the state.
  async function save(): Promise<void> {
    const state = getState();
    const { storeId, productType, value } = state;
    if (!productType) return;
    if (!canSavePurchaseLimit(state) || !storeId) {
      throw new Error(state.loadError ?? 'Choose a purchase-limit category before saving.');
    }
    if (state.saved) return;
    const isCurrent = loads.hold();
    await api.saveRldComplianceTypeMapping(storeId, { productType, complianceCategory: value });
    // The choice may have moved on while the request ran. If FLOWER was sent and TOPICAL picked
    // meanwhile, `saved` stays false and TOPICAL can still be sent.
    if (isCurrent() && getState().value === value) setState({ saved: true });
  }

  return {
    getState,
    subscribe,
    save,
    onChange: (value: string): void => setState({ value }),
    onRetry: (): void => void load(getState().storeId, getState().productType),
    follow(storeId: number | null, productType: string | null): Stop {
      void load(storeId, productType);
      return loads.cancel;
    },
  };
}
