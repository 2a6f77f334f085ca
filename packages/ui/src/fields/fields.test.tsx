import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { Coverable, PinField, TextField } from '../index';

test('Enter submits and keeps the focus; an error is announced and tied to its field', async () => {
  const onSubmit = vi.fn();
  const { rerender } = render(<TextField label="Account" hint="Your email" onSubmit={onSubmit} />);
  await userEvent.type(screen.getByRole('textbox', { name: 'Account', description: 'Your email' }), 'ana{Enter}');
  expect(onSubmit.mock.calls).toEqual([[]]);

  rerender(<TextField label="Account" hint="Your email" error="No such account." />);
  expect(screen.getByRole('alert').textContent).toBe('No such account.');
  expect(document.activeElement).toBe(screen.getByRole('textbox', { description: 'No such account.' }));
});

test('a field that was to have the focus gets it once nothing lies over it', () => {
  const cashUnder = (covered: boolean) => (
    <Coverable covered={covered}>
      <TextField autoFocus label="Cash" />
    </Coverable>
  );
  const { rerender } = render(cashUnder(true));
  expect(document.activeElement).toBe(document.body);
  rerender(cashUnder(false));
  const field = screen.getByLabelText('Cash');
  expect(document.activeElement).toBe(field);
  act(() => field.blur());
  rerender(cashUnder(true));
  rerender(cashUnder(false));
  expect(document.activeElement).toBe(document.body);
});

test('a key that follows the focus at once replaces the selected text, and the next one follows it', async () => {
  render(<TextField label="Amount" selectTextOnFocus defaultValue="12.00" />);
  const hand = userEvent.setup({ delay: null });
  await hand.keyboard('{Tab}8');
  await act(() => new Promise((later) => setTimeout(later, 5)));
  await hand.keyboard('.66');
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('8.66');
});

test('a password is hidden until it is asked for', async () => {
  render(<TextField label="Password" password />);
  const input = screen.getByLabelText<HTMLInputElement>('Password');
  expect(input.type).toBe('password');
  await userEvent.click(screen.getByRole('button', { name: 'Show password' }));
  expect(input.type).toBe('text');
  await userEvent.click(screen.getByRole('button', { name: 'Hide password' }));
  expect(input.type).toBe('password');
});

test.each([
  ['pin', ''],
  ['code', '123456'],
] as const)('a pasted %s keeps its first six digits and shows "%s"', async (kind, shown) => {
  function Form() {
    const [digits, setDigits] = useState('');
    return <PinField label="Digits" hideLabel autoFocus kind={kind} value={digits} onChangeText={setDigits} />;
  }
  const { container } = render(<Form />);
  await userEvent.paste('123 456-7');
  expect(screen.getByLabelText<HTMLInputElement>('Digits').value).toBe('123456');
  expect(container.textContent).toBe(shown);
});
