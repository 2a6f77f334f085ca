import { device } from '@brivel/device';
import { abortError, abortReason, timeoutError, whenAborted } from './cancellation';
import type { TimingCallback } from './client.types';

export interface RequestDeadline {
  readonly controller: AbortController;
  readonly signal: AbortSignal;
  /** Call it when the work has settled, either way. */
  dispose(): void;
}

interface LiveDeadline {
  readonly expiresAt: number;
  readonly controller: AbortController;
  readonly parent: AbortSignal | undefined;
  readonly reason: () => Error;
}

const liveDeadlines = new WeakMap<AbortSignal, LiveDeadline>();

const reasonOf = (signal: AbortSignal): unknown => abortReason(signal, 'Request cancelled.');

/** For a deadline that says nothing of the connection: it is short, or began before the request. */
export const givenUp = (): Error => abortError('Nobody waits for the answer any more.');

/** A signal that aborts when the time is up, or with the parent's reason when the parent aborts. */
export function requestDeadline(
  milliseconds: number,
  parent?: AbortSignal,
  reason: () => Error = timeoutError,
): RequestDeadline {
  const controller = new AbortController();
  const { signal } = controller;
  liveDeadlines.set(signal, { expiresAt: device.clock.monotonic() + milliseconds, controller, parent, reason });
  const leaveParent = parent && whenAborted(parent, () => controller.abort(reasonOf(parent)));
  const timer = setTimeout(() => controller.abort(reason()), milliseconds);

  return {
    controller,
    signal,
    dispose() {
      clearTimeout(timer);
      liveDeadlines.delete(signal);
      leaveParent?.();
    },
  };
}

/** A busy thread runs timers late, so a deadline is also compared with the clock itself. */
function abortIfOverdue({ controller, parent, expiresAt, reason }: LiveDeadline): void {
  try {
    assertRequestActive(parent);
  } catch (parentReason) {
    controller.abort(parentReason);
  }
  if (device.clock.monotonic() >= expiresAt) controller.abort(reason());
}

/** Throws the signal's reason when it is aborted or its deadline has passed. */
export function assertRequestActive(signal?: AbortSignal): void {
  if (!signal) return;
  const deadline = liveDeadlines.get(signal);
  if (deadline && !signal.aborted) abortIfOverdue(deadline);
  if (signal.aborted) throw reasonOf(signal);
}

/** Ends the wait when the signal aborts. The work itself goes on. */
export function waitForRequest<Value>(pending: Promise<Value>, signal?: AbortSignal): Promise<Value> {
  if (!signal) return pending;
  return new Promise((resolve, reject) => {
    const stopListening = whenAborted(signal, () => reject(reasonOf(signal)));
    pending
      .finally(stopListening)
      .then((value) => {
        assertRequestActive(signal);
        resolve(value);
      })
      .catch(reject);
  });
}

/** Ends the wait when the time is up, with a deadline's failure. The work itself goes on. */
export async function waitAtMost<Value>(milliseconds: number, pending: Promise<Value>): Promise<Value> {
  const { signal, dispose } = requestDeadline(milliseconds);
  return waitForRequest(pending, signal).finally(dispose);
}

/** `startedAt` is a reading of the monotonic clock. */
export function recordRequestTiming(onTiming: TimingCallback | undefined, phase: string, startedAt: number): void {
  try {
    onTiming?.(phase, Math.max(0, device.clock.monotonic() - startedAt));
  } catch {
    // A fault in measuring must not fail the request that was measured.
  }
}
