import { scriptAppService } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { getCapabilities } from '.';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test('only active payment methods count', async () => {
  scriptAppService({
    'GET payment-gateway/client/3/cashier': [
      { id: 1, title: 'Cash', active: false },
      { id: 2, title: 'Card Reader' },
    ],
  });
  expect(await getCapabilities(3)).toMatchObject([{ id: 2 }]);
});
