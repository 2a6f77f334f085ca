import {
  catalogEditRepository,
  formatManufacturerName,
  manufacturerNameKey,
  manufacturerOptions,
  saveManufacturerChanges,
  validateManufacturerChanges,
  type ManufacturerChange,
  type ManufacturerGroup,
} from '@brivel/catalog';
import { createLatest, createStore } from '@brivel/core';
import { errorMessage, toggled } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { ProductDetail } from '@brivel/records';

export type Manufacturer = ManufacturerGroup<ProductDetail>;

export interface ManagerState {
  /** Of every product of the menu, inactive ones included. */
  readonly groups: readonly Manufacturer[];
  readonly loading: boolean;
  readonly mode: 'rename' | 'combine';
  readonly search: string;
  /** By group key, as typed. */
  readonly renames: ReadonlyMap<string, string>;
  /** Group keys, in the order of ticking. */
  readonly ticked: readonly string[];
  readonly nameToKeep: string;
  readonly combinations: readonly ManufacturerChange[];
  readonly saving: boolean;
  /** Of the last save. While the plan stays as it is, the next save covers only these products. */
  readonly failedIds: readonly number[];
  readonly status: string;
  readonly error: string | null;
}

export const isCombination = (change: ManufacturerChange): boolean => change.id.startsWith('combine:');

export const isPlanned = ({ combinations }: ManagerState, key: string): boolean =>
  combinations.some(({ sourceNames }) => sourceNames.includes(key));

/** The combinations, then every rename that changes more than letter case or blanks, also of groups out of view. */
export function planOf(state: ManagerState): ManufacturerChange[] {
  const renames = state.groups.flatMap(({ key }) => {
    const typed = state.renames.get(key);
    const targetName = typed && formatManufacturerName(typed);
    if (!targetName || manufacturerNameKey(targetName) === key || isPlanned(state, key)) return [];
    return { id: `rename:${key}`, sourceNames: [key], targetName };
  });
  return [...state.combinations, ...renames];
}

export const canCombine = ({ saving, ticked, nameToKeep }: ManagerState): boolean =>
  !saving && ticked.length >= 2 && nameToKeep.trim() !== '';

const NO_COMBINATION = { ticked: [], nameToKeep: '' };

export function createManagerFlow() {
  const { getState, subscribe, setState } = createStore<ManagerState>({
    ...NO_COMBINATION,
    groups: [],
    loading: true,
    mode: 'rename',
    search: '',
    renames: new Map(),
    combinations: [],
    saving: false,
    failedIds: [],
    status: '',
    error: null,
  });
  const reads = createLatest();
  let combinationCount = 0;

  async function load(menuId: number): Promise<void> {
    const isCurrent = reads.begin();
    setState({ loading: true });
    try {
      const products = await catalogEditRepository.fetchProductsIncludingInactive(menuId);
      if (isCurrent()) setState({ groups: manufacturerOptions(products), loading: false });
    } catch {
      if (isCurrent()) setState({ error: 'Manufacturers could not be loaded. Close and try again.', loading: false });
    }
  }

  function edit(change: Partial<ManagerState>): void {
    if (!getState().saving) setState(change);
  }

  const withRename = (key: string, name: string) => ({
    renames: new Map(getState().renames).set(key, name),
    failedIds: [],
  });

  function addCombination(): void {
    const state = getState();
    if (!canCombine(state)) return;
    const change = { id: `combine:${++combinationCount}`, sourceNames: state.ticked, targetName: state.nameToKeep };
    try {
      const combinations = validateManufacturerChanges([...planOf(state), change]).filter(isCombination);
      setState({ ...NO_COMBINATION, combinations, failedIds: [], error: null });
    } catch (refusal) {
      setState({ error: errorMessage(refusal, 'The combination could not be added.') });
    }
  }

  async function save(storeId: number, menuId: number, onSaved: (products: ProductDetail[]) => void): Promise<void> {
    const state = getState();
    const plan = planOf(state);
    if (state.saving || plan.length === 0) return;
    setState({ saving: true, error: null });
    try {
      const onProgress = (done: number, total: number) => setState({ status: `Saving ${done} of ${total} products` });
      const result = await saveManufacturerChanges(storeId, menuId, plan, onProgress, state.failedIds);
      const { products, updated, skipped, failed } = result;
      setState({
        groups: manufacturerOptions(products),
        failedIds: failed,
        status: `${updated} updated · ${skipped} changed elsewhere · ${failed.length} failed`,
        ...(failed.length > 0
          ? { error: `${failed.length} products could not be saved. Tap Save changes again to retry.` }
          : { ...NO_COMBINATION, combinations: [], renames: new Map() }),
      });
      onSaved(products);
    } catch (failure) {
      setState({ error: errorMessage(failure, 'Manufacturers could not be saved.') });
    } finally {
      setState({ saving: false });
    }
  }

  return {
    getState,
    subscribe,
    followMenu(menuId: number): Stop {
      void load(menuId);
      return reads.cancel;
    },
    setMode: (mode: ManagerState['mode']): void => edit({ mode, error: null }),
    setSearch: (search: string): void => edit({ search }),
    rename: (key: string, name: string): void => edit({ ...withRename(key, name), error: null }),
    tidyRename: (key: string): void => edit(withRename(key, formatManufacturerName(getState().renames.get(key) ?? ''))),
    toggle(key: string): void {
      const { ticked } = getState();
      edit({ ticked: toggled(ticked, key), error: null });
    },
    setNameToKeep: (nameToKeep: string): void => edit({ nameToKeep, error: null }),
    addCombination,
    removeCombination(id: string): void {
      edit({ combinations: getState().combinations.filter((change) => change.id !== id), failedIds: [] });
    },
    save,
  };
}

export type ManagerFlow = ReturnType<typeof createManagerFlow>;
