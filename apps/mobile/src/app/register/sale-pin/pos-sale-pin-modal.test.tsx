import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { PosSalePinModal, type PosSalePinModalProps } from './pos-sale-pin-modal';

function show(first: Partial<PosSalePinModalProps> = {}) {
  const handlers = { onCancel: vi.fn(), onSubmit: vi.fn() };
  const modal = (props: Partial<PosSalePinModalProps>) => (
    <PosSalePinModal visible mode="sale" cashierName="" busy={false} {...handlers} {...props} />
  );
  const { rerender } = render(modal(first));
  return { ...handlers, change: (props: Partial<PosSalePinModalProps>) => rerender(modal(props)) };
}

const field = () => screen.getByLabelText<HTMLInputElement>('Cashier PIN');
const type = (value: string) => fireEvent.change(field(), { target: { value } });
const pressEnter = () => fireEvent.keyDown(field(), { key: 'Enter' });
const pressEscape = () => {
  fireEvent.keyDown(field(), { key: 'Escape' });
  fireEvent.keyUp(field(), { key: 'Escape' });
};

test('it sends 4 to 12 digits, and nothing while it is busy', () => {
  const { onSubmit, change } = show();
  type('1-2 3');
  pressEnter();
  type('1234-5678 9012 3');
  pressEnter();
  change({ busy: true });
  pressEnter();
  expect(onSubmit.mock.calls).toEqual([['123456789012']]);
});

test('a refusal keeps the digits; another prompt starts empty', () => {
  const { change } = show();
  type('1234');
  change({ error: 'PIN is incorrect.' });
  expect([screen.getByRole('alert').textContent, field().value]).toEqual(['PIN is incorrect.', '1234']);
  change({ mode: 'reauth' });
  expect(field().value).toBe('');
});

test('the prompt after a sale cannot be dismissed', () => {
  const { onCancel, change } = show({ mode: 'reauth' });
  pressEscape();
  expect(onCancel).not.toHaveBeenCalled();
  expect(screen.getAllByRole('button').map((button) => button.textContent)).toEqual(['Unlock']);
  change({ mode: 'sale' });
  pressEscape();
  expect(onCancel).toHaveBeenCalledOnce();
});
