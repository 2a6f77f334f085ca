import type { OfflineFeePolicy } from '@brivel/api';
import { checkoutPayloadForTest, inTurn } from '@brivel/api/testing';
import { getActiveOfflineRuntimeScope, offlineStorage } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { expect, test, vi } from 'vitest';
import { ensureOfflineEpisode, offlinePaymentOf, prepareNativeOfflineCard } from '.';
import {
  acceptNativeCard,
  beginNativeCard,
  forwardNativeCard,
  mayReleasePreparedCardDraft,
  nativeCardLedger,
  type NativeCardRow,
  nativeCardRows,
  nativeOfflineReturnBlocker,
  openNativeCardRows,
  releaseNativeCard,
} from '../ledgers';
import { prepareOfflineOperator, readOfflineGrant } from '../operator';
import { synchronizeNativeCards } from '../sync';
import { answeringDialogs, ENABLE_OFFLINE, openPreparedRegister, snapshotForTest } from '../testing';
import { grantForTest } from '../testing/prepared-register';

const payload = checkoutPayloadForTest({ saleAuthorizationToken: 'secret' });

async function openOffline(setup?: Parameters<typeof openPreparedRegister>[0]) {
  const { service } = await openPreparedRegister(setup);
  await answeringDialogs(ensureOfflineEpisode(), ENABLE_OFFLINE);
  return service;
}

const prepare = (clientOrderKey: string, cents = 1250, latestOrderId: number | null = null) =>
  prepareNativeOfflineCard(snapshotForTest(), { clientOrderKey, latestOrderId }, payload, cents);

async function storeOnReader(key: string, cents?: number): Promise<NativeCardRow> {
  const { row } = await prepare(key, cents);
  await beginNativeCard(row.intent.id);
  await acceptNativeCard(row.intent.id, 'reader-local-id', true);
  return row;
}

const forward = ({ intent }: NativeCardRow, id: string) =>
  forwardNativeCard({ id, metadata: { brivel_offline_correlation_id: intent.correlationId } });

test('a ticket keeps its one intent, and once the reader has started it is never charged again', async () => {
  await openOffline();
  const { row, locationId } = await prepare('pos:1');
  expect([row.localId, locationId]).toEqual([-1_000_000_001, 'tml_1']);
  expect(JSON.stringify(row)).not.toContain('secret');
  expect((await prepare('pos:1', 1250, row.localId)).row).toEqual(row);
  await expect(prepare('pos:1', 1300)).rejects.toThrow('different original totals');
  await expect(prepare('pos:1', 1250, row.localId - 1)).rejects.toThrow('already started');
  await expect(prepare('pos:2', 1250, 44)).rejects.toThrow('Only a new device-owned ticket');
  await expect((await nativeCardLedger()).prepare({ ...row.intent, capturedAt: 1 })).rejects.toThrow('immutable');
  await expect(acceptNativeCard(row.intent.id, 'pi_1', true)).rejects.toThrow('not durably started');
  expect(await mayReleasePreparedCardDraft(row.localId)).toBe(true);
  expect([await offlinePaymentOf('pos:1'), await openNativeCardRows()]).toEqual([null, []]);

  const starts = await Promise.allSettled([beginNativeCard(row.intent.id), beginNativeCard(row.intent.id)]);
  expect(starts.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  expect(await openNativeCardRows()).toMatchObject([{ state: 'COLLECTING' }]);
  expect(await mayReleasePreparedCardDraft(row.localId)).toBe(false);
  expect(await offlinePaymentOf('pos:1')).toBe('unresolved');
  await expect(prepare('pos:2')).rejects.toThrow('unresolved outcome');
  expect(await nativeOfflineReturnBlocker()).toContain('do not charge again');

  await acceptNativeCard(row.intent.id, null, true);
  expect(await offlinePaymentOf('pos:1')).toBe('taken');
  await expect(prepare('pos:1')).rejects.toThrow('already started');
  expect(await nativeOfflineReturnBlocker()).toBeNull();
});

test('fees follow the grant’s terms, and the device’s own limits hold above the policy', async () => {
  await openOffline();
  expect((await prepare('a', 999)).applicationFeeCents).toBe(20);
  expect((await prepare('b', 1000)).applicationFeeCents).toBe(35);
  await expect(prepare('c', 5)).rejects.toThrow('Invalid prepared Stripe fee terms.');
  await expect(prepare('c', 10_001)).rejects.toThrow('does not allow this amount');

  for (let sale = 0; sale < 10; sale++) await storeOnReader(`pos:${sale}`, sale ? 10_000 : 4000);
  await expect(prepare('c', 6001)).rejects.toThrow('exposure limit');
  await prepare('c', 6000);
});

test('a stored card that Stripe declines frees its room and its ticket, and stays to be seen', async () => {
  await openOffline();
  const rows = [];
  for (let sale = 0; sale < 10; sale++) rows.push(await storeOnReader(`pos:${sale}`, 10_000));
  await expect(prepare('next')).rejects.toThrow('exposure limit');
  const [row] = rows;
  if (!row) throw new Error('Nothing was sold.');
  const metadata = { brivel_offline_correlation_id: row.intent.correlationId };
  await forwardNativeCard({ id: 'pi_1', metadata }, 'Insufficient funds.');
  await prepare('next');
  expect([await offlinePaymentOf('pos:0'), await offlinePaymentOf('pos:1')]).toEqual([null, 'taken']);
  expect(await openNativeCardRows()).toContainEqual(
    expect.objectContaining({ localId: row.localId, state: 'DECLINED', error: 'Insufficient funds.' }),
  );
});

test('a card that the reader turned down frees its ticket, and counts all the same once Stripe has its money', async () => {
  await openOffline();
  const { row } = await prepare('pos:1');
  await beginNativeCard(row.intent.id);
  await releaseNativeCard(row.intent.id);
  expect([await offlinePaymentOf('pos:1'), await nativeOfflineReturnBlocker()]).toEqual([null, null]);
  expect((await prepare('pos:1', 1250, row.localId)).row).toEqual(row);
  const metadata = { brivel_offline_correlation_id: row.intent.correlationId };
  await forwardNativeCard({ id: 'reader-local-id', stripeId: 'pi_1', metadata });
  expect(await openNativeCardRows()).toMatchObject([{ state: 'FORWARDED', paymentIntentId: 'pi_1' }]);
});

test('a reused intent is charged with its own fee, whatever a newer grant says', async () => {
  const service = await openOffline();
  await prepare('a', 1000);
  const terms = grantForTest().offlineCardFeePolicy;
  service.script['POST native-offline-grants'] = grantForTest({
    grantId: 'g2',
    offlineCardFeePolicy: terms && { ...terms, surchargeCents: 50 },
  });
  await prepareOfflineOperator('123456', { id: 7 });
  await answeringDialogs(ensureOfflineEpisode(), ENABLE_OFFLINE);
  expect((await prepare('a', 1000)).applicationFeeCents).toBe(35);
  expect((await prepare('b', 1000)).applicationFeeCents).toBe(85);
});

test('a card that is prepared while a late grant arrives can be uploaded', async () => {
  const { service } = await openPreparedRegister();
  service.script['POST native-offline-grants'] = grantForTest({ grantId: 'g2' });
  vi.spyOn(offlineStorage, 'get').mockImplementationOnce(async (...key) => {
    await prepareOfflineOperator('123456', { id: 7 });
    return offlineStorage.get(...key);
  });
  const { row } = await answeringDialogs(prepare('pos:1'), ENABLE_OFFLINE);
  expect(await readOfflineGrant(row.intent.evidence.grantId)).toMatchObject({ grantId: 'g2' });
});

test.each<Partial<OfflineFeePolicy>>([
  { offlineEnabled: false },
  { expiresAt: 1_000_100 },
  { effectiveFrom: 1_000_101 },
  { maxOfflineAgeMs: 99 },
  { currency: 'eur' },
  { maxOfflineAmountCents: 1249 },
  { maxOfflineAmountCents: undefined },
])('a policy with %o takes no card', async (cardPolicy) => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1_000_000 });
  await openOffline({ cardPolicy });
  vi.advanceTimersByTime(100);
  await expect(prepare('pos:1')).rejects.toThrow('missing, expired, or does not allow this amount');
});

