import { heldReply, type SentRequest, settle } from '@brivel/api/testing';
import {
  authStore,
  currentRegisterScope,
  lockNativeRegister,
  setActiveCashierSession,
  unlockNativeRegister,
} from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { NativeOfflineSync, syncProcessor } from '.';
import { offlineOrderQueue as outbox, sentLines } from '../outbox';
import { openPreparedRegister } from '../testing';

const SAVE = 'POST order/kiosk/save';
const SELLER_HEADERS = ['x-acting-cashier-id', 'x-active-station-id', 'x-active-drawer-id'];

/** Saved without a connection, each by its cashier at station 2. Then the app starts again: the last of them is known. */
async function restartWithTicketsOf(...cashierIds: number[]) {
  const { service } = await openPreparedRegister();
  testDevice.buildConfig.WEB_APP_URL = 'https://pos.test/';
  service.script[SAVE] = { id: 812 };
  service.script['POST order/cashier/checkout'] = { id: 812 };
  service.script['GET order/admin/812'] = { id: 812 };
  for (const [index, cashierId] of cashierIds.entries()) {
    const order = { storeId: 3, clientOrderKey: `pos:${index}`, cashierId };
    setActiveCashierSession({ cashierId });
    // The line was lost as the first of them was charged.
    if (index === 0) await sentLines.note(order, { route: 'checkout', idempotencyKey: 'pos:0:checkout', order });
    await outbox.saveOrderOffline(order, 'save');
  }
  resetCoreState();
  await authStore.hydrate();
  setActiveCashierSession({ cashierId: cashierIds.at(-1), stationId: 2, drawerId: 4 });

  const isSale = ({ method, path }: SentRequest) => method === 'POST' && path.startsWith('order/');
  return {
    service,
    sellers: () =>
      service.requests.filter(isSale).map(({ headers, body }) => {
        expect(headers['x-acting-cashier-id']).toBe(String(asRecord(body).cashierId));
        return SELLER_HEADERS.map((name) => headers[name]).join();
      }),
  };
}

test.each<[string, () => unknown, string[]]>([
  ['goes out behind the hosted page, in the name of who saved it', () => undefined, ['8,2,4', '8,2,4', '7,2,4']],
  ['goes out though a demo was left unlocked', () => unlockNativeRegister('demo', 1), ['8,2,4', '8,2,4', '7,2,4']],
  ['waits where there is no page', () => (testDevice.buildConfig.WEB_APP_URL = ''), []],
  ['waits while somebody works at the register', () => unlockNativeRegister(currentRegisterScope(), 7), []],
  ['waits while another store is open', () => authStore.setStoreId(4), []],
])('a saved ticket that nobody comes back for %s', async (_, change, sent) => {
  const { sellers } = await restartWithTicketsOf(8, 7);
  await change();
  render(<NativeOfflineSync />);
  await settle();
  await syncProcessor.waitUntilIdle();
  expect(sellers()).toEqual(sent);
});

test("when the register is opened in the middle of a pass, a colleague's next ticket waits until it is locked", async () => {
  const { service, sellers } = await restartWithTicketsOf(8, 8, 7);
  const held = heldReply();
  service.script['POST order/cashier/checkout'] = held.reply;
  const pass = syncProcessor.startSync();
  await vi.waitFor(() => expect(sellers()).toHaveLength(1));
  unlockNativeRegister(currentRegisterScope(), 7);
  await held.release({ id: 812 });
  expect(await pass).toEqual({ processed: 2, failed: 0 });
  expect(sellers()).toEqual(['8,2,4', '8,2,4', '7,2,4']);

  lockNativeRegister();
  expect(await syncProcessor.startSync()).toEqual({ processed: 1, failed: 0 });
  expect(sellers().slice(3)).toEqual(['8,2,4']);
});
