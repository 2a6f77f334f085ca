import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { plainMoney, QuantityStepper } from '../index';

const field = () => screen.getByRole<HTMLInputElement>('textbox');
const held = () => screen.getByTestId('held').textContent;

async function retype(keys: string) {
  await userEvent.clear(field());
  if (keys) await userEvent.keyboard(keys);
}

function Weight() {
  const [grams, setGrams] = useState(1);
  return (
    <>
      <QuantityStepper
        value={grams}
        onType={(typed) => setGrams(typed ?? grams)}
        onIncrease={() => setGrams(grams + 1)}
      />
      <i data-testid="held">{grams}</i>
    </>
  );
}

test.each([
  ['3.5', '3.5', '3.5'],
  ['0,05', '0.05', '0.05'],
  ['2.', '2.', '2'],
  ['0.', '0.', '1'],
  ['', '', '1'],
  ['4x', '4', '4'],
])('a quantity typed as "%s" shows "%s" and is %s', async (keys, shown, quantity) => {
  render(<Weight />);
  await retype(keys);
  expect([field().value, held()]).toEqual([shown, quantity]);
  await userEvent.tab();
  expect(field().value).toBe(quantity);
});

test('a weight from the scale replaces what was being typed', async () => {
  const { rerender } = render(<QuantityStepper value={1} onType={() => undefined} />);
  await retype('0.');
  rerender(<QuantityStepper value={2.3 - 1} onType={() => undefined} />);
  expect(field().value).toBe('1.3');
});

test('plain money has no separators and no negative zero', () => {
  expect([1234.5, -2, -0.001].map(plainMoney)).toEqual(['$1234.50', '-$2.00', '$0.00']);
});
