import { apiRuntimeConfig, authStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { inTurn, scriptAppService } from '../testing';
import { buildRequestHeaders, httpClient } from './http-client';

beforeEach(resetCoreState);

test('an order read again after its payment is the new state, however its address is written', async () => {
  const service = scriptAppService({ 'GET order/5': inTurn({ paid: false }, { paid: true }) });
  await httpClient.get('/order/5');
  expect(await httpClient.get(`${apiRuntimeConfig.baseUrl}order/5`)).toEqual({ paid: false });

  await httpClient.patch('order/paid/5', undefined, { idempotencyKey: 'pay-5', headers: { 'X-Approval': 'a' } });
  expect(await httpClient.get('order/5')).toEqual({ paid: true });
  expect(service.requests[1]?.headers).toMatchObject({ 'x-idempotency-key': 'pay-5', 'x-approval': 'a' });
});

test('hand-built headers leave out what the cashier session lacks, and the caller’s win', () => {
  authStore.setState({ tenantSlug: ' acme ', token: 'k' });
  setActiveCashierSession({ cashierId: 0, drawerId: 8 });
  const headers = buildRequestHeaders({ Authorization: 'Bearer own' }, 'POST');
  expect(headers).toMatchObject({
    'tenant-name': 'acme',
    Authorization: 'Bearer own',
    'X-Active-Drawer-Id': '8',
    'Content-Type': 'application/json',
  });
  expect(headers).not.toHaveProperty('X-Acting-Cashier-Id');
  expect(buildRequestHeaders()).not.toHaveProperty('Content-Type');
});
