import { beforeEach, expect, test, vi } from 'vitest';
import {
  clearLocalDemoSession,
  createLocalDemoSession,
  isLocalDemoEmail,
  localDemoEntryPath,
  localDemoStorageKey,
  parseLocalDemoSession,
  resetLocalDemoSession,
  startLocalDemoSession,
  subscribeLocalDemoSession,
} from '.';

beforeEach(clearLocalDemoSession);

test('the token reads like the service’s but is marked as local', () => {
  vi.useFakeTimers({ now: 1_700_000_000_999 });
  const [header, claims, signature] = createLocalDemoSession('cannabis').accessToken.split('.');
  const encoded = (json: string) => Buffer.from(json).toString('base64url');
  expect(header).toBe(encoded('{"alg":"NONE","typ":"JWT","localDemo":true}'));
  expect(claims).toBe(
    encoded(
      '{"sub":"cannabis@brivel.test","aud":"local_demo_cannabis_brivel","roles":["OWNER","ADMIN","MANAGER","CASHIER"],' +
        '"userId":1,"profileId":1,"storeId":1,"businessType":"CANNABIS","demoLocal":true,"iat":1700000000,"exp":4102444800}',
    ),
  );
  expect(signature).toBe('local-only');
  expect(() => createLocalDemoSession('Cannabis')).toThrow('Choose a supported demo business.');
});

test('a reset moves to fresh storage keys even within one millisecond, and leaving brings the real ones back', () => {
  vi.useFakeTimers({ now: 5000 });
  const listener = vi.fn();
  subscribeLocalDemoSession(listener);
  subscribeLocalDemoSession(listener);
  expect(resetLocalDemoSession()).toBeNull();
  startLocalDemoSession('restaurant');
  resetLocalDemoSession();
  expect(localDemoStorageKey('tenant')).toBe('brivel_local_demo:local-demo-restaurant-5000-2:tenant');
  clearLocalDemoSession();
  expect(localDemoStorageKey('tenant')).toBe('tenant');
  expect(listener).toHaveBeenCalledTimes(3);
});

test('a stored session comes back as it was, unless it holds a real token or tenant', () => {
  const session = createLocalDemoSession('restaurant');
  expect(parseLocalDemoSession({ ...session })).toEqual(session);
  expect(parseLocalDemoSession({ ...session, accessToken: 'a.b.c' })).toBeNull();
  expect(parseLocalDemoSession({ ...session, tenantName: 'acme' })).toBeNull();
});

test('the demo addresses are recognised however they are typed', () => {
  expect([' Demo@Brivel.test', 'cannabis@brivel.test', 'jo@brivel.test', null].map(isLocalDemoEmail)).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(localDemoEntryPath('CANNABIS@brivel.test ')).toBe('/demo/local?business=cannabis');
});
