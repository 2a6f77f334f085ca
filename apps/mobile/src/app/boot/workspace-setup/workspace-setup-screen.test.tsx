import { sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, settle, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { serveBusiness } from '../../../testing/business-service';
import { press, sees } from '../../../testing/controls';
import { WorkspaceSetupScreen } from './workspace-setup-screen';

const CASHIERS = 'GET user/cashier?storeId=3';

test.each([
  ['refused', failure(400, 'Not now.'), 'Not now.'],
  ['never answered', heldReply().reply, 'The request timed out. Please retry.'],
])('a list whose read is %s is not taken for an empty one, and can be read again', async (_, answer, message) => {
  resetCoreState();
  sharedRequestCoordinator.invalidateAll();
  await signInForTest();
  const created: Script = { 'POST station': 8, 'POST cash-drawer': 9 };
  const { script } = serveBusiness({
    [CASHIERS]: answer,
    'GET station/store/3': [],
    'GET cash-drawer/store/3': [],
    ...created,
  });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  render(<WorkspaceSetupScreen />);
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  vi.useRealTimers();
  expect(screen.getByRole('alert').textContent).toBe(message);
  expect(sees(/available for this store/)).toBe(false);

  script[CASHIERS] = [{ id: 1, employeeName: 'Ana' }];
  await press('Try again');
  await act(settle);
  expect(sees('Ana')).toBe(true);
  expect(sees('station1')).toBe(true);
});
