/*
 * Checks the acting cashier's header, the keeping of the owner's dashboard and the parsing of
 * session cash. The first two look at the requests that reach a scripted service, not at its
 * replies.
 */
import { expect, test } from 'vitest';
import { scriptedService } from '../testing';
import { createReportsDomain, parseCashSalesAmount } from './reports';

const range = { storeId: 3, from: 1, to: 2, timezone: 'America/Denver' };

test('an acting cashier replaces the session’s, even cashier 0', async () => {
  const { client, requests } = scriptedService({}, { tenantName: 'cafe', bearerToken: 'k', cashierId: 7 });
  // Cashier 0 would be lost to a test for truth; null leaves the session's 7.
  for (const actingCashierId of [0, null])
    await createReportsDomain(client).fetchTeamTips({ ...range, actingCashierId });
  expect(requests.map(({ headers }) => headers['x-acting-cashier-id'])).toEqual(['0', '7']);
});

test('the owner’s dashboard is kept for each acting cashier until a fresh one is asked for', async () => {
  const { client, requests } = scriptedService();
  const { fetchOwnerDashboardReport } = createReportsDomain(client);
  const sentSoFar = [];
  // The second call repeats the first and sends nothing; another cashier and `skipCache` each send
  // one more.
  for (const more of [{}, {}, { actingCashierId: 4 }, { skipCache: true }]) {
    await fetchOwnerDashboardReport({ ...range, ...more });
    sentSoFar.push(requests.length);
  }
  expect(sentSoFar).toEqual([1, 1, 2, 3]);
});

// `Number` alone would read '0x10' as 16, '1e999' as Infinity and true as 1.
test.each<[unknown, number]>([
  [12.5, 12.5],
  [' -1.25e1 ', -12.5],
  [{ value: { value: '4' } }, 4],
  ['12 dollars', 0],
  ['0x10', 0],
  ['1e999', 0],
  [[5], 0],
  [true, 0],
  [null, 0],
])('the session’s cash %j is %d', (reply, amount) => expect(parseCashSalesAmount(reply)).toBe(amount));
