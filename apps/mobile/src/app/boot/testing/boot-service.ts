import { scriptedFetch, type Script } from '@brivel/api/testing';
import { apiRuntimeConfig } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { onTestFinished } from 'vitest';

export const OWNER_STATUS = 'GET user/owner-setup';
export const PROFILE = 'GET user/profile';
export const ACTIVE_POLICY = 'GET legal/policies/active?locale=en-US';
export const ACCEPTANCE = 'GET legal/policies/acceptance-status?locale=en-US';

/** Puts a business that has passed every step behind the app's own client; `changes` take it back to one. */
export function serveBusiness(changes: Script = {}) {
  const script: Script = {
    'GET store': [{ id: 3, storeName: 'Plaza' }],
    'GET account-settings': { businessType: 'restaurant' },
    'GET tenant-access/status': { onboardingComplete: true },
    'GET tenant-access/status?storeId=3': { onboardingComplete: true },
    [OWNER_STATUS]: { required: false, userId: 12 },
    [ACTIVE_POLICY]: { bundleVersion: 'v2', sections: [] },
    [ACCEPTANCE]: { accepted: true, currentBundleVersion: 'v2' },
    ...changes,
  };
  const service = scriptedFetch(script, apiRuntimeConfig.baseUrl);
  testDevice.fetch = service.fetch;
  const bodiesOf = (call: string) =>
    service.requests.filter(({ method, path }) => `${method} ${path}` === call).map(({ body }) => body);
  return { ...service, bodiesOf };
}

/** A reply that the test lets go when it chooses. */
export function heldReply() {
  const waiting: ((answer: unknown) => void)[] = [];
  return {
    reply: () => new Promise((resolve) => waiting.push(resolve)),
    async release(answer?: unknown): Promise<void> {
      if (waiting.length === 0) throw new Error('Nothing has asked for the held reply.');
      for (const resolve of waiting.splice(0)) resolve(answer);
      await settle();
    },
  };
}

/** Lets everything run that isn't held. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 10; turn++) await new Promise((resolve) => setTimeout(resolve));
}

/** Starts a flow as its view would; `leave` takes the view away. */
export async function shown<Flow extends { start(): Stop }>(flow: Flow): Promise<Flow & { leave: Stop }> {
  const leave = flow.start();
  onTestFinished(leave);
  await settle();
  return { ...flow, leave };
}
