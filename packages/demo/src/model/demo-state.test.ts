/*
 * Plays lists of actions through the reducer, from a fresh state, and compares what comes out:
 * orders and totals first, then the status of a manifest.
 */
import { expect, test } from 'vitest';
import { initialDemoState, reduceDemoState, type DemoAction, type DemoState } from './demo-state';

/**
 * With the time fixed at 5, a line's id depends on the cart's length alone, so the second tacos
 * are `line-5-1`.
 */
const after = (state: DemoState, ...actions: DemoAction[]) =>
  actions.reduce((next, action) => reduceDemoState(next, action, 5), state);

test('a checkout charges the options and numbers its orders', () => {
  const tacos: DemoAction = {
    type: 'ADD_TO_CART',
    productId: 'street-tacos',
    modifierOptionIds: ['birria', 'guac', 'gold'],
  };
  const checkout: DemoAction = { type: 'CHECKOUT', table: '4' };
  const state = after(
    initialDemoState('restaurant'),
    tacos,
    tacos,
    { type: 'REMOVE_FROM_CART', lineId: 'line-5-1' },
    checkout,
  );
  expect(after(state, checkout)).toBe(state);
  // One line costs 10.99 + 1 + 1.50 = 13.49; 'gold' is no option of the product and adds nothing.
  expect(after(state, tacos, tacos, checkout).orders).toMatchObject([
    { id: 'DEMO-1001', total: 13.49 },
    { id: 'DEMO-1002', total: 26.98 },
  ]);
});

test('a manifest is accepted once every item is counted and every difference explained', () => {
  const count = (item: number, actualQuantity: number, varianceReason?: string): DemoAction => ({
    type: 'VERIFY_MANIFEST_ITEM',
    barcode: `DEMO-BT-000${item}`,
    actualQuantity,
    varianceReason,
  });
  const [open, accept] = [{ type: 'OPEN_MANIFEST' }, { type: 'ACCEPT_MANIFEST' }] as const;
  const partly = after(initialDemoState('cannabis'), open, count(1, 6), count(2, 4), open, accept);
  expect(partly.manifest?.status).toBe('UNDER_REVIEW');
  // 9 counted of 10 expected completes the count, but the difference has no reason yet.
  expect(after(partly, count(3, 9), accept).manifest?.status).toBe('VERIFIED');
  expect(after(partly, count(3, 9, 'One damaged'), accept).manifest?.status).toBe('ACCEPTED');
});
