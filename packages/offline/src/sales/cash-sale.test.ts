import { ordersRepository } from '@brivel/api';
import { checkoutPayloadForTest } from '@brivel/api/testing';
import {
  beginNativeRegisterOperation,
  lockNativeRegister,
  setActiveCashierSession,
  sha256Namespace,
  unlockNativeRegister,
} from '@brivel/core';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import type { GuestOtherInfo } from '@brivel/records';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  acceptOfflineCash,
  acknowledgeFreshMedicalBalance,
  ensureOfflineEpisode,
  type OfflineCashRequest,
  type OfflineSaleTicket,
  prepareNativeOfflineCard,
  reviewCashIntent,
} from '.';
import {
  CANNABIS_OFFLINE_ACKNOWLEDGEMENT,
  nativeCashRows,
  nativeOfflineReturnBlocker,
  offlineCashLedger,
  RESTAURANT_OFFLINE_ACKNOWLEDGEMENT,
} from '../ledgers';
import { prepareOfflineOperator, readOfflineGrant } from '../operator';
import { offlineBootstrap } from '../preparation';
import {
  answeringDialogs,
  CASH_RECEIVED,
  cashRequest,
  ENABLE_OFFLINE,
  grantForTest,
  openPreparedRegister,
} from '../testing';
import { offlinePaymentOf } from './ticket-payment';

type Answers = Parameters<typeof answeringDialogs>[1][];
const sell = (request: OfflineCashRequest, ...answers: Answers) =>
  answeringDialogs(acceptOfflineCash(request), ...answers);
const enable = () => answeringDialogs(ensureOfflineEpisode(), ENABLE_OFFLINE);
const saleId = (key: string) => `cash-${sha256Namespace(key)}`;
const states = async () => (await nativeCashRows()).map(({ state }) => state);

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));

