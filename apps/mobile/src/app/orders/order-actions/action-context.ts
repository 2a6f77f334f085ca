import { UnansweredRequestError } from '@brivel/api';
import { createExclusive, type Store } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { hasSameDetails, LookAgainError, type OrderComparison, readAsShown } from '@brivel/payments';
import type { SavedOrder } from '@brivel/records';
import { captureNativeSavedOrderAction } from '../action-guard';
import { orderFacts, type OrderFacts } from './order-facts';
import type { OrderSheet, OrderState } from './order-state';
import { assertChangeable, assertDeletable } from './state-hold';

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

type OrderCheck = (order: SavedOrder, isSame?: OrderComparison<SavedOrder>) => Promise<unknown>;

/** What they offer was worked out for the order as it was. */
const NO_SHEETS = { sheets: {}, lineUnderDiscount: null, productCoupon: null, gramLimit: null } as const;

/** What all actions on an order share: one busy flag, one message line, and the guard of those that need a manager. */
export function createActionContext(parts: ContextParts) {
  const { store, orderId, isOpen } = parts;
  const { getState, setState } = store;
  const running = createExclusive();

  const say = (text: string | null) => setState({ message: text ? { text, isFailure: false } : null });
  const refuse = (text: string) => setState({ message: { text, isFailure: true } });
  const report = (fallback: string) => (error: unknown) => {
    const isInDoubt = error instanceof UnansweredRequestError;
    setState({ message: { text: errorMessage(error, fallback), isFailure: true, isInDoubt } });
  };
  const setSheet = (open: boolean) => (sheet: OrderSheet) =>
    setState({ sheets: { ...getState().sheets, [sheet]: open } });

  /** "Try again" holds for the order as it was. In the one that is read now, the request may have been carried out. */
  async function reload(load = parts.loadOrder): Promise<void> {
    if (!isOpen()) return;
    if (getState().message?.isInDoubt) say(null);
    await load();
  }

  /** Not before its sheet is closed: a request in doubt is known again only by the order that it was made on. */
  function endDoubt(): void {
    if (getState().message?.isInDoubt) void reload();
  }

  /** Tells of a success, and shows what the service made of it. */
  function finish(text: string): Promise<void> {
    say(text);
    return reload();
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

  /** Shows an order that has changed as it is by now, and fails: what was asked for was asked of another one. */
  async function stopIfChanged(check: OrderCheck, isChangedByUs = false): Promise<void> {
    const { order } = getState();
    if (!order) return;
    try {
      await check(order, isChangedByUs ? () => true : undefined);
    } catch (error) {
      if (error instanceof LookAgainError) {
        setState(NO_SHEETS);
        refuse(error.message);
        await reload();
      }
      throw error;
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

  /** For a sheet that stays when its action fails, and is told why. */
  async function submit(
    sheet: OrderSheet,
    send: () => Promise<void>,
    { done, failed }: { readonly done: string; readonly failed: string },
  ): Promise<void> {
    await whileBusy(async () => {
      try {
        await send();
      } catch (error) {
        report(failed)(error);
        throw error;
      }
      setSheet(false)(sheet);
      await finish(done);
    });
  }

  /** Whoever took over meanwhile is told nothing, but gets the order as it now is. */
  async function runGuarded(
    holds: Guard,
    steps: {
      readonly check?: () => Promise<void>;
      readonly send: () => Promise<unknown>;
      readonly done: () => Promise<void> | void;
      readonly failed: (error: unknown) => void;
    },
  ): Promise<void> {
    if (!holds()) return;
    await whileBusy(async () => {
      try {
        await steps.check?.();
        if (holds()) {
          await steps.send();
          if (holds()) return await steps.done();
        }
      } catch (error) {
        // The order as it is by now is the answer.
        if (error instanceof LookAgainError) return;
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
    finish,
    openSheet: setSheet(true),
    endDoubt,
    closeSheet(sheet: OrderSheet): void {
      setSheet(false)(sheet);
      endDoubt();
    },
    whileBusy,
    run: (fallback: string, work: () => Promise<void>) => whileBusy(() => work().catch(report(fallback))),
    submit,
    captureOrderAction,
    runGuarded,
    /** Before money is asked for, or a tip is set. */
    stopUnlessAsShown: () => stopIfChanged(readAsShown),
    /** Before a change of what the order sells. */
    stopUnlessChangeable: (isChangedByUs = false) => stopIfChanged(assertChangeable, isChangedByUs),
    /** Before "Order details" is saved. */
    stopUnlessSameDetails: () => stopIfChanged((order) => assertChangeable(order, hasSameDetails)),
    stopUnlessDeletable: () => stopIfChanged(assertDeletable),
  };
}

export type ActionContext = ReturnType<typeof createActionContext>;
