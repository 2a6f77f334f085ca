import type { Kill } from '../protocol';
import { shop } from './shop-link';

export type Steps = ReturnType<typeof countSteps>;

export function countSteps(kill: Kill | null) {
  let toSkip = kill?.skipping ?? 0;
  let left = kill?.from === 'start' ? kill.step : null;
  let awaited: RegExp | null = null;

  return {
    reach(moment: Kill['from']): void {
      if (left === null && moment === kill?.from && toSkip-- === 0) left = kill.step;
    },

    /** Nothing is killed before a step of that name. */
    spareUntil(step: RegExp): void {
      awaited = step;
    },

    take(step: string): void {
      if (awaited && !awaited.test(step)) return;
      awaited = null;
      if (left !== null && --left === 0) shop('killMe', step);
    },
  };
}
