import { testDevice } from '@brivel/device/testing';
import { act, createEvent, fireEvent, render, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { BusyOverlay, Button, Coverable, Sheet, TextField, toastMessage } from '../index';
import { rememberFocus } from './focus';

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

test('the last of two sheets in turn returns the focus to the button that was at work, once it can be used again', async () => {
  // Not our own buttons: this DOM, unlike a browser, gives a disabled one the focus if it has a tab index.
  const [opener, onFirstSheet] = [document.createElement('button'), document.createElement('button')];
  document.body.append(opener, onFirstSheet);
  onTestFinished(() => opener.remove());
  opener.focus();
  onFirstSheet.focus();
  onFirstSheet.remove();
  opener.disabled = true;
  rememberFocus()();
  expect(document.activeElement).toBe(document.body);
  opener.disabled = false;
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});

test('the second half of a double tap does nothing on the sheet that the first half opened', () => {
  const onPay = vi.fn();
  function Checkout() {
    const [open, setOpen] = useState(false);
    return open ? (
      <Sheet visible title="Cash">
        <Button label="Submit" onPress={onPay} />
      </Sheet>
    ) : (
      <Button label="Cash" onPress={() => setOpen(true)} />
    );
  }
  render(<Checkout />);
  function tap(name: string, timeStamp: number, detail: number) {
    const button = screen.getByRole('button', { name });
    const click = createEvent.click(button, { clientX: 200, clientY: 700, detail });
    fireEvent(button, Object.defineProperty(click, 'timeStamp', { value: timeStamp }));
  }
  tap('Cash', 1000, 1);
  tap('Submit', 1180, 2);
  tap('Submit', 1360, 3);
  expect(onPay).not.toHaveBeenCalled();
  tap('Submit', 1860, 1);
  expect(onPay).toHaveBeenCalledOnce();
});

test('a sheet that must be answered keeps the back button from the screen below', () => {
  render(<Sheet visible title="Add your phone" />);
  expect(testDevice.pressBack()).toBe(true);
});

function Stacked({ together }: { readonly together: boolean }) {
  const [lower, setLower] = useState(true);
  const [upper, setUpper] = useState(together);
  return (
    <Sheet visible={lower} title="Product" onClose={() => setLower(false)}>
      <Button label="Approve" onPress={() => setUpper(true)} />
      <Sheet visible={upper} title="Manager" onClose={() => setUpper(false)}>
        <TextField label="PIN" autoFocus />
      </Sheet>
    </Sheet>
  );
}

test.each([
  ['later', false],
  ['together with it', true],
])('a sheet over a sheet, opened %s, gets the keys, the toasts and the back button', async (_, together) => {
  render(<Stacked together={together} />);
  if (!together) await userEvent.click(screen.getByRole('button', { name: 'Approve' }));
  expect(document.activeElement).toBe(screen.getByLabelText('PIN'));
  act(() => toastMessage.errorToastWithClose('Wrong PIN'));
  expect(within(screen.getByRole('dialog', { name: 'Manager' })).queryByText('Wrong PIN')).not.toBeNull();
  act(() => toastMessage.closeToaster());

  await act(async () => testDevice.pressBack());
  expect(screen.queryByText('Manager')).toBeNull();
  expect(screen.getByRole('dialog', { name: 'Product' }).contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('{Escape}');
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('a sheet under a cover is withdrawn, and returns with the screen, still knowing what opened it', async () => {
  const screenUnder = (covered: boolean) => (
    <>
      <Coverable covered={covered}>
        <Till />
      </Coverable>
      {covered && <TextField label="PIN" />}
    </>
  );
  const { rerender } = render(screenUnder(false));
  await userEvent.click(screen.getByRole('button', { name: 'Count' }));
  rerender(screenUnder(true));
  expect([screen.queryByRole('dialog'), screen.queryByRole('button')]).toEqual([null, null]);
  await userEvent.type(screen.getByLabelText('PIN'), '1');
  rerender(screenUnder(false));
  screen.getByRole('dialog', { name: 'Count the till' });
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Count' }));
});

test('the screen under a cover gets the focus back, unless something else has it by then', async () => {
  const screenUnder = (covered: boolean) => (
    <>
      <Button label="Elsewhere" onPress={vi.fn()} />
      <Coverable covered={covered}>
        <Button label="Order 9" onPress={vi.fn()} />
      </Coverable>
      {covered && <TextField label="PIN" />}
    </>
  );
  const { rerender } = render(screenUnder(false));
  const order = screen.getByRole('button', { name: 'Order 9' });
  act(() => order.focus());
  rerender(screenUnder(true));
  await userEvent.type(screen.getByLabelText('PIN'), '1');
  rerender(screenUnder(false));
  expect(document.activeElement).toBe(order);

  rerender(screenUnder(true));
  const elsewhere = screen.getByRole('button', { name: 'Elsewhere' });
  act(() => elsewhere.focus());
  rerender(screenUnder(false));
  expect(document.activeElement).toBe(elsewhere);
});

test('while work blocks the screen, the sheet below it can’t be closed', async () => {
  const onClose = vi.fn();
  render(
    <>
      <Sheet visible title="Product" onClose={onClose} />
      <BusyOverlay visible title="Saving..." />
    </>,
  );
  await userEvent.keyboard('{Escape}');
  expect(testDevice.pressBack()).toBe(true);
  expect(onClose).not.toHaveBeenCalled();
});
