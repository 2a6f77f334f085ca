import { bearerTokenOf, cashierApi, sessionRepository } from '@brivel/api';
import { authStore, setActiveCashierSession, unlockNativeRegister } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { prepareOfflineCatalog, prepareOfflineOperator } from '@brivel/offline';
import { resetOfflineState, snapshotForTest } from '@brivel/offline/testing';
import { type BusinessKind, CASHIER_PIN, testAccount, type TestService } from '.';

const CASHIER_ID = 2;

/** The offline register in this process, without screens, signed in to a ready account and prepared. */
export async function openOfflineRegister(service: TestService, kind: BusinessKind = 'restaurant') {
  const { tenant, email, password } = testAccount('ready', kind);
  const businessType = kind === 'dispensary' ? 'cannabis' : 'restaurant';
  const business = service.business(tenant);
  testDevice.buildConfig.SERVICE_URL = service.url;

  async function forgetProcess(): Promise<void> {
    resetCoreState();
    await resetOfflineState();
  }
  function takeRegister(): void {
    setActiveCashierSession({ profileId: 1, cashierId: CASHIER_ID, stationId: 1, drawerId: 1 });
    unlockNativeRegister('register', CASHIER_ID);
  }

  await forgetProcess();
  await sessionRepository.saveTenantSlug(tenant);
  const token = bearerTokenOf(await cashierApi.auth.loginWithPassword(email, password));
  await authStore.setAuth(token, tenant);
  authStore.setProfile({ id: 1, name: 'Olivia Owner', role: 'OWNER', storeId: 1, businessType });
  await authStore.setStoreId(1);
  takeRegister();

  const productIds = business.demo().products.map(({ id }) => id);
  const snapshot = snapshotForTest({ businessType, storeId: 1, productIds });
  await prepareOfflineOperator(CASHIER_PIN, { id: CASHIER_ID });
  await prepareOfflineCatalog(snapshot);

  return {
    business,
    snapshot,
    /** Cuts off the ledgers under whatever is running, and starts again from what is stored. */
    async restart(): Promise<void> {
      await forgetProcess();
      testDevice.dialogs.length = 0;
      await authStore.hydrate();
      takeRegister();
    },
  };
}