describe('a restaurant', () => {
  let register: Awaited<ReturnType<typeof openPreparedRegister>>;
  beforeEach(async () => void (register = await openPreparedRegister()));

  test('the intent is stored before the cashier is asked, without credentials, and collected once', async () => {
    const request = cashRequest('pos:1', { payload: checkoutPayloadForTest({ managerOverrideToken: 'secret' }) });
    const row = await sell(request, ENABLE_OFFLINE, async () => {
      expect(await states()).toEqual(['AWAITING_CASH_CONFIRMATION']);
      expect(testDevice.dialogs[0]?.message).toContain(
        'USD 12.50. Confirm only after receiving 20.00 cash and returning 7.50 change.',
      );
      return CASH_RECEIVED;
    });
    expect(row).toMatchObject({ localId: -1, state: 'CASH_COLLECTED' });
    expect(row.sale).toMatchObject({
      clientSaleId: saleId('pos:1'),
      amountCents: 1250,
      grantId: 'g1',
      payload: { clientOrderKey: 'pos:1', currencyCode: 'USD' },
    });
    expect(JSON.stringify(row)).not.toContain('secret');
    expect(await sell(request)).toEqual(row);
    expect(register.service.sent()).toEqual([]);
  });

  test('a declined confirmation blocks other sales, changes and leaving, until the same intent is confirmed', async () => {
    await expect(sell(cashRequest('pos:1'), ENABLE_OFFLINE, 'Cancel')).rejects.toThrow('is saved for review');
    const [intent] = await nativeCashRows();
    await expect(sell(cashRequest('pos:2'))).rejects.toThrow(`pending for ${saleId('pos:1')}.`);
    for (const change of [
      { cashTendered: 13, changeDue: 0.5 },
      { payload: checkoutPayloadForTest({ tableNumber: '4' }) },
    ]) {
      await expect(sell(cashRequest('pos:1', change))).rejects.toThrow('has saved totals and options');
    }
    expect(await nativeOfflineReturnBlocker()).toContain('Review the original cash intent');

    vi.advanceTimersByTime(60_000);
    expect((await sell(cashRequest('pos:1'), CASH_RECEIVED)).sale).toEqual(intent?.sale);
    expect(await nativeOfflineReturnBlocker()).toBeNull();

    const blocker = nativeOfflineReturnBlocker();
    beginNativeRegisterOperation();
    expect(await blocker).toBe('Finish the current payment or order operation first.');
  });

  test('only who took the sale reviews it, at an unlocked register', async () => {
    await expect(sell(cashRequest('pos:1'), ENABLE_OFFLINE, 'Cancel')).rejects.toThrow('is saved for review');
    const review = () => reviewCashIntent(saleId('pos:1'), 'NOT_COLLECTED');
    function signIn(cashierId: number) {
      setActiveCashierSession({ cashierId });
      unlockNativeRegister('register', cashierId);
    }
    lockNativeRegister();
    await expect(review()).rejects.toThrow('Unlock the originating native register');
    signIn(8);
    await expect(review()).rejects.toThrow('Open the originating operator/register');
    signIn(7);
    await review();
    expect(await states()).toEqual(['CANCELLED']);
  });

  test('a guest who changes the order under the cash dialog can still pay it, once', async () => {
    await expect(sell(cashRequest('pos:1'), ENABLE_OFFLINE, 'Cancel')).rejects.toThrow('is saved for review');
    await reviewCashIntent(saleId('pos:1'), 'NOT_COLLECTED');
    expect(await offlinePaymentOf('pos:1')).toBeNull();

    const withSoda = cashRequest('pos:1', { total: 15, changeDue: 5 });
    const row = await sell(withSoda, CASH_RECEIVED);
    expect(row).toMatchObject({ localId: -2, sale: { amountCents: 1500, payload: { clientOrderKey: 'pos:1' } } });
    expect([await sell(withSoda), await offlinePaymentOf('pos:1')]).toEqual([row, 'taken']);
    expect(await states()).toEqual(['CANCELLED', 'CASH_COLLECTED']);
  });

  test('a ticket whose order was made just before a kill is paid neither in cash nor by card offline', async () => {
    register.service.script['POST order/cashier/checkout'] = { id: 57 };
    await ordersRepository.createCashierCheckout({ clientOrderKey: 'pos:1' });
    // The draft that comes back has the key alone.
    const ticket = { clientOrderKey: 'pos:1', latestOrderId: null };
    const byCard = prepareNativeOfflineCard(register.snapshot, ticket, checkoutPayloadForTest(), 1250);
    await expect(byCard).rejects.toThrow('Only a new device-owned ticket');
    await expect(sell(cashRequest('pos:1'))).rejects.toThrow('prior order work');
    await sell(cashRequest('pos:2'), ENABLE_OFFLINE, CASH_RECEIVED);
  });

  test.each<[Partial<OfflineCashRequest>, string]>([
    [{ ticket: { cart: [], latestOrderId: -5 } }, 'prior order work'],
    [{ payload: checkoutPayloadForTest({ id: 9 }) }, 'prior order work'],
    [{ currencyCode: 'EUR' }, 'currency differ'],
    [{ currencyCode: 'usd' }, 'currency is unavailable'],
    [{ changeDue: 7 }, 'must match the immutable order total'],
  ])('nothing is stored for a ticket that may not be sold (%#)', async (fields, message) => {
    await enable();
    await expect(sell(cashRequest('pos:1', fields))).rejects.toThrow(message);
    expect(await states()).toEqual([]);
  });

  test('an answer that comes after a change of drawer records nothing', async () => {
    const afterChange = (drawerId: number, button: string) => () => {
      setActiveCashierSession({ drawerId });
      return button;
    };
    const aborted = { name: 'AbortError' };
    await expect(sell(cashRequest('pos:1'), afterChange(5, ENABLE_OFFLINE))).rejects.toMatchObject(aborted);
    await expect(sell(cashRequest('pos:1'), ENABLE_OFFLINE, afterChange(6, CASH_RECEIVED))).rejects.toMatchObject(
      aborted,
    );
    expect(await states()).toEqual(['AWAITING_CASH_CONFIRMATION']);
  });

  test('no sale starts under a grant that ran out while the acknowledgement stood open', async () => {
    const anHourLater = () => {
      vi.advanceTimersByTime(3_600_000);
      return ENABLE_OFFLINE;
    };
    await expect(sell(cashRequest('pos:1'), anHourLater)).rejects.toThrow('Open this prepared register');
  });

  test('no sale is dated after its grant has run out, on a device whose clock is ahead of the service', async () => {
    vi.spyOn(device.clock, 'now').mockImplementation(() => Date.now() + 1_800_000);
    const grant = Response.json({ data: grantForTest() }, { headers: { Date: new Date().toUTCString() } });
    await openPreparedRegister({ script: { 'POST native-offline-grants': grant } });
    vi.advanceTimersByTime(2_700_000);
    await expect(sell(cashRequest('pos:1'))).rejects.toThrow('Open this prepared register');
  });

  test('an episode needs the operator, a ready register and a yes, and lasts as long as its grant', async () => {
    await expect(answeringDialogs(ensureOfflineEpisode(), 'Cancel')).rejects.toThrow('Offline mode was not enabled.');
    const first = await enable();
    expect(await ensureOfflineEpisode()).toEqual(first);

    register.service.script['POST native-offline-grants'] = grantForTest({ grantId: 'g2' });
    await prepareOfflineOperator('123456', { id: 7 });
    expect(await enable()).toMatchObject({ grantId: 'g2' });

    await offlineBootstrap.clear();
    await expect(ensureOfflineEpisode()).rejects.toThrow('not ready: No bootstrap snapshot saved. Prepare it');
    setActiveCashierSession({ stationId: null });
    await expect(ensureOfflineEpisode()).rejects.toThrow('Open this prepared register');
  });

  test.each([
    ['https://pos.test/', 59, null],
    ['https://pos.test/', 60, 'are 1 hour old.'],
    ['https://pos.test/', 200, 'are 3 hours old.'],
    ['', 200, null],
  ])('with the main app at "%s" and prices from %d minutes ago, the question says %j', async (url, minutes, age) => {
    testDevice.buildConfig.WEB_APP_URL = url;
    await openPreparedRegister({ grant: { expiresAt: Date.now() + 86_400_000 } });
    vi.advanceTimersByTime(minutes * 60_000);
    let asked = '';
    await answeringDialogs(ensureOfflineEpisode(), () => {
      asked = testDevice.dialogs[0]?.message ?? '';
      return ENABLE_OFFLINE;
    });
    expect(asked.split('\n\n')).toEqual([
      RESTAURANT_OFFLINE_ACKNOWLEDGEMENT,
      ...(age ? [`The prices on this device ${age}`] : []),
    ]);
  });

  test('no episode begins before its grant is kept for the uploads', async () => {
    if (device.secrets) vi.spyOn(device.secrets, 'setItem').mockRejectedValueOnce(new Error('Keystore locked.'));
    await expect(enable()).rejects.toThrow('Keystore locked.');
    expect(await readOfflineGrant((await enable()).grantId)).toMatchObject({ authorizationToken: 'grant-token-1' });
  });
});

