import { brivelApi, readRldComplianceTypeMappings, type RldComplianceTypeMapping } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { mappingOfType } from './product-type';

interface ConnectionState {
  readonly mapping: RldComplianceTypeMapping | null;
  readonly category: string;
  readonly loading: boolean;
  readonly connecting: boolean;
  readonly error: string | null;
}

const UNKNOWN_TYPE = 'Refresh RLD inventory for this store before connecting this product type.';
const NOT_LOADED = 'Could not load RLD product types.';
const LOADING = { mapping: null, category: '', loading: true, error: null };

export function createConnectionFlow() {
  const { getState, subscribe, setState } = createStore<ConnectionState>({ ...LOADING, connecting: false });
  const loads = createLatest();
  const api = brivelApi.cannabisCompliance;

  async function load(storeId: number, productType: string): Promise<void> {
    const isCurrent = loads.begin();
    setState(LOADING);
    try {
      const mappings = readRldComplianceTypeMappings(await api.rldComplianceTypeMappings(storeId));
      if (!isCurrent()) return;
      if (!mappings) throw new Error(NOT_LOADED);
      const mapping = mappingOfType(mappings, productType);
      const error = mapping ? null : UNKNOWN_TYPE;
      setState({ mapping, category: mapping?.complianceCategory ?? '', error, loading: false });
    } catch (failure) {
      if (isCurrent()) setState({ error: errorMessage(failure, NOT_LOADED), loading: false });
    }
  }

  async function connect(storeId: number, inventoryId: number, onConnected: () => unknown): Promise<void> {
    const { mapping, category, connecting } = getState();
    if (!mapping || !category || connecting) return;
    const { productType } = mapping;
    const isCurrent = loads.hold();
    setState({ connecting: true, error: null });
    try {
      if (category !== mapping.complianceCategory || mapping.mappingSource === 'UNMAPPED') {
        const reply = await api.saveRldComplianceTypeMapping(storeId, { productType, complianceCategory: category });
        const stored = readRldComplianceTypeMappings(reply)?.find((entry) => entry.productType === productType);
        if (stored && isCurrent()) setState({ mapping: stored });
      }
      await api.repairInventoryComplianceProfile(storeId, inventoryId);
      await onConnected();
    } catch (failure) {
      setState({ error: errorMessage(failure, 'Could not connect this RLD product.') });
    } finally {
      setState({ connecting: false });
    }
  }

  return {
    getState,
    subscribe,
    load,
    dropLoad: loads.cancel,
    connect,
    choose: (category: string): void => setState({ category }),
  };
}
