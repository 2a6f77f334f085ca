import { expect, test } from 'vitest';
import { openingTillAmount, openingTillState, tillEventActorLabel } from './opening-till-rules';

const policy = { security: { requireOpeningTillCount: true } };

test.each([
  ['an open drawer, in any case', { id: 7, status: 'open' }, 'ready'],
  ['a closed drawer', { id: 7, storeId: 3, status: 'CLOSED' }, 'count'],
  ['a locked drawer', { id: 7, status: 'LOCKED' }, 'This till is locked.'],
  ['a drawer without a status', { id: 7 }, 'could not be verified'],
  ["another store's drawer", { id: 7, storeId: 4, status: 'OPEN' }, 'Select a till'],
  ['another drawer than the selected', { id: 8, status: 'OPEN' }, 'Select a till'],
  ['no drawer', null, 'Select a till'],
])('%s', (_, drawer, expected) => {
  const state = openingTillState(policy, 3, 7, drawer);
  expect(state.kind === 'blocked' ? state.message : state.kind).toContain(expected);
});

test('only plain dollars and cents are an amount', () => {
  expect(['0', ' 25.5 ', '12.50'].map(openingTillAmount)).toEqual([0, 25.5, 12.5]);
  for (const text of ['', '12.', '.5', '-1', '1,000', '10.999', '1e3', '9'.repeat(400)]) {
    expect(openingTillAmount(text), text).toBeNull();
  }
});

test.each([
  [' Ana ', 4, 'Ana (User #4)'],
  ['User #4', 4, 'User #4'],
  ['Ana', 0, 'Ana'],
  [null, 4, 'User #4'],
  [' ', -1, 'Unknown user'],
])('the actor %j with id %j', (cashierName, cashierId, label) => {
  expect(tillEventActorLabel({ cashierName, cashierId })).toBe(label);
});
