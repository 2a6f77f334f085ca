/*
 * Drives the rendered demo banner through its buttons and its clock, covering failed resets,
 * expiry and the guide. Sessions come from a local demo, either as started or without their local
 * parts and with some fields changed. Tests that depend on time install fake timers before
 * rendering, so the banner's ticks follow `pass`.
 */
import { LOCAL_DEMO_PIN, startLocalMobileDemoSession, type MobileDemoSession } from '@brivel/demo';
import { testDevice } from '@brivel/device/testing';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { DemoModeBanner } from './demo-mode-banner';

const button = (name: RegExp) => screen.getByRole<HTMLButtonElement>('button', { name });
/**
 * The async `act` lets promises started by the click settle, so the dialog of a failed reset is
 * there on the next line.
 */
const press = (name: RegExp) => act(async () => fireEvent.click(button(name)));
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));

/**
 * Without `runtime` and `localSession` the banner shows no PIN hint, which the expiry test relies
 * on.
 */
async function remoteDemo(change: Partial<MobileDemoSession>): Promise<MobileDemoSession> {
  const { runtime, localSession, ...session } = await startLocalMobileDemoSession('restaurant');
  return { ...session, ...change };
}

test('a failed reset is told and frees the buttons; an exit holds them', async () => {
  const onExit = vi.fn();
  const session = await startLocalMobileDemoSession('cannabis');
  render(<DemoModeBanner session={session} onExit={onExit} onReset={() => Promise.reject(new Error('No room.'))} />);
  screen.getByText('RLD SIMULATION');
  screen.getByText(new RegExp(`Owner ${LOCAL_DEMO_PIN}`));

  await press(/Reset/);
  expect(testDevice.dialogs).toMatchObject([{ title: 'Could not reset demo', message: 'No room.' }]);
  await press(/Exit/);
  expect(onExit).toHaveBeenCalledOnce();
  // The exit keeps the banner busy, yet creating an account stays possible.
  expect([/Switch/, /Reset/, /Exit/, /Create/].map((name) => button(name).disabled)).toEqual([true, true, true, false]);
});

test('an expired demo is left once, and after a failed exit not again at once', async () => {
  vi.useFakeTimers();
  const controls = { session: await remoteDemo({ expiresAt: Date.now() + 75_000 }), onExit: vi.fn(), onReset: vi.fn() };
  const first = render(<DemoModeBanner {...controls} />);
  screen.getByText('1:15');
  expect(screen.queryByText(/PIN|Business/)).toBeNull();
  // Runs 5 seconds past the expiry: the countdown must stop at 0:00, and further ticks must not
  // exit again.
  await pass(80_000);
  screen.getByText('0:00');
  expect(controls.onExit).toHaveBeenCalledTimes(1);

  first.unmount();
  // A new mount starts with no exit under way, so it is the claim on the session that holds back a
  // second exit.
  render(<DemoModeBanner {...controls} />);
  // The first exit came at about 75 seconds. At 100 it is too early for another, and by 160 it has
  // happened.
  await pass(20_000);
  expect(controls.onExit).toHaveBeenCalledTimes(1);
  await pass(60_000);
  expect(controls.onExit).toHaveBeenCalledTimes(2);
});

test('a demo that expires while it is reset is left only if the reset fails', async () => {
  vi.useFakeTimers();
  // Replaced once the reset starts, so the test picks the moment of failure.
  let fail: (error: Error) => void = () => undefined;
  const onReset = () => new Promise<void>((_, reject) => (fail = reject));
  const onExit = vi.fn();
  render(
    <DemoModeBanner session={await remoteDemo({ expiresAt: Date.now() + 5000 })} onExit={onExit} onReset={onReset} />,
  );
  await press(/Reset/);
  await pass(10_000);
  expect(onExit).not.toHaveBeenCalled();
  fail(new Error('No room.'));
  // Ticks are a second apart, so one falls within this time and finds the demo expired with no
  // reset running.
  await pass(1000);
  expect(onExit).toHaveBeenCalledOnce();
});

test('the guide stops at both ends, and comes back only with another session', async () => {
  const controls = { session: await remoteDemo({ experienceMode: 'guided' }), onExit: vi.fn(), onReset: vi.fn() };
  const { rerender } = render(<DemoModeBanner {...controls} />);
  expect(button(/Previous/).disabled).toBe(true);
  // Three presses reach the last of four steps, and the other two must change nothing.
  for (let step = 0; step < 5; step++) await press(/Next/);
  screen.getByText('4 / 4');
  await press(/Close/);
  expect(screen.queryByLabelText('Guided demo')).toBeNull();

  // Only the session id differs, which is enough to reopen the closed guide at its first step.
  rerender(<DemoModeBanner {...controls} session={{ ...controls.session, sessionId: 'next' }} />);
  screen.getByText('1 / 4');
});