test('a dispensary takes no card, nor does a grant without fee terms', async () => {
  await openOffline({ grant: { offlineCardFeePolicy: null } });
  await expect(prepare('pos:1')).rejects.toThrow('does not contain current Stripe fee terms');
  const dispensary = snapshotForTest({ businessType: 'Cannabis' });
  await expect(prepareNativeOfflineCard(dispensary, { clientOrderKey: 'k' }, payload, 100)).rejects.toThrow(
    'Cannabis does not',
  );
});

test('a forwarded payment finds its ledger under another sign-in, and a late word of the reader undoes nothing', async () => {
  await openOffline();
  const scope = getActiveOfflineRuntimeScope();
  const row = await storeOnReader('pos:1');
  const ledger = await nativeCardLedger();
  await ledger.reconciled(row.intent.id, 90);
  await forward(row, 'reader-local-id');
  expect(await ledger.list()).toMatchObject([{ state: 'STORED', paymentIntentId: null, orderId: null }]);

  await signInForTest({ id: 13 });
  await forward(row, 'pi_1');
  await acceptNativeCard(row.intent.id, null, true, scope);
  await expect(forward(row, 'pi_2')).rejects.toThrow('Conflicting Stripe payment identity');
  expect(await ledger.list()).toMatchObject([{ state: 'FORWARDED', paymentIntentId: 'pi_1' }]);
  expect(await nativeCardRows()).toEqual([]);
});

test('only a recorded card closes its row; the others keep their error and are sent again', async () => {
  const service = await openOffline();
  service.script['POST native-offline-card-sales'] = inTurn(
    { financialStatus: 'REVIEW', orderId: 5, lastErrorCode: 'AMOUNT_MISMATCH' },
    { financialStatus: 'CARD_RECORDED', orderId: 0 },
    { financialStatus: 'CARD_RECORDED', orderId: 90 },
  );
  for (const number of [1, 2, 3]) await forward(await storeOnReader(`pos:${number}`), `pi_${number}`);
  await storeOnReader('pos:4');

  await Promise.all([synchronizeNativeCards(), synchronizeNativeCards()]);
  expect(await nativeCardRows()).toMatchObject([
    { state: 'FORWARDED', error: 'AMOUNT_MISMATCH' },
    { state: 'FORWARDED', error: 'The captured card requires server review. Do not collect payment again.' },
    { state: 'RECONCILED', orderId: 90 },
    { state: 'STORED' },
  ]);
  await synchronizeNativeCards();
  const uploads = service.requests.filter(({ path }) => path === 'native-offline-card-sales');
  expect(uploads.map(({ headers }) => headers['x-idempotency-key'])).toEqual([
    'pos:1',
    'pos:2',
    'pos:3',
    'pos:1',
    'pos:2',
  ]);
  expect((await nativeCardRows()).map(({ error }) => error)).toEqual([null, null, null, null]);
});
