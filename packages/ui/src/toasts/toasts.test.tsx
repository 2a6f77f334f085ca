/*
 * Tests toasts through the store and the mounted hosts together: how long they stay, what a prompt
 * answers, which host draws them and how they keep clear of footers and the keyboard. The store
 * belongs to the module and not to a render, so it is shared by the tests and a toast can be shown
 * before a host is mounted.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { Keyboard } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { Coverable, Footer, Sheet, showToast, ToastHost, toastMessage } from '../index';
import { clearAreas } from './clear-of-toasts';

// Without this, a toast still on screen would turn up in the next test's host.
afterEach(() => act(() => toastMessage.closeToaster()));

const pass = (milliseconds: number) => act(() => void vi.advanceTimersByTime(milliseconds));

test.each([
  ['successToastWithClose', 'status', 2000],
  ['warningToastWith10Seconds', 'status', 10_000],
  ['errorToastWithClose', 'alert', 5000],
  ['errorToastWith15Seconds', 'alert', 15_000],
] as const)('%s replaces the toast on screen and gets its own full time', (operation, role, milliseconds) => {
  vi.useFakeTimers();
  render(<ToastHost />);
  act(() => toastMessage.successToast('Earlier'));
  // Leaves the earlier toast 500 ms. If its timer were not cleared, it would take the later toast
  // away too soon.
  pass(1500);
  act(() => toastMessage[operation]('Later'));
  pass(milliseconds - 1);
  expect(screen.getByRole(role).textContent).toBe('Later');
  pass(1);
  expect(screen.queryByRole(role)).toBeNull();
});

test.each<[string, string, () => void]>([
  ['pressed', 'cancel', () => fireEvent.click(screen.getByText('Undo?'))],
  ['left alone', 'dismiss', () => pass(5000)],
  ['replaced', 'dismiss', () => act(() => toastMessage.successToast('Saved'))],
])('a prompt that is %s answers "%s"', async (_, role, happen) => {
  vi.useFakeTimers();
  // Shown before the host exists: the host finds it in the store when it mounts.
  const answer = toastMessage.toast('Undo?', 'The line was removed.');
  render(<ToastHost />);
  happen();
  // A press also runs onHide, but a promise keeps its first answer, so "cancel" stands.
  expect(await answer).toEqual({ role });
  expect(screen.queryByText('Undo?')).toBeNull();
});

test('a toast that a replaced one’s handler shows is told of its end too', () => {
  const onHide = vi.fn();
  // "Saved" replaces "First", whose onHide then puts "Follow-up" in place of "Saved". This works
  // because showToast stores the new toast before it calls the replaced one's handler; closing
  // then ends "Follow-up", the only toast that carries the spy.
  showToast({ type: 'info', text1: 'First', onHide: () => showToast({ type: 'info', text1: 'Follow-up', onHide }) });
  toastMessage.successToast('Saved');
  toastMessage.closeToaster();
  expect(onHide).toHaveBeenCalledOnce();
});

test('a toast shows once, above an open sheet, and outlives it', () => {
  const app = (open: boolean) => (
    <>
      <Sheet visible={open} title="Product" />
      <ToastHost />
    </>
  );
  const { rerender } = render(app(true));
  act(() => toastMessage.errorToastWithClose('Sold out'));
  // getByText throws on a second match, so this also proves that the root's host draws no copy.
  expect(within(screen.getByRole('dialog')).getByText('Sold out')).toBe(screen.getByText('Sold out'));
  rerender(app(false));
  expect(screen.getAllByText('Sold out')).toHaveLength(1);
});

test('a toast rises above a footer only while nothing covers it', () => {
  const screenUnder = (covered: boolean) => (
    <Coverable covered={covered}>
      <Footer />
    </Coverable>
  );
  const { rerender } = render(screenUnder(false));
  // Lifts are worked out from this list, so a footer that is not in it raises no toast.
  const footers = () => clearAreas.getState().areas.length;
  expect(footers()).toBe(1);
  rerender(screenUnder(true));
  expect(footers()).toBe(0);
  rerender(screenUnder(false));
  expect(footers()).toBe(1);
});

test('the keyboard, which Android lays over the window, hides no toast', () => {
  // Must come before the render, so that the handlers which the host registers are recorded for
  // raise to call.
  const listen = vi.spyOn(Keyboard, 'addListener');
  const { container } = render(<ToastHost />);
  const bottom = () => container.querySelector<HTMLElement>('[aria-live]')?.style.bottom;
  const endCoordinates = { height: 300, width: 400, screenX: 0, screenY: 500 };
  const raise = (event: string) =>
    act(() =>
      listen.mock.calls.find(([name]) => name === event)?.[1]({ endCoordinates, duration: 0, easing: 'keyboard' }),
    );
  raise('keyboardDidShow');
  // The offset of 28 plus the keyboard's 300, with a bottom inset of 0.
  expect(bottom()).toBe('328px');
  raise('keyboardDidHide');
  expect(bottom()).toBe('28px');
});
