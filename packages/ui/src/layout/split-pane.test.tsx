import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { SplitPane, TextField, type PaneName } from '../index';

function resizeTo(width: number): void {
  vi.spyOn(document.documentElement, 'clientWidth', 'get').mockReturnValue(width);
  vi.spyOn(document.documentElement, 'clientHeight', 'get').mockReturnValue(1024);
  act(() => void window.dispatchEvent(new Event('resize')));
}

const register = (shown: PaneName) => (
  <SplitPane shown={shown} main={<TextField label="Search" />} side={<TextField label="Note" />} />
);
const inReach = () => screen.getAllByRole<HTMLInputElement>('textbox').map((input) => input.value);

test('typed text outlasts a change of pane and a turn of the device', async () => {
  const { rerender } = render(register('main'));
  resizeTo(767);
  await userEvent.type(screen.getByRole('textbox'), 'taco');
  rerender(register('side'));
  await userEvent.type(screen.getByRole('textbox'), 'no onion');
  expect(inReach()).toEqual(['no onion']);
  resizeTo(768);
  expect(inReach()).toEqual(['taco', 'no onion']);
});
