/*
 * Drives `SearchField` and `Select` through DOM events, as a scanner or a keyboard would, and
 * checks what reaches the callbacks, the input and the focus.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { SearchField, Select } from '../index';

test('a scan is submitted whole although the search has not caught up, and clearing keeps the focus', async () => {
  const [onSubmit, onChangeText] = [vi.fn(), vi.fn()];
  render(<SearchField label="Search" value="12" onChangeText={onChangeText} onSubmit={onSubmit} />);
  const input = screen.getByRole<HTMLInputElement>('searchbox');
  // Written straight to the element without an input event, so the `value` prop is still "12".
  // Enter must therefore submit what the element holds.
  input.value = '12345';
  fireEvent.keyDown(input, { key: 'Enter' });
  expect(onSubmit.mock.calls).toEqual([['12345']]);
  await userEvent.click(screen.getByRole('button', { name: 'Clear search' }));
  // Clearing reports one empty text, and the focus is in the input rather than on the clicked
  // button.
  expect([onChangeText.mock.calls, document.activeElement]).toEqual([[['']], input]);
});

test.each(['after Enter', 'after a look elsewhere'])('the next scan replaces the last one %s', async (when) => {
  // The field shows the value it is given, so typing needs a parent that stores it.
  function Search() {
    const [value, setValue] = useState('');
    return <SearchField label="Search" value={value} onChangeText={setValue} />;
  }
  render(<Search />);
  const input = screen.getByRole<HTMLInputElement>('searchbox');
  await userEvent.click(input);
  await userEvent.keyboard('2000000000022{Enter}');
  if (when !== 'after Enter') {
    await userEvent.click(document.body);
    await userEvent.click(input);
  }
  await userEvent.keyboard('2000000000039{Enter}');
  // Had the second scan been appended, both codes would stand here end to end.
  expect(input.value).toBe('2000000000039');
});

test('one of many is found by typing and chosen with Enter', async () => {
  const onChange = vi.fn();
  const names = [...Array.from({ length: 500 }, (_, index) => `Salsa ${index}`), 'Jalapeño'];
  // Each value is the label's index, so "Jalapeño" is 500.
  const options = names.map((label, value) => ({ value, label }));
  render(<Select label="Topping" options={options} value={0} onChange={onChange} />);
  await userEvent.click(screen.getByRole('button', { name: 'Topping: Salsa 0' }));
  expect(screen.getByRole('radio', { checked: true }).textContent).toBe('Salsa 0');
  // "al" occurs in every "Salsa" and in "Jalapeño", so Enter chooses nothing yet. Typing on to
  // "alapeno" leaves one match, found inside the word and without its tilde.
  await userEvent.type(screen.getByRole('searchbox'), 'al{Enter}');
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.keyboard('apeno{Enter}');
  expect([onChange.mock.calls, screen.queryByRole('dialog')]).toEqual([[[500]], null]);
});
