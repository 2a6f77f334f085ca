import { Coverable, TextField } from '@brivel/ui';
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { lockedGate } from '../testing/locked-gate';
import { LockCard } from './lock-card';

test('a register that locks while somebody types takes the keyboard from their field, until it is open again', async () => {
  const { gate, state } = await lockedGate();
  const register = (covered: boolean) => (
    <>
      <Coverable covered={covered}>
        <TextField label="Search" />
      </Coverable>
      {covered && <LockCard gate={gate} state={state()} online={false} />}
    </>
  );
  const { rerender } = render(register(false));
  const field = screen.getByLabelText('Search');
  act(() => field.focus());
  rerender(register(true));
  expect(document.activeElement).toBe(document.body);
  rerender(register(false));
  expect(document.activeElement).toBe(field);
});
