/*
 * Checks that a guest handed to the register arrives once, and only under the cashier who left it.
 * Each test starts with cashier 5 signed in, guest 1 waiting to be attached and guest 2 waiting as
 * an update.
 */
import { captureOfflineOwner, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, test } from 'vitest';
import {
  clearPendingGuestHandoffs,
  consumePendingGuestForPos,
  consumePendingGuestUpdateForPos,
  setPendingGuestForPos,
  setPendingGuestUpdateForPos,
} from './hand-offs';

const guest = (id: number) => ({ id, displayName: `Guest ${id}`, loyaltyPoints: null });
/**
 * Taking empties both slots, so a second call shows whether anything was left behind.
 */
const takeBoth = () => [consumePendingGuestForPos()?.id, consumePendingGuestUpdateForPos()?.id];

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierId: 5 });
  setPendingGuestForPos(guest(1), captureOfflineOwner());
  setPendingGuestUpdateForPos(guest(2), captureOfflineOwner());
});

test('each guest is delivered once', () => {
  expect(takeBoth()).toEqual([1, 2]);
  expect(takeBoth()).toEqual([undefined, undefined]);
});

test('nothing is delivered once cleared', () => {
  clearPendingGuestHandoffs();
  expect(takeBoth()).toEqual([undefined, undefined]);
});

test('the next cashier gets no guest of the last one, whose late hand-off replaces nothing', () => {
  // Captured before the switch, so this owner is no longer current when guest 4 is put.
  const lastCashier = captureOfflineOwner();
  setActiveCashierSession({ cashierId: 6 });
  setPendingGuestForPos(guest(3), captureOfflineOwner());
  setPendingGuestForPos(guest(4), lastCashier);
  // Guest 4 was refused and left 3 in place; guest 2 still belonged to cashier 5 and is withheld.
  expect(takeBoth()).toEqual([3, undefined]);
});
