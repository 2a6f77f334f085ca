// A screen's controls, by the names that a person reads.
import { settle } from '@brivel/api/testing';
import { act, fireEvent, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';

export const button = (name: string | RegExp) => screen.getByRole('button', { name });

export const isDisabled = (name: string) => button(name).getAttribute('aria-disabled') === 'true';

export const sees = (text: string | RegExp) => screen.queryByText(text) !== null;

export const type = (label: string, value: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value } });

/** Lets what the press started run to its end. */
export async function press(name: string): Promise<void> {
  await userEvent.click(button(name));
  await act(settle);
}
