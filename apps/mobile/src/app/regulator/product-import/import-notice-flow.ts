import { brivelApi, mobilePlatformAdapter } from '@brivel/api';
import { authStore, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { StockRoom } from '@brivel/records';
import {
  discoverMobileRldImports,
  getActiveMobileRldCatalogSyncs,
  getMobileRldImportScope,
  mobileRldProductImporter,
  mobileRldReviewStore,
  removeMobileRldReviewRow,
  type RldImportJob,
  rldImportKey,
  type RldImportReview,
  startMobileRldImport,
  subscribeToMobileRldCatalogSync,
} from '@brivel/regulator';
import { type Choices, newChoice, type RldImportChoice, selectionsOf } from './import-choices';

export interface ImportNoticeState {
  /** These three are of the present session only. */
  readonly review: RldImportReview | null;
  readonly job: RldImportJob | null;
  readonly isCatalogSyncing: boolean;

  readonly choices: Choices;
  readonly search: string;
  readonly clarifiedOnly: boolean;
  readonly showsFailures: boolean;
  readonly repairingId: number | null;
  readonly repairErrors: Readonly<Record<number, string | undefined>>;
}

const NO_FILTERS = { search: '', clarifiedOnly: false, repairErrors: {} };

function presentWork(): Pick<ImportNoticeState, 'review' | 'job' | 'isCatalogSyncing'> {
  const { token, storeId } = authStore.getState();
  const scope = token ? getMobileRldImportScope() : '';
  const { tenantName } = mobilePlatformAdapter.getSession();
  const { review } = mobileRldReviewStore.getState();
  const job = mobileRldProductImporter.getSnapshot();
  const syncs = scope ? getActiveMobileRldCatalogSyncs() : [];
  return {
    review: review?.scope === scope ? review : null,
    job: job?.scope === scope && !job.dismissed ? job : null,
    isCatalogSyncing: syncs.some((sync) => sync.tenantName === tenantName && (!storeId || sync.storeId === storeId)),
  };
}

/** What staff have chosen and typed. It outlasts the workspace, for as long as the session, store and menu stay. */
export function createImportNoticeFlow() {
  const store = createStore<ImportNoticeState>({
    ...presentWork(),
    ...NO_FILTERS,
    choices: new Map(),
    showsFailures: false,
    repairingId: null,
  });
  let choicesKey = '';

  function choicesFor(review: RldImportReview | null): Partial<ImportNoticeState> {
    if (!review?.open) return {};
    const isSame = choicesKey === rldImportKey(review);
    choicesKey = rldImportKey(review);
    // While it loads, and after it failed, a review lists nothing; that is no reason to forget the typed names.
    if (isSame && (review.loading || review.error)) return {};
    const kept = isSame ? store.getState().choices : null;
    const choices = new Map(review.rows.map((row) => [row.inventoryId, kept?.get(row.inventoryId) ?? newChoice(row)]));
    return isSame ? { choices } : { choices, ...NO_FILTERS };
  }

  function follow(): void {
    const work = presentWork();
    store.setState({ ...work, ...choicesFor(work.review) });
  }

  function setRepairError(inventoryId: number, error: string | undefined): void {
    store.setState({ repairErrors: { ...store.getState().repairErrors, [inventoryId]: error } });
  }

  async function repairProfile(inventoryId: number): Promise<void> {
    const { review, repairingId } = store.getState();
    if (!review || repairingId !== null) return;
    const isStillShown = () => choicesKey === rldImportKey(review);
    store.setState({ repairingId: inventoryId });
    setRepairError(inventoryId, undefined);
    try {
      await brivelApi.cannabisCompliance.repairInventoryComplianceProfile(review.storeId, inventoryId);
      removeMobileRldReviewRow(review.storeId, review.menuId, inventoryId);
    } catch (error) {
      const message = errorMessage(error, 'The compliance profile could not be repaired.');
      if (isStillShown()) setRepairError(inventoryId, message);
    } finally {
      store.setState({ repairingId: null });
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,

    start(): Stop {
      const stops = [
        authStore.subscribe(follow),
        mobileRldReviewStore.subscribe(follow),
        mobileRldProductImporter.subscribe(follow),
        subscribeToMobileRldCatalogSync(follow),
      ];
      follow();
      return () => stops.forEach((stop) => stop());
    },

    setSearch: (search: string) => store.setState({ search }),
    toggleClarifiedOnly: () => store.setState({ clarifiedOnly: !store.getState().clarifiedOnly }),
    toggleFailures: () => store.setState({ showsFailures: !store.getState().showsFailures }),
    repairProfile,

    choose: (inventoryId: number, change: Partial<RldImportChoice>): void => {
      const { choices } = store.getState();
      const choice = choices.get(inventoryId);
      if (choice) store.setState({ choices: new Map(choices).set(inventoryId, { ...choice, ...change }) });
    },

    receiveAllInto: (stockRoom: StockRoom): void => {
      const all = [...store.getState().choices];
      store.setState({ choices: new Map(all.map(([id, choice]) => [id, { ...choice, stockRoom }])) });
    },

    tryAgain: (): void => {
      const { review } = store.getState();
      if (review) void discoverMobileRldImports(review.storeId, review.menuId, true);
    },

    importSelected: (): void => {
      const { review, choices } = store.getState();
      if (review) startMobileRldImport(selectionsOf(review, choices));
    },
  };
}

export type ImportNoticeFlow = ReturnType<typeof createImportNoticeFlow>;

export interface OfImport {
  readonly flow: ImportNoticeFlow;
}
