import { testDevice } from '@brivel/device/testing';
import { act, renderHook } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { setActiveCashierSession, usePrinterSessionScope } from '.';
import { authStore } from '../account';
import { useAppForeground } from '../device-state';
import { resetCoreState, signInForTest } from '../testing';

beforeEach(resetCoreState);

test('the printer session follows the account and the station', async () => {
  const { result } = renderHook(usePrinterSessionScope);
  await act(() => signInForTest({ tenant: ' Acme ' }));
  expect(result.current).toBe('["Acme",12,3,null]');
  act(() => void setActiveCashierSession({ stationId: 4 }));
  expect(result.current).toBe('["Acme",12,3,4]');
  await act(() => authStore.clearAuth());
  expect(result.current).toBeNull();
});

test('only an active app is in the foreground', () => {
  const { result } = renderHook(useAppForeground);
  expect(result.current).toBe(true);
  act(() => testDevice.changeAppState('inactive'));
  expect(result.current).toBe(false);
});
