import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { BirthDateFields } from './birth-date-fields';

function Typed() {
  const [value, setValue] = useState('');
  return (
    <>
      <BirthDateFields value={value} onChange={setValue} />
      <output>{value}</output>
    </>
  );
}

test('a birthday typed month first is kept year first, padded and in digits only', async () => {
  render(<Typed />);
  await userEvent.type(screen.getByLabelText('Birth month'), '7');
  expect(screen.getByRole('status').textContent).toBe('-7-');
  await userEvent.keyboard('{Tab}4x{Tab}19905');
  expect(screen.getByRole('status').textContent).toBe('1990-07-04');
});
