import { createLatest, createStore } from '@brivel/core';
import type { RldTransitionStatus } from '@brivel/records';
import { UNREAD_CONNECTION, type RldConnectionState } from './card-state';

type Change = Partial<RldConnectionState>;

/** Every wait of an action goes through it. Once the card has closed, the action ends there. */
export type Wait = <Reply>(request: Promise<Reply>) => Promise<Reply>;

interface Action {
  readonly before?: Change;
  readonly steps: (wait: Wait) => Promise<unknown>;
  readonly failed: (error: unknown) => Change;
  /** Whether it failed or not. */
  readonly after?: Change;
}

export interface RldConnectionParts {
  readonly storeId: number;
  readonly initialStatus: RldTransitionStatus | null;
  /** Told of a completed setup and of a cutover. */
  readonly onConnected: (status: RldTransitionStatus) => void | Promise<void>;
}

/** What the sections of one store's card share. A closed card writes nothing, sends nothing more and tells no host. */
export function createCardWork({ storeId, initialStatus, onConnected }: RldConnectionParts) {
  const store = createStore<RldConnectionState>({ ...UNREAD_CONNECTION, status: initialStatus });
  const openings = createLatest();

  async function act({ before = {}, steps, failed, after = {} }: Action): Promise<void> {
    const isOpen = openings.hold();
    store.setState(before);
    try {
      await steps(async (request) => {
        const reply = await request;
        if (!isOpen()) throw new Error('The connection card has closed.');
        return reply;
      });
    } catch (error) {
      if (isOpen()) store.setState(failed(error));
    }
    if (isOpen()) store.setState(after);
  }

  return { ...store, storeId, act, close: openings.cancel, tellHost: onConnected };
}

export type CardWork = ReturnType<typeof createCardWork>;
