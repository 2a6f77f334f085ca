import { sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, settle, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { serveBusiness } from '../../../testing/business-service';
import { press, sees } from '../../../testing/controls';
import { WorkspaceSetupScreen } from './workspace-setup-screen';

const CASHIERS = 'GET user/cashier?storeId=3';

beforeEach(async () => {
  resetCoreState();
  sharedRequestCoordinator.invalidateAll();
  await signInForTest();
});

test.each([
  ['refused', failure(400, 'Not now.'), 'Not now.'],
  ['never answered', heldReply().reply, 'The request timed out. Please retry.'],
])('a list whose read is %s is not taken for an empty one, and can be read again', async (_, answer, message) => {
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

test('whoever may not create the missing station sees what there is, and that a manager has to help', async () => {
  const { script } = serveBusiness({
    [CASHIERS]: [{ id: 1, employeeName: 'Ana' }],
    'GET station/store/3': null,
    'GET cash-drawer/store/3': [{ id: 9, name: 'Front' }],
    'POST station': failure(403, 'Ask a manager.'),
  });
  render(<WorkspaceSetupScreen />);
  await act(settle);
  expect(screen.getByRole('alert').textContent).toBe('Ask a manager.');
  expect(['Ana', 'No station available for this store.', 'Front'].filter((text) => !sees(text))).toEqual([]);

  script['GET station/store/3'] = [{ id: 8, stationName: 'Bar' }];
  await press('Try again');
  expect([sees('Bar'), screen.queryByRole('button', { name: 'Try again' })]).toEqual([true, null]);
});