describe('a dispensary', () => {
  beforeEach(() => openPreparedRegister({ businessType: 'CANNABIS' }));

  /** Seven grams of flower for a patient with ten units left. */
  function patientTicket(info: GuestOtherInfo = {}): OfflineSaleTicket {
    const userOtherInfoModel = {
      mmjStateIDNumber: ' M1 ',
      mmjStateIDExpDate: 4_102_444_800,
      medicalCardValidationStatus: 'valid',
      medicalBalanceAuthoritative: true,
      medicalUnitsRemaining: 10,
      ...info,
    };
    const productCannabisModel = { type: 'Flower', barcodeId: 'B7', cannabisQuantity: 3.5, uom: 'g' };
    return {
      cannabisSaleMode: 'MEDICAL',
      cart: [
        {
          lineId: 'a',
          productId: 1,
          categoryId: 1,
          name: 'Gelato',
          quantity: 2,
          lineType: 'product',
          unitPrice: 6.25,
          basePrice: 6.25,
          adultUseUnitPrice: 6.25,
          medicalUnitPrice: 6.25,
          productCannabisModel,
        },
      ],
      selectedGuest: {
        id: 5,
        displayName: 'Ana',
        loyaltyPoints: null,
        rawGuest: { id: 5, password: 'secret', dateOfBirth: '1990-01-01', userOtherInfoModel },
      },
    };
  }

  test('a medical sale holds its units until a fresh balance counts it', async () => {
    const ticket = patientTicket();
    const acknowledge = () => {
      expect(testDevice.dialogs[0]?.message).toBe(CANNABIS_OFFLINE_ACKNOWLEDGEMENT);
      return ENABLE_OFFLINE;
    };
    const { sale } = await sell(cashRequest('pos:1', { ticket }), acknowledge, CASH_RECEIVED);
    expect(sale.evidence).toMatchObject({
      saleMode: 'MEDICAL',
      customerId: 5,
      medicalCardId: 'M1',
      medicalCardExpiresAt: '2100-01-01T00:00:00.000Z',
      medicalUnits: 7,
      cachedRemainingUnits: 10,
      balanceAuthoritative: false,
    });
    expect(JSON.stringify(sale)).not.toContain('secret');
    await expect(sell(cashRequest('pos:2', { ticket }))).rejects.toThrow('exceeds the cached medical balance');

    const { clientSaleId } = sale;
    const receipt = { clientSaleId, financialStatus: 'CASH_RECORDED', revision: 1, complianceStatus: 'ACCEPTED' };
    await (await offlineCashLedger()).recordReceipt(clientSaleId, receipt);
    const fresh = { medicalBalanceCheckedAt: Date.now() };
    await acknowledgeFreshMedicalBalance(patientTicket({ ...fresh, medicalBalanceAuthoritative: false }));
    await expect(sell(cashRequest('pos:2', { ticket }))).rejects.toThrow('exceeds the cached medical balance');
    await acknowledgeFreshMedicalBalance(patientTicket(fresh));
    await sell(cashRequest('pos:2', { ticket }), CASH_RECEIVED);
  });

  test('an order that the state may have heard of is not to be rung up again', async () => {
    const ticket = { ...patientTicket(), latestOrderId: 44 };
    await expect(sell(cashRequest('pos:1', { ticket }))).rejects.toThrow(/before taking another payment\.$/);
  });

  test('what the state’s rules refuse is not sold', async () => {
    const ticket = patientTicket({ medicalCardValidationStatus: 'invalid' });
    await expect(sell(cashRequest('pos:1', { ticket }), ENABLE_OFFLINE)).rejects.toThrow(/card/i);
    expect(await states()).toEqual([]);
  });
});
