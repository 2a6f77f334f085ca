import type { DemoBusinessType } from '@brivel/core';
import { device } from '@brivel/device';
import type { LocalDemoState } from '../state';
import { seedGuests } from './guests';
import { seedCannabisCatalog, seedRestaurantCatalog } from './products';
import { seedSales } from './sales';

/** A new business with its menu, four guests and a month of orders. It shares nothing with any other. */
export function createLocalDemoState(businessType: DemoBusinessType): LocalDemoState {
  const seededAt = device.clock.now();
  const seedCatalog = businessType === 'cannabis' ? seedCannabisCatalog : seedRestaurantCatalog;
  const { products, categories } = seedCatalog(seededAt);
  const awaitingSetup = products.filter(({ productCannabisModel: record }) => record && !record.complianceProfile);

  const state: LocalDemoState = {
    businessType,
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
