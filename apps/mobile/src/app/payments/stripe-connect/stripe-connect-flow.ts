import { cashierApi, readStripeAccountIds, readStripeApprovalStatus, tenantRegistryApi } from '@brivel/api';
import { apiRuntimeConfig, askToConfirm, authStore, createLatest, createStore, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Reader } from '@brivel/device';
import { type ReaderInfo, readerToInfo, searchReaders } from './reader-search';
import { stripeSetupBrowserUrl } from './setup-address';

export interface StripeConnectState {
  readonly loading: boolean;
  readonly error: string | null;
  readonly accountIds: readonly string[];
  readonly approvalStatus: string | null;
  readonly discovering: boolean;
  readonly readers: readonly ReaderInfo[];
}

const NONE_FOUND = 'No readers found. Confirm smart readers are online or Bluetooth readers are nearby.';

async function readAccountIds(): Promise<string[]> {
  const { payments } = cashierApi;
  const lists = await Promise.all([payments.listStripeAccounts(), payments.listStandardStripeAccounts()]);
  return [...new Set(lists.flatMap(readStripeAccountIds))];
}

async function showDashboard(accountId: string): Promise<void> {
  try {
    const reply = await cashierApi.payments.getDashboardUrl(accountId);
    void tell('Dashboard', reply?.url || 'No URL returned');
  } catch {
    void tell('Error', 'Failed to get dashboard URL');
  }
}

async function connectAccount(): Promise<void> {
  const isConfirmed = await askToConfirm({
    title: 'Stripe Onboarding',
    message: 'Complete Stripe setup in your browser. Sign in and select the store you want to connect.',
    confirm: 'Open Stripe setup',
  });
  if (!isConfirmed) return;
  try {
    await device.links.open(stripeSetupBrowserUrl(apiRuntimeConfig.webAppBaseUrl));
  } catch {
    void tell('Could not open Stripe setup', 'Open Brivel in your browser, then go to Settings > Stripe setup.');
  }
}

export function createStripeConnectFlow() {
  const store = createStore<StripeConnectState>({
    loading: true,
    error: null,
    accountIds: [],
    approvalStatus: null,
    discovering: false,
    readers: [],
  });
  const loads = createLatest();

  async function load(): Promise<void> {
    const isCurrent = loads.begin();
    const { tenantSlug } = authStore.getState();
    store.setState({ loading: true, error: null });
    try {
      const accountIds = await readAccountIds();
      if (!isCurrent()) return;
      // The accounts are worth showing without the registry's word.
      const approvalStatus = tenantSlug
        ? await tenantRegistryApi.getStripeApprovalStatus(tenantSlug).then(readStripeApprovalStatus, () => null)
        : store.getState().approvalStatus;
      if (isCurrent()) store.setState({ accountIds, approvalStatus, loading: false });
    } catch (error) {
      if (isCurrent()) store.setState({ error: errorMessage(error, 'Failed to load Stripe data'), loading: false });
    }
  }

  async function handleDiscoverReaders(): Promise<void> {
    const { storeId } = authStore.getState();
    if (!storeId || store.getState().discovering) return;
    const show = (readers: readonly Reader[]) => store.setState({ readers: readers.map(readerToInfo) });
    store.setState({ discovering: true, error: null, readers: [] });
    try {
      const readers = await searchReaders(storeId, show);
      show(readers);
      void tell('Stripe Terminal SDK', readers.length > 0 ? `Found ${readers.length} reader(s).` : NONE_FOUND);
    } catch (error) {
      void tell('Error', errorMessage(error, 'Reader discovery with the on-device Terminal SDK failed.'));
    }
    store.setState({ discovering: false });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    load,
    handleDiscoverReaders,
    showDashboard,
    connectAccount,
    start() {
      void load();
      const stop = authStore.subscribe((account, before) => {
        if (account.tenantSlug !== before.tenantSlug) void load();
      });
      return () => {
        stop();
        loads.cancel();
      };
    },
  };
}

export type StripeConnectFlow = ReturnType<typeof createStripeConnectFlow>;
