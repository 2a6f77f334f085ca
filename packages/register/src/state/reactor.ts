import { createChangeSignal, subscribeToForeground } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { areSame } from './remember';

/** One run of a reaction. It ends when an input changes or the register closes, and takes all of these with it. */
export interface Run {
  /** Ask after each wait. */
  readonly isCurrent: () => boolean;
  readonly onEnd: (stop: Stop) => void;
  readonly after: (ms: number, work: () => void) => void;
  readonly every: (ms: number, work: () => void) => void;
  readonly onForeground: (work: () => void) => void;
}

export interface Reactor {
  /**
   * Runs `work` at the start and whenever one of the inputs is another. `read` is asked after every change of
   * anything, so it only picks values: a list or record built there is a new one each time and never comes to rest.
   */
  readonly react: <const Inputs extends readonly unknown[]>(
    read: () => Inputs,
    work: (run: Run, inputs: Inputs) => void,
  ) => void;
  /** Runs once, for as long as the register is open. */
  readonly whileOpen: (work: (run: Run) => void) => void;
  /** Makes the changes of another store count. */
  readonly follow: (subscribe: (listener: () => void) => Stop) => void;
  /** For an input that no store announces. */
  readonly wake: () => void;
  /** The reactions have come to rest by the time that this answers. What `work` does after a wait is not part of it. */
  readonly batch: <Result>(work: () => Result) => Result;
  /** Called each time the reactions have come to rest: the moment to show the state. */
  readonly onRest: (listener: () => void) => Stop;
  readonly isOpen: () => boolean;
  /** Once only. */
  readonly start: () => Stop;
}

const MOST_PASSES = 50;

function createRun(): Run & { readonly end: () => void } {
  const stops: Stop[] = [];
  let ended = false;
  const onEnd = (stop: Stop) => (ended ? stop() : void stops.push(stop));
  return {
    isCurrent: () => !ended,
    onEnd,
    after(ms, work) {
      const timer = setTimeout(work, ms);
      onEnd(() => clearTimeout(timer));
    },
    every(ms, work) {
      const timer = setInterval(work, ms);
      onEnd(() => clearInterval(timer));
    },
    onForeground: (work) => onEnd(subscribeToForeground(work)),
    end() {
      ended = true;
      for (const stop of stops.splice(0)) stop();
    },
  };
}

function createReaction<Inputs extends readonly unknown[]>(
  read: () => Inputs,
  work: (run: Run, inputs: Inputs) => void,
) {
  let seen: Inputs | null = null;
  let run: ReturnType<typeof createRun> | null = null;
  return {
    check(): void {
      const inputs = read();
      if (seen && areSame(seen, inputs)) return;
      seen = inputs;
      const earlier = run;
      run = createRun();
      earlier?.end();
      work(run, inputs);
    },
    end: () => run?.end(),
  };
}

/**
 * Runs what follows from a change. Never between two writes of one step, so no reaction sees half a change: at the end
 * of a batch, or else as soon as the writing code waits or ends.
 */
export function createReactor(): Reactor {
  const reactions: ReturnType<typeof createReaction>[] = [];
  const rest = createChangeSignal();
  let isOpen = false;
  let hasChanged = false;
  let depth = 0;

  function runReactions(failures: unknown[]): void {
    for (let pass = 0; hasChanged; pass++) {
      hasChanged = false;
      if (pass === MOST_PASSES) return void failures.push(new Error('The register keeps changing by itself.'));
      for (const reaction of reactions) {
        try {
          if (isOpen) reaction.check();
        } catch (error) {
          // Thrown once the others have run and the screen is up to date.
          failures.push(error);
        }
      }
    }
  }

  function comeToRest(): void {
    if (!isOpen || !hasChanged || depth > 0) return;
    const failures: unknown[] = [];
    depth++;
    runReactions(failures);
    depth--;
    rest.notify();
    if (failures.length > 0) throw failures[0];
  }

  function wake(): void {
    if (hasChanged) return;
    hasChanged = true;
    void Promise.resolve().then(comeToRest);
  }

  const react: Reactor['react'] = (read, work) => {
    reactions.push(createReaction(read, work));
    wake();
  };
  const whileOpen: Reactor['whileOpen'] = (work) => react(() => [], work);

  return {
    react,
    whileOpen,
    follow: (subscribe) => whileOpen((run) => run.onEnd(subscribe(wake))),
    wake,
    batch(work) {
      depth++;
      try {
        return work();
      } finally {
        depth--;
        comeToRest();
      }
    },
    onRest: rest.subscribe,
    isOpen: () => isOpen,
    start() {
      isOpen = true;
      hasChanged = true;
      comeToRest();
      return () => {
        isOpen = false;
        for (const reaction of reactions) reaction.end();
      };
    },
  };
}
