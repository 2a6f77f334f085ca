import { WAIT_MS } from '@brivel/api';
import { failure, heldReply, scriptAppService, type Script } from '@brivel/api/testing';
import { authStore, connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  deleteMobileScaleConfig,
  loadMobileScaleConfig,
  type MobileScaleConfig,
  normalizeMobileScaleConfig,
  saveMobileScaleConfig,
} from './scale-config';

const KEY = 'brivel:scale:v1:acme:12:3';
const STORED = { configured: true, storeId: '12', host: '10.0.0.9', model: 'AND_FX_1200IN' };
const answer = (method: string, reply: Script[string]) => scriptAppService({ [`${method} scale/station/3`]: reply });

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test.each([
  [null, { configured: false, host: '', port: 9761, name: 'Ohaus Scout SJX1502N-E', lockMode: true }],
  [
    { configured: true, host: ' ', lockMode: false },
    { configured: false, lockMode: false },
  ],
  [
    { ...STORED, port: 0, lockMode: 'false' },
    { configured: true, port: 10001, storeId: 12, lockMode: true },
  ],
  [
    { model: 'XYZ', host: ' scale ', port: '80' },
    { model: 'OHAUS_SCOUT_SJX1502NE', host: 'scale', port: 80 },
  ],
])('the record %j', (record, config) => expect(normalizeMobileScaleConfig(record, 12, 3)).toMatchObject(config));

test("the device's copy serves while the service can't, but only its own business", async () => {
  answer('GET', STORED);
  const config = await loadMobileScaleConfig(12, 3);
  answer('GET', failure(403, 'Not now.'));
  expect(await loadMobileScaleConfig(12, 3)).toEqual(config);
  authStore.setState({ tenantSlug: 'other' });
  await expect(loadMobileScaleConfig(12, 3)).rejects.toThrow('Not now.');
});

test.each([
  ['is out of reach', false, 200],
  ['is slow', true, WAIT_MS.optional],
])("a weighed sale soon gets the device's copy while the service %s", async (_, isConnected, patienceMs) => {
  answer('GET', STORED);
  await loadMobileScaleConfig(12, 3);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Past what the client keeps.
  vi.setSystemTime(Date.now() + 60_000);
  const slow = heldReply();
  answer('GET', slow.reply);
  connectivityStore.setNetworkConnected(isConnected);

  const hosts: string[] = [];
  const use = ({ host }: MobileScaleConfig) => void hosts.push(host);
  void loadMobileScaleConfig(12, 3, use).then(use);
  await vi.advanceTimersByTimeAsync(patienceMs);
  expect(hosts).toEqual(['10.0.0.9']);
  await slow.release({ ...STORED, host: 'moved' });
  expect(hosts).toEqual(['10.0.0.9', 'moved']);
  expect(await device.storage.getItem(KEY)).toContain('moved');
});

test.each([
  [{ ...STORED, storeId: 13 }, 'different location'],
  [null, 'No scale configuration'],
  [{ message: 'Session expired' }, 'No scale configuration'],
])('the reply %j fails, and neither uses nor replaces the copy', async (reply, message) => {
  await device.storage.setItem(KEY, '{}');
  answer('GET', reply);
  await expect(loadMobileScaleConfig(12, 3)).rejects.toThrow(message);
  expect(await device.storage.getItem(KEY)).toBe('{}');
});

test('the copy follows only what the service has accepted', async () => {
  const config = normalizeMobileScaleConfig(STORED, 12, 3);
  const service = answer('PUT', { ...STORED, name: 'Front' });
  await saveMobileScaleConfig(config);
  expect(service.requests[0]?.body).toEqual(config);

  answer('DELETE', failure(403, 'Not now.'));
  await expect(deleteMobileScaleConfig(12, 3)).rejects.toThrow('Not now.');
  expect(await device.storage.getItem(KEY)).toContain('"name":"Front"');
  answer('DELETE', null);
  await deleteMobileScaleConfig(12, 3);
  expect(await device.storage.getItem(KEY)).toBeNull();
});

test.each([null, '', { ok: true }])('a save that is answered %j keeps what was sent', async (reply) => {
  const config = normalizeMobileScaleConfig(STORED, 12, 3);
  answer('PUT', reply);
  expect(await saveMobileScaleConfig(config)).toEqual(config);
  expect(await device.storage.getItem(KEY)).toBe(JSON.stringify(config));
});
