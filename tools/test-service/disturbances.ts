interface Reach {
  /** Tested against "METHOD path?query". Every request by default. */
  readonly only?: RegExp;
  /** How many requests it meets. By default all, until the service recovers. */
  readonly times?: number;
}

/**
 * "silent" never answers, "unreachable" hangs up at once, "lost-reply" does what was asked and then hangs up. "belated"
 * hangs up at once and does what was asked when the service recovers. An error `afterWork` follows what was asked.
 */
type Effect =
  | { readonly kind: 'silent' | 'unreachable' | 'lost-reply' | 'belated' }
  | { readonly kind: 'slow'; readonly delayMs: number }
  | { readonly kind: 'error'; readonly status: number; readonly message?: string; readonly afterWork?: boolean };

export type Disturbance = Effect & Reach;

/** As it goes over the line. */
export interface Sent {
  readonly status: number;
  /** Absent for a reply without a body. */
  readonly text?: string;
}

export function createDisturbances() {
  let active: { readonly disturbance: Disturbance; left: number }[] = [];
  const waiting = new Set<() => void>();

  /** Until the service recovers, or for that long at most. */
  function wait(milliseconds?: number): Promise<void> {
    return new Promise((resolve) => {
      const timer = milliseconds === undefined ? undefined : setTimeout(release, milliseconds);
      function release() {
        clearTimeout(timer);
        waiting.delete(release);
        resolve();
      }
      waiting.add(release);
    });
  }

  function take(requestLine: string): Disturbance | undefined {
    const entry = active.find(({ disturbance: { only }, left }) => left > 0 && (!only || only.test(requestLine)));
    if (entry) entry.left -= 1;
    return entry?.disturbance;
  }

  return {
    /** Of several that meet a request, the newest holds. */
    add(disturbance: Disturbance): void {
      active.unshift({ disturbance, left: disturbance.times ?? Infinity });
    },

    /** Slow requests are answered at once. Those met by silence are cut off, and were never carried out. */
    clear(): void {
      active = [];
      for (const release of waiting) release();
    },

    /** The reply to send, or null to hang up. */
    async apply(requestLine: string, carryOut: () => Promise<Sent>): Promise<Sent | null> {
      const disturbance = take(requestLine);
      switch (disturbance?.kind) {
        case undefined:
          return carryOut();
        case 'slow':
          return wait(disturbance.delayMs).then(carryOut);
        case 'error':
          if (disturbance.afterWork) await carryOut();
          return {
            status: disturbance.status,
            text: JSON.stringify({ message: disturbance.message ?? 'The test service was told to fail.' }),
          };
        case 'silent':
          return wait().then(() => null);
        case 'lost-reply':
          return carryOut().then(() => null);
        case 'belated':
          void wait().then(carryOut);
          return null;
        case 'unreachable':
          return null;
      }
    },
  };
}
