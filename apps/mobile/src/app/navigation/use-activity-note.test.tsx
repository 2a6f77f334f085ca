/*
 * Checks which input counts as work at the register. Each test unlocks the register, moves the
 * mocked clock on by 200,000 and looks whether `lastActivityAt` has followed.
 */
import { getNativeRegisterAccess, unlockNativeRegister } from '@brivel/core';
import { device } from '@brivel/device';
import { Button, Overlay } from '@brivel/ui';
import { fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { useActivityNote } from './use-activity-note';

/**
 * The button lies in an overlay, because a touch in a sheet has to be noticed by the handlers of
 * the view around it.
 */
function Screens() {
  return (
    <View {...useActivityNote()}>
      <Overlay aria-label="A sheet">
        <Button label="Add" onPress={vi.fn()} />
      </Overlay>
    </View>
  );
}

test.each([
  ['presses in a sheet', () => userEvent.click(screen.getByText('Add'))],
  ['types', () => userEvent.keyboard('4')],
])('whoever %s works the register', async (_, work) => {
  unlockNativeRegister('acme', 5);
  render(<Screens />);
  // Read before the clock is mocked, so it is certain to differ from the time of the unlocking.
  const later = getNativeRegisterAccess().lastActivityAt + 200_000;
  vi.spyOn(device.clock, 'now').mockReturnValue(later);
  await work();
  expect(getNativeRegisterAccess().lastActivityAt).toBe(later);
});

test('a thing that lies on the keyboard does not', () => {
  unlockNativeRegister('acme', 5);
  render(<Screens />);
  const { lastActivityAt } = getNativeRegisterAccess();
  vi.spyOn(device.clock, 'now').mockReturnValue(lastActivityAt + 200_000);
  // `repeat` marks the events that a held key goes on sending, which must not pass for typing.
  fireEvent.keyDown(document.body, { key: ' ', repeat: true });
  expect(getNativeRegisterAccess().lastActivityAt).toBe(lastActivityAt);
});
