/* oxlint-disable no-restricted-imports -- the app's flows without their screens, which no index offers */
import { bearerTokenOf, cashierApi, sessionRepository } from '@brivel/api';
import { authStore, connectivityStore, getActiveOfflineRuntimeScope, primeDeviceIdentity } from '@brivel/core';
import { device } from '@brivel/device';
import { synchronizeNativeCards, synchronizeNativeCash, syncProcessor } from '@brivel/offline';
import { createTerminalBoot, refuseNewTotalOfPaidOrder } from '@brivel/payments';
import { PRINTER_SETTING_KEYS } from '@brivel/printing';
import { loginWithTypedPassword } from '../../../apps/mobile/src/app/auth/account/sign-in';
import { createWorkspaceSetupFlow } from '../../../apps/mobile/src/app/boot/workspace-setup/workspace-setup-flow';
import { createConnectivityWatch } from '../../../apps/mobile/src/app/connectivity/connectivity-watch';
import { startCheckpointMirror } from '../../../apps/mobile/src/app/device-work/offline-register/checkpoint-mirror';
import { createOfflineFirstPos } from '../../../apps/mobile/src/app/device-work/offline-register/offline-first-pos';
import { createRecoveryFlow } from '../../../apps/mobile/src/app/device-work/recovery/recovery-flow';
import { createPaymentFlow, type DeclinedOrder } from '../../../apps/mobile/src/app/register/payment/payment-flow';
import { loadStoredOwner } from '../../../apps/mobile/src/app/root/stored-owner';
import { createWorkdayGate } from '../../../apps/mobile/src/app/workday/gate/workday-gate';
import { createDeviceDatabase } from '../../../packages/offline/src/device-database/device-database';
import { startSyncSchedule } from '../../../packages/offline/src/sync/sync-schedule';
import { assembleRestaurantPos } from '../../../packages/register/src/assemble-register';
import { createRegisterCore } from '../../../packages/register/src/register-core';
import { createSaleTerms } from '../../../packages/register/src/restaurant-pos';
import { createRestaurantPosViewModel } from '../../../packages/register/src/view-model/view-model';
import { type BusinessKind, testAccount } from '../../test-service/accounts';
import { pause } from './clock';

export { createAddProductFlow } from '../../../apps/mobile/src/app/orders/add-product/add-product-flow';
export { orderFacts } from '../../../apps/mobile/src/app/orders/order-actions/order-facts';
export type { OrderFlow } from '../../../apps/mobile/src/app/orders/order-actions/order-flow';
export { createRefundFlow } from '../../../apps/mobile/src/app/orders/refund/refund-flow';
export { createAmountSplitFlow } from '../../../apps/mobile/src/app/orders/split-checks/by-amount/amount-split-flow';
export { createItemSplitFlow } from '../../../apps/mobile/src/app/orders/split-checks/by-item/item-split-flow';
export { isAuthorized } from '../../../apps/mobile/src/app/workday/register-access';

export type RunningApp = Awaited<ReturnType<typeof startApp>>;

/** What the owner does once: the sign-in, the choice of register, and a receipt after every sale. */
export async function setUpDevice(kind: BusinessKind): Promise<void> {
  const { tenant, email, password } = testAccount('ready', kind);
  await sessionRepository.saveTenantSlug(tenant);
  const token = bearerTokenOf(await cashierApi.auth.loginWithPassword(email, password));
  await authStore.setAuth(token, tenant);
  await sessionRepository.fetchProfile();
  const businessType = kind === 'dispensary' ? 'cannabis' : 'restaurant';
  authStore.setProfile({ id: 1, name: 'Olivia Owner', role: 'OWNER', storeId: 1, businessType });
  await authStore.setStoreId(1);

  const workspace = createWorkspaceSetupFlow();
  const stop = workspace.start();
  while (workspace.getState().loading) await pause(100);
  await workspace.chooseCashier(2);
  await workspace.chooseStation(1);
  await workspace.openRegister();
  stop();
  const { error } = workspace.getState();
  if (error) throw new Error(error);

  const { TCP_HOST, TCP_PORT, AUTO_PRINT, OPEN_DRAWER_CASH } = PRINTER_SETTING_KEYS;
  const settings = { [TCP_HOST]: '192.168.1.50', [TCP_PORT]: '9100', [AUTO_PRINT]: '1', [OPEN_DRAWER_CASH]: '1' };
  for (const [key, value] of Object.entries(settings)) await device.storage.setItem(key, value);
}

/** Starts what the app's views start on the way to the register, in their order. */
export async function startApp() {
  await loadStoredOwner();
  await primeDeviceIdentity();
  createConnectivityWatch().start();

  const database = createDeviceDatabase(getActiveOfflineRuntimeScope());
  await database.open();
  const { ready, db } = database.getState();
  if (!ready) throw new Error("The device's database did not open.");
  const terminal = createTerminalBoot();
  terminal.start();
  terminal.setDatabase(ready, db);
  startSyncSchedule([synchronizeNativeCash, synchronizeNativeCards]);
  syncProcessor.connectPayments(refuseNewTotalOfPaidOrder);

  const gate = createWorkdayGate({ invalidate: () => undefined });
  gate.start();
  gate.setEnabled(true);

  const core = createRegisterCore(
    { loginWithTypedPassword, changeAccount: async () => undefined, signOutBlocker: async () => null },
    { isFocused: true },
  );
  const terms = createSaleTerms(core);
  const register = assembleRestaurantPos(core, {
    terms,
    readViewModel: createRestaurantPosViewModel(core, terms),
  });
  register.start();
  startCheckpointMirror(register);
  const offlineWork = createOfflineFirstPos();
  offlineWork.start();

  const onReconnect = (listener: () => void) =>
    connectivityStore.subscribe((_, before) => {
      if (connectivityStore.isConnected() && !(before.networkConnected && before.serverReachable)) listener();
    });
  // The screen is built anew then.
  onReconnect(() => setTimeout(register.resume, 100));

  /** No screen shows it. The books need it to tell whose order is whose. */
  function ticketKey(): string | null {
    const { cart, clientOrderKey } = core.getState().ticket;
    return cart.length > 0 ? clientOrderKey : null;
  }

  return {
    ticketKey,
    openPayments: (openDeclinedOrder: (order: DeclinedOrder) => void) => createPaymentFlow(register, openDeclinedOrder),
    products: core.getVisibleProducts,
    gate,
    register,
    offlineWork,
    deviceWork: createRecoveryFlow(),
    onReconnect,
  };
}
