import { Endpoint, type OfflineFeePolicy, type OfflineGrant } from '@brivel/api';
import { type Script, scriptAppService } from '@brivel/api/testing';
import { getInstallDeviceId, setActiveCashierSession, unlockNativeRegister } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { nativeCashDatabases } from '../ledgers/ledger-files';
import { prepareOfflineOperator } from '../operator';
import { prepareOfflineCatalog } from '../preparation';
import { snapshotForTest } from './fixtures';

export const ENABLE_OFFLINE = 'I understand — enable offline';
export const CASH_RECEIVED = 'Cash received';

const HOUR_MS = 3_600_000;

export const grantForTest = (fields: Partial<OfflineGrant> = {}): OfflineGrant => ({
  grantId: 'g1',
  authorizationToken: 'grant-token-1',
  expiresAt: Date.now() + HOUR_MS,
  currencyCode: 'usd',
  offlineCardFeePolicy: {
    policyVersion: 'v1',
    maxOfflineAmountCents: 50_000,
    applicationFeeRequired: true,
    platformFeeBps: 100,
    smallOrderThresholdCents: 1000,
    smallFixedCents: 10,
    largeFixedCents: 25,
    surchargeCents: 0,
  },
  ...fields,
});

interface RegisterSetup {
  readonly businessType?: string;
  readonly grant?: Partial<OfflineGrant>;
  readonly cardPolicy?: Partial<OfflineFeePolicy>;
  /** Laid over the replies that the preparation needs. */
  readonly script?: Script;
}

/** A fresh process at store 3, prepared over a scripted service: cashier 7, PIN 123456, station 2, drawer 4. */
export async function openPreparedRegister({ businessType = 'restaurant', ...setup }: RegisterSetup = {}) {
  resetCoreState();
  await nativeCashDatabases.closeAll();
  await signInForTest({ businessType });
  setActiveCashierSession({
    profileId: 12,
    cashierId: 7,
    stationId: 2,
    drawerId: 4,
  });
  unlockNativeRegister('register', 7);

  const service = scriptAppService({
    'POST native-offline-grants': grantForTest(setup.grant),
    [`GET pos/policy?deviceId=${await getInstallDeviceId()}&storeId=3`]: { security: {} },
    [`GET ${Endpoint.PRODUCT_POS_DETAIL(1)}`]: { id: 1 },
    [`GET ${Endpoint.PAYMENT_GATEWAY_STRIPE_LOCATION(3)}`]: [{ id: 'tml_1' }],
    [`GET ${Endpoint.PAYMENT_FEE_OFFLINE_POLICY(3, 'USD')}`]: {
      offlineEnabled: true,
      effectiveFrom: 0,
      expiresAt: Date.now() + HOUR_MS,
      maxOfflineAgeMs: HOUR_MS,
      currency: 'usd',
      maxOfflineAmountCents: 50_000,
      storeId: null,
      policySnapshotId: 'p1',
      ...setup.cardPolicy,
    },
    ...setup.script,
  });
  const snapshot = snapshotForTest({ businessType });
  await prepareOfflineOperator('123456', { id: 7, firstName: 'Cam', lastName: 'Cashier', role: 'CASHIER' });
  await prepareOfflineCatalog(snapshot);
  service.requests.length = 0;
  return { service, snapshot };
}
