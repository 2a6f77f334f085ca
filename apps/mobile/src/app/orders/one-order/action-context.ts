import { createExclusive, type Store } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { captureNativeSavedOrderAction } from '../action-guard';
import { orderFacts, type OrderFacts } from './order-facts';
import type { OrderSheet, OrderState } from './order-state';

export interface OrderHost {
  readonly orderId: number;
  readonly goBack: () => void;
  readonly ensureAdminPin: () => Promise<boolean>;
}

interface ContextParts extends OrderHost {
  readonly store: Store<OrderState>;
  readonly isOpen: () => boolean;
  readonly loadOrder: () => Promise<void>;
}

export type Guard = () => boolean;

/** What all actions on an order share: one busy flag, one message line, and the guard of those that need a manager. */
export function createActionContext(parts: ContextParts) {
  const { store, orderId, isOpen } = parts;
  const { getState, setState } = store;
  const running = createExclusive();

  const say = (text: string | null) => setState({ message: text ? { text, isFailure: false } : null });
  const refuse = (text: string) => setState({ message: { text, isFailure: true } });
  const report = (fallback: string) => (error: unknown) => refuse(errorMessage(error, fallback));
  const setSheet = (open: boolean) => (sheet: OrderSheet) =>
    setState({ sheets: { ...getState().sheets, [sheet]: open } });

  async function reload(): Promise<void> {
    if (isOpen()) await parts.loadOrder();
  }

  function facts(): OrderFacts | null {
    const { order } = getState();
    return order && orderFacts(order, getState());
  }

  /** Does nothing while another action runs. The flag falls only after the work's reload. */
  async function whileBusy(work: () => Promise<void>): Promise<void> {
    const release = running.take();
    if (!release) return;
    setState({ busy: true, message: null });
    try {
      await work();
    } finally {
      release();
      setState({ busy: false });
    }
  }

  /** Take it before the action's first question. A reload of the same order doesn't break it. */
  function captureOrderAction(): Guard {
    const { order } = getState();
    return captureNativeSavedOrderAction(orderId, () => {
      const shown = getState().order;
      return isOpen() && shown?.id === order?.id && shown?.storeId === order?.storeId;
    });
  }

  /** Whoever took over meanwhile is told nothing, but gets the order as it now is. */
  async function runGuarded(
    holds: Guard,
    steps: {
      readonly send: () => Promise<unknown>;
      readonly done: () => Promise<void> | void;
      readonly failed: (error: unknown) => void;
    },
  ): Promise<void> {
    if (!holds()) return;
    await whileBusy(async () => {
      try {
        await steps.send();
        if (holds()) return await steps.done();
      } catch (error) {
        if (holds()) return steps.failed(error);
      }
      await reload();
    });
  }

  return {
    orderId,
    goBack: parts.goBack,
    ensureAdminPin: parts.ensureAdminPin,
    getState,
    setState,
    facts,
    /** Null while there is no order, or another action runs. */
    idleFacts: () => (running.isTaken() ? null : facts()),
    say,
    refuse,
    report,
    reload,
    /** Tells of a success, and shows what the service made of it. */
    finish(text: string): Promise<void> {
      say(text);
      return reload();
    },
    openSheet: setSheet(true),
    closeSheet: setSheet(false),
    whileBusy,
    run: (fallback: string, work: () => Promise<void>) => whileBusy(() => work().catch(report(fallback))),
    captureOrderAction,
    runGuarded,
  };
}

export type ActionContext = ReturnType<typeof createActionContext>;
