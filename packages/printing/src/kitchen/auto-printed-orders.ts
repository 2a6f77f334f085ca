import { createWriteChain, scopedOfflineStorageKey, type OfflineRuntimeScope } from '@brivel/core';
import { asList, isFiniteNumber, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';

const DEVICE_LIST = 'brivel_kitchen_auto_print_order_ids';
const KEPT_IDS = 4000;

const readIds = async (list: string) => asList(parseJson(await device.storage.getItem(list))).filter(isFiniteNumber);

/** Every owner's first sale on the device is -1, so those ids go into a list of the owner's own. */
const listFor = (orderId: number, owner: OfflineRuntimeScope) =>
  orderId < 0 ? scopedOfflineStorageKey(DEVICE_LIST, owner) : DEVICE_LIST;

/** The orders whose ticket this device has printed unasked. */
export function createAutoPrintedOrders() {
  const inTurn = createWriteChain();
  return {
    /** The device's list may still hold sales from before owners had lists; whose they were, nobody knows. */
    async has(orderId: number, owner: OfflineRuntimeScope): Promise<boolean> {
      const lists = await Promise.all([listFor(orderId, owner), DEVICE_LIST].map(readIds));
      return lists.some((ids) => ids.includes(orderId));
    },
    add: (orderId: number, owner: OfflineRuntimeScope): Promise<void> =>
      inTurn(async () => {
        const list = listFor(orderId, owner);
        const ids = [...new Set([...(await readIds(list)), orderId])];
        await device.storage.setItem(list, JSON.stringify(ids.slice(-KEPT_IDS)));
      }),
  };
}
