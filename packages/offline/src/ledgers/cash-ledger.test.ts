import type { NativeCashSale, OfflineEpisode } from '@brivel/api';
import { device, type SqlDatabase } from '@brivel/device';
import { beforeEach, expect, test, vi } from 'vitest';
import { buildCashIntent } from '../sales/cash-intent';
import { cashRequest } from '../testing';
import { createNativeCashLedger, type NativeCashLedger } from './cash-ledger';
import { createLedgerFiles } from './ledger-files';

const seller = { deviceId: 'd', storeId: 3, cashierId: 7, stationId: null, businessType: 'restaurant' };
const episode: OfflineEpisode = {
  ...seller,
  activationId: 'e1',
  grantId: 'g',
  acknowledgementVersion: 1,
  acknowledgedAt: 5,
};
const template = buildCashIntent(cashRequest('pos:1'), episode).sale;
const sale = (clientSaleId: string): NativeCashSale => ({ ...template, clientSaleId });
const holding = (units: number) => ({ subject: 'ana', units, cachedRemaining: 5, checkedAt: 0 });

let database: SqlDatabase;
let ledger: NativeCashLedger;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  ({ database, cash: ledger } = await createLedgerFiles().open({ key: 'scope', ownerKey: 'jo' }));
});

async function collect(id: string): Promise<void> {
  await ledger.prepare(sale(id));
  await ledger.confirm(id);
}

const receive = (clientSaleId: string, revision: number, complianceStatus: string) =>
  ledger.recordReceipt(clientSaleId, { clientSaleId, financialStatus: 'CASH_RECORDED', revision, complianceStatus });
const due = async () => (await ledger.pending()).map(({ localId }) => -localId);
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index);

test('an intent is stored once, never changes, and belongs to its owner', async () => {
  const [first, again] = await Promise.all([
    ledger.prepare(sale('a'), holding(3)),
    ledger.prepare(sale('a'), holding(3)),
  ]);
  expect(first).toEqual({
    localId: -1,
    sale: sale('a'),
    state: 'AWAITING_CASH_CONFIRMATION',
    receipt: null,
    error: null,
  });
  expect(again).toEqual(first);
  await expect(ledger.prepare({ ...sale('a'), capturedAt: 1 })).rejects.toThrow('different immutable sale details');

  const stranger = createNativeCashLedger(database, 'sam');
  await expect(stranger.prepare(sale('a'))).rejects.toThrow('another register owner');
  await expect(stranger.confirm('a')).rejects.toThrow('not found for this register');
  expect(await stranger.list()).toEqual([]);
});

