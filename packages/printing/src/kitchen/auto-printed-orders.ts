import { createWriteChain } from '@brivel/core';
import { asList, isFiniteNumber, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';

const STORAGE_KEY = 'brivel_kitchen_auto_print_order_ids';
const KEPT_IDS = 4000;

const readIds = async () => asList(parseJson(await device.storage.getItem(STORAGE_KEY))).filter(isFiniteNumber);

/** The orders whose ticket this device has printed unasked, whoever was signed in. */
export function createAutoPrintedOrders() {
  const inTurn = createWriteChain();
  return {
    has: async (orderId: number): Promise<boolean> => (await readIds()).includes(orderId),
    add: (orderId: number): Promise<void> =>
      inTurn(async () => {
        const ids = [...new Set([...(await readIds()), orderId])];
        await device.storage.setItem(STORAGE_KEY, JSON.stringify(ids.slice(-KEPT_IDS)));
      }),
  };
}
