import { setImmediate as letPromisesRun } from 'node:timers/promises';
import { setDate } from '../set-date';

interface Timer {
  readonly dueAt: number;
  readonly periodMs: number | null;
  readonly run: () => void;
}

export const pause = (milliseconds: number): Promise<void> => new Promise((end) => setTimeout(end, milliseconds));

/** Time jumps to the next timer once all else has come to rest: a wait costs nothing, and the order never varies. */
export function installClock(startsAt: number) {
  const timers = new Map<number, Timer>();
  let now = startsAt;
  let lastId = 0;

  const setTimer =
    (repeats: boolean) =>
    (run: (...given: unknown[]) => void, milliseconds = 0, ...given: unknown[]) => {
      const wait = Math.max(1, Math.ceil(milliseconds) || 0);
      timers.set(++lastId, { dueAt: now + wait, periodMs: repeats ? wait : null, run: () => run(...given) });
      return lastId;
    };
  const clear = (id: number) => void timers.delete(id);

  setDate(() => now);
  performance.now = () => now - startsAt;
  Object.assign(globalThis, {
    setTimeout: setTimer(false),
    setInterval: setTimer(true),
    clearTimeout: clear,
    clearInterval: clear,
  });

  function runNextTimer(): void {
    const [id, timer] = [...timers].reduce((first, other) => (other[1].dueAt < first[1].dueAt ? other : first));
    now = timer.dueAt;
    if (timer.periodMs === null) timers.delete(id);
    else timers.set(id, { ...timer, dueAt: now + timer.periodMs });
    timer.run();
  }

  return async function runUntil(end: number): Promise<void> {
    for (await letPromisesRun(); now < end; await letPromisesRun()) runNextTimer();
  };
}
