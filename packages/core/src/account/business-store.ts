import { device } from '@brivel/device';
import { createStore } from '../store';
import { textOf } from '../values';

interface ProfileWithStore {
  readonly storeId?: number | null;
}

interface StoreWithMenu {
  readonly id: number | null;
  readonly menuId?: number | null;
}

export interface StoreIdPersistence {
  getPersistedStoreId(): number | null;
  persistStoreId(id: number | null): void;
}

export interface BrivelBootstrap<Profile, BasicInfo, Shop> {
  readonly profile: Profile | null;
  readonly basicInfo: BasicInfo | null;
  readonly stores?: readonly Shop[] | null;
}

export interface BrivelStoreState<Profile, BasicInfo, Shop> {
  readonly profile: Profile | null;
  readonly basicInfo: BasicInfo | null;
  readonly stores: readonly Shop[];
  readonly selectedStoreId: number | null;
  readonly menuIdForSelectedStore: number | null;
  readonly bootstrapError: Error | null;
  readonly loading: boolean;
}

function selection(stores: readonly StoreWithMenu[], selectedStoreId: number | null) {
  const menuIdForSelectedStore = stores.find(({ id }) => id === selectedStoreId)?.menuId ?? null;
  return { selectedStoreId, menuIdForSelectedStore };
}

/**
 * A store of the signed-in profile, the business, its stores and the selected one, loaded by the caller's bootstrap.
 * No caller in the app.
 */
export function createBrivelStore<Profile extends ProfileWithStore, BasicInfo, Shop extends StoreWithMenu>(
  persistence: StoreIdPersistence,
  loadBootstrap: () => Promise<BrivelBootstrap<Profile, BasicInfo, Shop>>,
  chooseStoreId: (
    stores: readonly Shop[],
    profileStoreId: number | null | undefined,
    selectedStoreId: number | null,
  ) => number | null,
  onError?: (error: Error) => unknown,
) {
  const store = createStore<BrivelStoreState<Profile, BasicInfo, Shop>>({
    profile: null,
    basicInfo: null,
    stores: [],
    selectedStoreId: persistence.getPersistedStoreId(),
    menuIdForSelectedStore: null,
    bootstrapError: null,
    loading: false,
  });

  async function load(): Promise<void> {
    const { profile, basicInfo, stores: loaded } = await loadBootstrap();
    const stores: readonly Shop[] = Array.isArray(loaded) ? loaded : [];
    const storeId = chooseStoreId(stores, profile?.storeId, store.getState().selectedStoreId);
    if (storeId !== null) persistence.persistStoreId(storeId);
    store.setState({ profile, basicInfo, stores, ...selection(stores, storeId), bootstrapError: null, loading: false });
  }

  async function fail(thrown: unknown): Promise<void> {
    const error = thrown instanceof Error ? thrown : new Error(textOf(thrown));
    store.setState({ profile: null, basicInfo: null, stores: [], bootstrapError: error, loading: false });
    try {
      await onError?.(error);
    } catch (callbackError) {
      device.log.warn('The bootstrap failure could not be reported.', callbackError);
    }
  }

  return {
    ...store,
    setProfile: (profile: Profile | null): void => store.setState({ profile }),
    setBasicInfo: (basicInfo: BasicInfo | null): void => store.setState({ basicInfo }),
    setStores(stores: readonly Shop[]): void {
      store.setState({ stores, ...selection(stores, store.getState().selectedStoreId) });
    },
    setSelectedStoreId(storeId: number | null): void {
      persistence.persistStoreId(storeId);
      store.setState(selection(store.getState().stores, storeId));
    },
    /** Never fails: a failure is kept as `bootstrapError`. */
    async refresh(): Promise<void> {
      store.setState({ loading: true, bootstrapError: null });
      await load().catch(fail);
    },
  };
}