test('of a confirmation and a cancellation at once, the first holds for good', async () => {
  await ledger.prepare(sale('a'));
  await ledger.prepare(sale('b'));
  const outcomes = await Promise.allSettled([
    ledger.confirm('a'),
    ledger.cancel('a'),
    ledger.cancel('b'),
    ledger.confirm('b'),
    ledger.confirm('a'),
  ]);
  expect(outcomes.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled', 'rejected', 'fulfilled']);
  expect((await ledger.list()).map(({ state }) => state)).toEqual(['CASH_COLLECTED', 'CANCELLED']);
});

test('sales at the same time never hold more units than the balance; a cancelled one gives its units back', async () => {
  const attempts = [2.5, 1, 1.6, 1.5].map((units, index) => ledger.prepare(sale(`s${index}`), holding(units)));
  expect((await Promise.allSettled(attempts)).map(({ status }) => status === 'fulfilled')).toEqual([
    true,
    true,
    false,
    true,
  ]);
  expect(await ledger.find('s2')).toBeNull();
  await expect(ledger.prepare(sale('x'), holding(NaN))).rejects.toThrow('Invalid medical reservation.');

  await ledger.cancel('s0');
  await ledger.prepare(sale('s2'), holding(1.6));
});

test.each(['ACCEPTED', 'VOIDED'])(
  'units stay held until a balance that was read after their sale was %s',
  async (last) => {
    await ledger.prepare(sale('a'), holding(5));
    await ledger.confirm('a');
    const tryAfterBalanceAt = async (time: number) => {
      await ledger.acknowledgeFreshBalance('ana', time);
      return ledger.prepare(sale('b'), holding(1));
    };

    await receive('a', 1, 'PENDING');
    await expect(tryAfterBalanceAt(Date.now())).rejects.toThrow('exceeds the cached medical balance');
    await receive('a', 2, 'REJECTED');
    await expect(tryAfterBalanceAt(Date.now())).rejects.toThrow('exceeds the cached medical balance');
    await receive('a', 3, last);
    await expect(tryAfterBalanceAt(Date.now() - 1)).rejects.toThrow('exceeds the cached medical balance');
    await expect(tryAfterBalanceAt(Date.now() + 5001)).rejects.toThrow('Invalid authoritative balance checkpoint.');
    await tryAfterBalanceAt(Date.now());
  },
);

test('a sale is due until a receipt ends the watch, 30 s after each failure or newer receipt', async () => {
  await ledger.prepare(sale('unconfirmed'));
  await collect('a');
  for (const reply of [null, { clientSaleId: 'b', financialStatus: 'CASH_RECORDED' }, { clientSaleId: 'a' }]) {
    await expect(ledger.recordReceipt('a', reply)).rejects.toThrow('did not acknowledge');
  }
  for (const step of [() => ledger.failed('a', 'Down.'), () => receive('a', 2, 'REJECTED')]) {
    await step();
    vi.advanceTimersByTime(29_999);
    expect(await due()).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(await due()).toEqual([2]);
  }
  await receive('a', 2, 'ACCEPTED');
  expect(await ledger.pending()).toMatchObject([{ error: null, receipt: { complianceStatus: 'REJECTED' } }]);
  await receive('a', 3, 'ACCEPTED');
  vi.advanceTimersByTime(60_000);
  expect(await due()).toEqual([]);
});

test('a clock that is set back puts no upload off until that hour returns', async () => {
  await collect('a');
  await ledger.failed('a', 'Down.');
  await collect('b');
  await receive('b', 1, 'PENDING');
  vi.setSystemTime(Date.now() - 86_400_000);
  expect(await due()).toEqual([1, 2]);
});

test('sales under review hold up no upload, and are all asked about in turn', async () => {
  for (const number of range(1, 33)) await collect(`s${number}`);
  expect(await due()).toEqual(range(1, 25));

  for (const number of range(1, 30)) await receive(`s${number}`, 1, 'REVIEW_REQUIRED');
  vi.advanceTimersByTime(30_000);
  expect(await due()).toEqual([...range(1, 22), 31, 32, 33]);
  expect(await due()).toEqual([...range(1, 14), ...range(23, 33)]);
  expect(await due()).toEqual([...range(1, 6), ...range(15, 33)]);
});

test('sales that the service keeps refusing hold up no later one', async () => {
  for (const number of range(1, 26)) await collect(`s${number}`);
  for (const number of range(1, 25)) await ledger.failed(`s${number}`, 'Refused.');
  vi.advanceTimersByTime(30_000);
  expect(await due()).toEqual([...range(1, 24), 26]);
});

test('the newest open episode is in force, and a closed one is still uploaded', async () => {
  const second = { ...episode, activationId: 'e0' };
  await ledger.activate(episode);
  await ledger.activate(second);
  await expect(ledger.activate({ ...episode, cashierId: 8 })).rejects.toThrow('identity conflict');
  expect(await ledger.episode()).toEqual(second);

  await ledger.acknowledgeEpisode('e1');
  await ledger.closeEpisode();
  await ledger.activate(episode);
  expect([await ledger.episode(), await ledger.pendingEpisodes()]).toEqual([null, [second]]);
});

test('a file is opened once and only for an owner; an opening that failed is not remembered', async () => {
  const files = createLedgerFiles();
  const scope = { key: 'other', ownerKey: 'sam' };
  await expect(files.open({ key: 'demo:1' })).rejects.toThrow('no verified owner');
  vi.spyOn(device.sqlite, 'open').mockRejectedValueOnce(new Error('Disk full.'));
  await expect(files.open(scope)).rejects.toThrow('Disk full.');
  vi.spyOn(device.sqlite, 'open').mockRejectedValueOnce(new Error('Error code 26: file is not a database'));
  await expect(files.open(scope)).rejects.toThrow('Keep the app installed and contact support.');
  const [one, other] = await Promise.all([files.open(scope), files.open(scope)]);
  expect(one).toBe(other);
});
