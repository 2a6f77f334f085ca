import { cashierApi } from '@brivel/api';
import { catalogSyncService } from '@brivel/catalog';
import { authStore } from '@brivel/core';
import { cartLine } from '@brivel/payments/testing';
import {
  createRestaurantPos,
  loadRestaurantPosDraft,
  saveRestaurantPosDraft,
  type RestaurantPos,
} from '@brivel/register';
import { setTimeout as sleep } from 'node:timers/promises';
import { startTestService } from '../test-service';
import { openOfflineRegister } from '../test-service/offline-register';
import { medianMs, type BenchRow } from './measure';

const LINES = 200;

async function firstProduct(register: RestaurantPos) {
  for (let tries = 0; tries < 100; tries++) {
    const { status, products } = register.getState();
    if (status === 'ready' && products[0]) return products[0];
    await sleep(100);
  }
  throw new Error(`The register did not load: ${register.getState().error}`);
}

/** The write that follows the last tap of a burst. */
async function draftWriteMs(register: RestaurantPos): Promise<number> {
  await sleep(1000);
  const tenantSlug = authStore.getState().tenantSlug ?? '';
  const storeId = register.getState().operatingStoreId ?? 0;
  const draft = await loadRestaurantPosDraft(tenantSlug, storeId);
  if (!draft) throw new Error('The register wrote no draft.');
  return medianMs(() => saveRestaurantPosDraft(tenantSlug, storeId, draft));
}

/** From the handler to the published view model, with the rules and every reaction between. */
export async function rows(): Promise<BenchRow[]> {
  const service = await startTestService();
  await openOfflineRegister(service);
  const register = createRestaurantPos({
    loginWithTypedPassword: cashierApi.auth.loginWithPassword,
    changeAccount: async () => undefined,
    signOutBlocker: async () => null,
  });
  const close = register.start();
  try {
    const productId = (await firstProduct(register)).id;
    const cart = Array.from({ length: LINES }, (_, index) => cartLine({ lineId: `line ${index}`, productId }));
    await register.actions.onProductDetailConfirmCart(cart);
    const value = await medianMs(() => register.actions.onIncreaseLine('line 100'));
    const { cartItemCount, error } = register.getState();
    if (cartItemCount <= LINES) throw new Error(`The taps changed nothing: ${error}`);
    return [
      { name: `one more of a line, on a ticket of ${LINES}`, value, unit: 'ms' },
      {
        name: 'the same with its draft written',
        aim: 3,
        value: value + (await draftWriteMs(register)),
        unit: 'ms',
      },
    ];
  } finally {
    close();
    catalogSyncService.stopAutoSync();
    await service.close();
  }
}
