import { inTurn, scriptAppService, settle } from '@brivel/api/testing';
import { createAdminPinGate } from '@brivel/catalog';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { AdminPinGatePrompt } from './admin-pin-gate';

const field = () => screen.getByLabelText<HTMLInputElement>('Enter PIN');

async function confirm(pin: string): Promise<void> {
  fireEvent.change(field(), { target: { value: pin } });
  fireEvent.click(screen.getByRole('button', { name: 'Confirm' }));
  await act(settle);
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test("the prompt stays until an admin's PIN is given, the next starts empty, and a closed screen refuses", async () => {
  const service = scriptAppService({ 'POST authenticate': inTurn({ userRole: 'CASHIER' }, { userRole: 'MANAGER' }) });
  const gate = createAdminPinGate();
  const answers: boolean[] = [];
  const ask = () => act(() => void gate.ensureAdminPin().then((consent) => answers.push(consent)));
  const { unmount } = render(<AdminPinGatePrompt gate={gate} />);
  ask();

  await confirm('123');
  screen.getByText('PIN must be at least 4 digits.');
  await confirm('1111');
  screen.getByText('Invalid PIN. Try again.');
  await confirm('12 34567');
  expect(service.requests).toMatchObject([{ body: { pin: '1111' } }, { body: { pin: '123456' } }]);
  expect([answers, screen.queryByText('Enter Admin PIN')]).toEqual([[true], null]);

  ask();
  expect(field().value).toBe('');
  unmount();
  await settle();
  expect(answers).toEqual([true, false]);
});
