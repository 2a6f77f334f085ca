import { settle } from '@brivel/api/testing';
import { authStore, lockNativeRegister, unlockNativeRegister } from '@brivel/core';
import { preparedOfflineOperator, prepareOfflineOperator } from '@brivel/offline';
import { openPreparedRegister } from '@brivel/offline/testing';
import { expect, onTestFinished, test } from 'vitest';
import { createOpeningTillFlow } from './opening-till-flow';

test('an open gate is remembered for the operator who was prepared after its check', async () => {
  await openPreparedRegister();
  authStore.setBusinessType('retail');
  onTestFinished(createOpeningTillFlow().start());
  await settle();

  lockNativeRegister();
  await prepareOfflineOperator('123456', { id: 7 });
  expect((await preparedOfflineOperator())?.openingTillVerified).toBeUndefined();
  unlockNativeRegister('register', 7);
  await settle();
  expect((await preparedOfflineOperator())?.openingTillVerified).toBe(true);
});
