import { brivelApi, cashierApi } from '@brivel/api';
import { createLatest, type Store } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { bootstrapRepository, completePosPolicy } from '@brivel/register';
import { readTaxIncludedPricing } from '@brivel/sale-rules';
import { isCannabisOrder } from './order-kind';
import type { OrderState } from './order-state';
import { orNone } from './state-hold';

type Change = Partial<OrderState>;

/** Reads now, and again whenever the key changes. An answer for an earlier key is dropped. */
function keepRead<Key>(
  store: Store<OrderState>,
  keyOf: (state: OrderState) => Key,
  meanwhile: Change,
  read: (key: Key) => Promise<Change>,
): Stop {
  const reads = createLatest();
  let readFor: string | undefined;
  async function follow(): Promise<void> {
    const key = keyOf(store.getState());
    if (JSON.stringify(key) === readFor) return;
    readFor = JSON.stringify(key);
    const isCurrent = reads.begin();
    store.setState(meanwhile);
    const change = await orNone(read(key));
    if (change && isCurrent()) store.setState(change);
  }
  const stop = store.subscribe(() => void follow());
  void follow();
  return () => {
    stop();
    reads.cancel();
  };
}

async function readTaxRates(): Promise<Change> {
  const { storeContext } = (await bootstrapRepository.loadRestaurantBootstrap()).snapshot;
  if (!storeContext) return {};
  const { taxRate, exciseTaxRate, taxIncluded } = storeContext;
  return {
    taxRates: { salesRate: taxRate ?? 0, exciseRate: exciseTaxRate ?? 0, taxIncluded: taxIncluded === true },
  };
}

/** The policy and the taxes of the order's store, which discounts go by. */
export const followStoreTerms = (store: Store<OrderState>): Stop[] => [
  keepRead(store, () => null, {}, readTaxRates),
  keepRead(
    store,
    ({ order, viewer }) => ({ storeId: order?.storeId ?? null, deviceId: viewer.session.deviceId }),
    { policy: null },
    async ({ storeId, deviceId }) => ({
      policy: completePosPolicy(await brivelApi.posPolicy.fetchPosPolicy(storeId, deviceId)),
    }),
  ),
  keepRead(
    store,
    ({ order, viewer }) => (isCannabisOrder(order, viewer.businessType) && order?.storeId) || null,
    { cannabisTaxIncluded: null },
    async (storeId) =>
      storeId
        ? { cannabisTaxIncluded: readTaxIncludedPricing(await cashierApi.settings.getCannabisSettings(storeId)) }
        : {},
  ),
];
