import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { DeviceEventEmitter, KeyboardAvoidingView } from 'react-native';
import type { ReactElement } from 'react';
import { expect, test, vi } from 'vitest';
import { AboveKeyboard, Sheet, SplitPane, Text, TextField, type PaneName } from '../index';
import { ScreensTop } from './screens-top';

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

function raiseKeyboard(height = 300): void {
  act(() => DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { height } }));
}
const hideKeyboard = () => act(() => DeviceEventEmitter.emit('keyboardDidHide'));

test('above a phone’s keyboard the search has all the room, and typing in a sheet moves nothing behind it', () => {
  const screenUnder = (sheet: boolean) => (
    <>
      <SplitPane shown="main" header={<Text variant="heading">Register</Text>} main={null} side={null} />
      <Sheet visible={sheet} title="Guest" />
    </>
  );
  const header = () => screen.queryByRole('heading', { name: 'Register' });
  const { rerender } = render(screenUnder(false));

  resizeTo(390);
  raiseKeyboard();
  expect(header()).toBeNull();
  hideKeyboard();
  expect(header()).not.toBeNull();

  // A scanner's keys bring up only a strip of suggestions.
  raiseKeyboard(48);
  expect(header()).not.toBeNull();
  hideKeyboard();

  rerender(screenUnder(true));
  raiseKeyboard();
  rerender(screenUnder(false));
  expect(header()).not.toBeNull();
  hideKeyboard();

  resizeTo(1180);
  raiseKeyboard();
  expect(header()).not.toBeNull();
});

test('a sheet listens to the keyboard only while it is up, since Android’s last word on it would leave a gap', () => {
  const draw = vi.spyOn(KeyboardAvoidingView.prototype, 'render');
  render(<Sheet visible title="Guest" />);
  raiseKeyboard();
  expect(draw.mock.contexts.at(-1)).toMatchObject({ props: { enabled: true } });
  hideKeyboard();
  expect(draw.mock.contexts.at(-1)).toMatchObject({ props: { enabled: false } });
});

test('below a banner a screen leaves the keyboard its whole height, and a sheet, which covers the banner, no more', () => {
  const draw = vi.spyOn(KeyboardAvoidingView.prototype, 'render');
  const offsets = (view: ReactElement) => {
    draw.mockClear();
    render(<ScreensTop value={40}>{view}</ScreensTop>);
    return new Set(draw.mock.contexts.map((drawn) => (drawn as KeyboardAvoidingView).props.keyboardVerticalOffset));
  };
  expect(offsets(<AboveKeyboard />)).toEqual(new Set([40]));
  expect(offsets(register('main'))).toEqual(new Set([40]));
  expect(offsets(<Sheet visible title="Guest" />)).toEqual(new Set([0]));
});
