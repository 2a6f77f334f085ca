/*
 * Checks the controls as someone with a keyboard, a mouse or a screen reader meets them, finding
 * them mostly by role and spoken name. The first test runs one script over eight controls; the
 * others cover held keys, busy buttons, arrow keys and the keypad.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ReactElement } from 'react';
import { expect, test, vi } from 'vitest';
import {
  Button,
  Checkbox,
  Chip,
  ChoiceCard,
  ChoiceGroup,
  IconButton,
  Keypad,
  LinkButton,
  ListRow,
  SwitchRow,
  TextField,
} from '../index';

/**
 * Lets controls with onPress and controls with onChange share one script. Only the number of calls
 * is checked, not what they are given.
 */
type Draw = (props: { label: string; disabled?: boolean }, onPress: () => void) => ReactElement;

test.each<[string, string, Draw]>([
  ['a button', 'button', (props, onPress) => <Button {...props} onPress={onPress} />],
  ['an icon button', 'button', (props, onPress) => <IconButton {...props} icon="plus" onPress={onPress} />],
  ['a list row', 'button', (props, onPress) => <ListRow {...props} onPress={onPress} />],
  ['a link', 'link', (props, onPress) => <LinkButton {...props} external onPress={onPress} />],
  ['a chip', 'radio', (props, onPress) => <Chip {...props} onPress={onPress} />],
  ['a choice', 'radio', (props, onPress) => <ChoiceCard {...props} selected={false} onPress={onPress} />],
  ['a checkbox', 'checkbox', (props, onChange) => <Checkbox {...props} checked={false} onChange={onChange} />],
  ['a switch', 'switch', (props, onChange) => <SwitchRow {...props} checked={false} onChange={onChange} />],
])('%s acts once for Enter, Space and a click, and never while disabled', async (_, role, draw) => {
  const onPress = vi.fn();
  const { rerender } = render(draw({ label: 'Go' }, onPress));
  // Turns off the check that makes user-event refuse elements with pointer-events: none, so that a
  // disabled control can be clicked too.
  const user = userEvent.setup({ pointerEventsCheck: 0 });
  await user.tab();
  await user.keyboard('{Enter}');
  expect(onPress).toHaveBeenCalledTimes(1);
  await user.keyboard(' ');
  expect(onPress).toHaveBeenCalledTimes(2);
  await user.click(screen.getByRole(role, { name: 'Go' }));
  expect(onPress).toHaveBeenCalledTimes(3);

  // The same mock goes on counting, so the total must stay at three after Enter, Space and a
  // click.
  rerender(draw({ label: 'Go', disabled: true }, onPress));
  await user.keyboard('{Enter} ');
  await user.click(screen.getByRole(role, { name: 'Go' }));
  expect(onPress).toHaveBeenCalledTimes(3);
});

test('a held Enter neither presses nor submits what gets the focus meanwhile', () => {
  const onSubmit = vi.fn();
  render(
    <>
      <Button label="Charge" onPress={vi.fn()} />
      <TextField label="Cash" onSubmit={onSubmit} />
    </>,
  );
  // repeat marks the event as coming from a key held down, which is what dropHeldEnter looks for.
  // fireEvent gives false when the event's default action was prevented.
  const held = { key: 'Enter', repeat: true };
  // Unless it is told not to, the browser presses the button.
  expect(fireEvent.keyDown(screen.getByRole('button', { name: 'Charge' }), held)).toBe(false);
  fireEvent.keyDown(screen.getByLabelText('Cash'), held);
  expect(onSubmit).not.toHaveBeenCalled();
});

test('a busy button keeps its name and cannot be pressed a second time', () => {
  const onPress = vi.fn();
  render(<Button label="Charge" busy onPress={onPress} />);
  // The query is a check in itself: it throws unless a button with that name is marked busy.
  screen.getByRole('button', { name: 'Charge', busy: true }).click();
  expect(onPress).not.toHaveBeenCalled();
});

test('arrow keys go round a group of choices, past a disabled one, without choosing', async () => {
  const onChange = vi.fn();
  const options = [
    { value: 1, label: 'Bar' },
    { value: 2, label: 'Patio', disabled: true },
    { value: 3, label: 'Counter' },
  ];
  render(<ChoiceGroup aria-label="Station" options={options} value={1} onChange={onChange} />);
  await userEvent.tab();
  expect(document.activeElement).toBe(screen.getByRole('radio', { checked: true }));
  // The spaces press what has the focus. Down from Bar skips Patio and lands on Counter (3), down
  // again wraps to Bar (1), and up wraps back to Counter (3). Three calls in all show that the
  // arrows only move the focus.
  await userEvent.keyboard('{ArrowDown} {ArrowDown} {ArrowUp} ');
  expect(onChange.mock.calls).toEqual([[3], [1], [3]]);
});

test('the keypad tells its keys apart from the backspace', async () => {
  // After 4, 0 and 7, the backspace takes off the 7, and '00' then arrives as one entry. Names
  // given as strings match whole, so '0' does not find the '00' key.
  const typed: string[] = [];
  render(<Keypad extraKey="00" onKey={(key) => typed.push(key)} onBackspace={() => typed.pop()} />);
  for (const name of ['4', '0', '7', 'Delete last digit', '00'])
    await userEvent.click(screen.getByRole('button', { name }));
  expect(typed).toEqual(['4', '0', '00']);
});
