import { testDevice } from '@brivel/device/testing';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { Button, Sheet, TextField } from '../index';

function Till() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button label="Count" onPress={() => setOpen(true)} />
      <Sheet visible={open} title="Count the till" onClose={() => setOpen(false)}>
        <TextField label="Amount" autoFocus />
      </Sheet>
    </>
  );
}

test.each<[string, () => Promise<unknown>]>([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['the close button', () => userEvent.click(screen.getByRole('button', { name: 'Close' }))],
  ['the back button', () => act(async () => testDevice.pressBack())],
])('%s closes a sheet and returns the focus to what opened it', async (_, close) => {
  render(<Till />);
  await userEvent.click(screen.getByRole('button', { name: 'Count' }));
  expect(screen.getByRole('dialog', { name: 'Count the till' }).contains(document.activeElement)).toBe(true);
  await close();
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Count' }));
  expect(testDevice.pressBack()).toBe(false);
});

test('a sheet that must be answered keeps the back button from the screen below', () => {
  render(<Sheet visible title="Add your phone" />);
  expect(testDevice.pressBack()).toBe(true);
});
