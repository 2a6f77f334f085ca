import { device } from '@brivel/device';
import { expect, test, vi } from 'vitest';
import { stagedRegister } from '../testing/staged-register';
import { createLineTaps } from './line-taps';

test('a double tap on "Remove" takes one line, and one on "-" two units of the same', () => {
  const { actions } = stagedRegister();
  const taps = createLineTaps({ actions });
  const clock = vi.spyOn(device.clock, 'monotonic').mockReturnValue(0);
  void taps.remove('a');
  clock.mockReturnValue(299);
  void taps.remove('b');
  expect(actions.onRemoveLine.mock.calls).toEqual([['a']]);

  clock.mockReturnValue(300);
  void taps.decrease('b');
  void taps.decrease('b');
  expect(actions.onDecreaseLine.mock.calls).toEqual([['b'], ['b']]);
});
