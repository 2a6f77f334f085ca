import { WAIT_MS } from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { parseJson, textOf } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { subscribeToDemoLinks } from './demo-links';
import { normalizeMobileDemoExchange } from './exchange-reply';
import { exchangeDemoToken } from './remote-demo';
import { resetMobileDemoSession } from './start-demo';
import { readDemoSession } from './stored-demo';
import { exchangeReply } from './testing/exchange-reply';

const BASE = 'https://demo.test/api/';
const session = normalizeMobileDemoExchange(exchangeReply());

beforeEach(() => {
  resetCoreState();
  testDevice.buildConfig.DEMO_SERVICE_URL = BASE;
});

/** Answers in turn and then repeats its last answer. */
function demoService(...answers: [status: number, body: unknown][]) {
  const requests: { path: string; body: unknown; init?: RequestInit }[] = [];
  testDevice.fetch = async (input, init) => {
    const [status, body] = answers[requests.length] ?? answers.at(-1) ?? [];
    requests.push({ path: textOf(input).replace(BASE, ''), body: parseJson(textOf(init?.body)), init });
    return new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
  };
  return requests;
}

test('an exchanged demo is stored with its token in the secure store only', async () => {
  const requests = demoService([200, exchangeReply()]);
  expect(await exchangeDemoToken('once')).toStrictEqual({
    sessionId: 'remote-1',
    businessType: 'cannabis',
    businessName: 'Brivel Cannabis',
    issuedAt: 1_700_000_000_000,
    expiresAt: 4_000_000_000_000,
    experienceMode: 'guided',
    auth: { tenantName: 'demo_17', accessToken: 'remote-secret', authSessionId: 8 },
    workspace: { storeId: 21, cashierId: 22, stationId: 23, stationType: 'MOBILE', drawerId: 24, drawerStatus: 'OPEN' },
  });
  expect(requests).toMatchObject([
    { path: 'public/demo/sessions/exchange', body: { exchangeToken: 'once' }, init: { credentials: 'omit' } },
  ]);
  expect(await readDemoSession()).toStrictEqual(session);
  expect([...testDevice.stored.values()].join()).not.toContain('remote-secret');
});

test.each([
  [503, { message: 'upstream' }, 'The demo service is not available.'],
  [410, '<html>', 'This demo link is invalid or expired.'],
  [400, { error: 'Already used.' }, 'Already used.'],
  [500, {}, 'Unable to prepare the demo workspace.'],
  [200, exchangeReply({ workspace: { storeId: 1 } }), 'The demo workspace is not ready.'],
  [200, exchangeReply({ businessType: 'retail' }), 'The demo workspace is not ready.'],
  [200, exchangeReply({ drawerStatus: 'locked' }), 'does not have an open cash drawer'],
])('a failed exchange (%i, case %#) says why and stores nothing', async (status, body, message) => {
  demoService([status, body]);
  await expect(exchangeDemoToken('once')).rejects.toThrow(message);
  expect([testDevice.stored.size, testDevice.secrets.size]).toEqual([0, 0]);
});

test('without a demo service nothing is sent', async () => {
  testDevice.buildConfig.DEMO_SERVICE_URL = '';
  const requests = demoService([200, exchangeReply()]);
  await expect(exchangeDemoToken('once')).rejects.toThrow('isolated demo service');
  await expect(resetMobileDemoSession(session)).rejects.toThrow('isolated demo service');
  expect(requests).toEqual([]);
});

test('a reset polls until the new demo is ready and has a token', async () => {
  const wait = vi.fn(async () => undefined);
  const requests = demoService(
    [200, { data: { provisioningToken: 'p' } }],
    [200, { status: 'PENDING', exchangeToken: 'early' }],
    [200, { status: 'READY' }],
    [200, { status: 'READY', exchangeToken: 'fresh' }],
    [200, exchangeReply({ sessionId: 'remote-2' })],
  );
  expect((await resetMobileDemoSession(session, undefined, wait)).sessionId).toBe('remote-2');
  expect(wait.mock.calls).toEqual([[750], [750]]);
  const poll = { path: 'public/demo/access/status', body: { provisioningToken: 'p' } };
  const headers = { Authorization: 'Bearer remote-secret', 'tenant-name': 'demo_17', 'X-Active-Drawer-Id': '24' };
  expect(requests).toMatchObject([
    { path: 'demo/reset', init: { headers } },
    poll,
    poll,
    poll,
    { body: { exchangeToken: 'fresh' } },
  ]);
});

test.each([
  [{}, {}, 'The demo reset did not return a provisioning token.', 1],
  [{ provisioningToken: 'p' }, { status: 'FAILED', failureMessage: 'No capacity.' }, 'No capacity.', 2],
  [{ provisioningToken: 'p' }, { status: 'PENDING' }, 'The demo reset is taking too long.', 161],
])('a reset answered with %j and %j gives up', async (reset, status, message, sent) => {
  const requests = demoService([200, reset], [200, status]);
  await expect(resetMobileDemoSession(session, undefined, async () => undefined)).rejects.toThrow(message);
  expect(requests).toHaveLength(sent);
});

test('a reset that gets no answer ends, so that the demo can be left', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const reset = expect(resetMobileDemoSession(session, () => new Promise(() => undefined))).rejects.toThrow(
    'timed out',
  );
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  await reset;
});

test('the launch link is exchanged once, later demo links each time, and other links never', async () => {
  const requests = demoService([200, exchangeReply()], [410, {}]);
  const [onSession, onError] = [vi.fn(), vi.fn()];
  testDevice.initialLink = 'brivel://demo?from=mail&token=a%2Bb#top';
  subscribeToDemoLinks(onSession, onError)();
  await vi.waitFor(() => expect(onSession).toHaveBeenCalledWith(session));

  const stop = subscribeToDemoLinks(onSession, onError);
  for (const url of ['brivel://demo', 'https://brivel.test/?token=x', 'brivel://demo?exchange=old'])
    testDevice.receiveLink(url);
  stop();
  testDevice.receiveLink('brivel://demo?token=late');
  await vi.waitFor(() => expect(onError).toHaveBeenCalledWith('This demo link is invalid or expired.'));
  expect(requests.map(({ body }) => body)).toEqual([{ exchangeToken: 'a+b' }, { exchangeToken: 'old' }]);
});

test('a link that may not be followed sends and stores nothing', async () => {
  const requests = demoService([200, exchangeReply()]);
  const onSession = vi.fn();
  const mayFollow = vi.fn(async () => false);
  subscribeToDemoLinks(onSession, vi.fn(), mayFollow);
  for (const url of ['brivel://demo', 'brivel://demo?token=x']) testDevice.receiveLink(url);
  await vi.waitFor(() => expect(mayFollow).toHaveBeenCalledOnce());
  expect([requests, onSession.mock.calls, testDevice.stored.size]).toEqual([[], [], 0]);
});
