/*
 * Keeps the demo's cash drawer and the log of what happened to it. `openTill` makes both once, and
 * `recordTillEvent` then changes them in place, so the caller must pass in the same till each
 * time.
 */
import { numberOr, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { type LocalDemoState, takeId } from '../commerce/state';
import type { RouteRequest } from '../routes';
import { DEMO_OWNER_NAME } from './account';

/**
 * Serves as the starting cash, the first balance and the amount of the first event, which
 * therefore agree.
 */
const OPENING_CASH = 200;

/**
 * "events" and the empty action are left out on purpose of the lookup: they take their type from
 * the body, or "COUNT".
 */
const EVENT_TYPES = new Map([
  ['open', 'OPEN'],
  ['close', 'CLOSE'],
  ['mid-shift', 'MID_SHIFT_COUNT'],
]);

/**
 * Takes an id from the state's common counter, so a call uses one up. The owner is named as
 * cashier whoever sends the request.
 */
function tillEvent(state: LocalDemoState, eventType: string, amount: number, createdAt: number, notes: unknown) {
  return {
    id: takeId(state),
    drawerId: 1,
    storeId: 1,
    eventType,
    amount,
    cashierId: 1,
    cashierName: DEMO_OWNER_NAME,
    createdAt,
    notes,
  };
}

/** The one drawer, already counted and open, and its events, newest first. */
export function openTill(state: LocalDemoState, openedAt: number) {
  return {
    drawer: {
      id: 1,
      name: 'Demo Drawer',
      location: 'Demo Register',
      initialCash: OPENING_CASH,
      currentBalance: OPENING_CASH,
      lastOpenedBy: 1,
      lastOpenedAt: openedAt,
      status: 'OPEN',
      storeId: 1,
      cashierId: 1,
    },
    drawerEvents: [tillEvent(state, 'OPEN', OPENING_CASH, openedAt, 'Demo opening till count')],
  };
}

/** `action` is "open", "close", "mid-shift", "events", or empty for a plain count. Only "events" leaves the balance. */
export function recordTillEvent(till: ReturnType<typeof openTill>, { state, body }: RouteRequest, action: string) {
  // An amount is a new count, not a difference: closing with 180 after an opening 200 sets the
  // balance to 180. `??` lets a count of 0 through, and without an amount the present balance is
  // recorded again.
  const { drawer, drawerEvents } = till;
  const now = device.clock.now();
  const eventType = EVENT_TYPES.get(action) ?? textOf(body.eventType ?? 'COUNT');
  const amount = numberOr(body.amount ?? body.totalAmount ?? drawer.currentBalance, drawer.currentBalance);
  const event = tillEvent(state, eventType, amount, now, body.notes);
  drawerEvents.unshift(event);
  if (action === 'events') return event;

  drawer.currentBalance = amount;
  if (action === 'close') drawer.status = 'CLOSED';
  // Reopening renews the time but leaves `initialCash` at its first value.
  if (action === 'open') Object.assign(drawer, { status: 'OPEN', lastOpenedAt: now });
  return drawer;
}
