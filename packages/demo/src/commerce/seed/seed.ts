import type { DemoBusinessType } from '@brivel/core';
import { device } from '@brivel/device';
import { COUNTER_ORDER_TYPES, RESTAURANT_ORDER_TYPES } from '../../workspace/order-types';
import type { DemoOrderType, LocalDemoState } from '../state';
import { seedGuests } from './guests';
import { seedCannabisCatalog, seedPlainCatalog, type SeededCatalog } from './products';
import { DISH_ROWS, RESTAURANT_CATEGORY_NAMES } from './restaurant-rows';
import { seedSales } from './sales';

/** What a business sells, and the ways in which it does. */
export interface DemoTrade {
  readonly orderTypes: readonly DemoOrderType[];
  readonly seedCatalog: (seededAt: number) => SeededCatalog;
}

const TRADES: Readonly<Record<DemoBusinessType, DemoTrade>> = {
  cannabis: { orderTypes: COUNTER_ORDER_TYPES, seedCatalog: seedCannabisCatalog },
  restaurant: {
    orderTypes: RESTAURANT_ORDER_TYPES,
    seedCatalog: (seededAt) => seedPlainCatalog(RESTAURANT_CATEGORY_NAMES, DISH_ROWS, seededAt),
  },
};

/**
 * A new business with its menu, four guests and a month of orders. It shares nothing with any other. With a trade that is
 * not the demo's own it stands in for another kind of business.
 */
export function createLocalDemoState(
  businessType: DemoBusinessType,
  { orderTypes, seedCatalog } = TRADES[businessType],
): LocalDemoState {
  const seededAt = device.clock.now();
  const { products, categories } = seedCatalog(seededAt);
  const awaitingSetup = products.filter(({ productCannabisModel: record }) => record && !record.complianceProfile);

  const state: LocalDemoState = {
    businessType,
    orderTypes,
    products,
    categories,
    orders: [],
    guests: seedGuests(businessType, seededAt),
    nextId: 1000,
    pendingInventory: new Set(awaitingSetup.map((product) => product.id)),
  };
  seedSales(state, seededAt);
  return state;
}
