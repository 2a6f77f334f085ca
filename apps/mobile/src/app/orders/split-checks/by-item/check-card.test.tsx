import { cartLine } from '@brivel/payments/testing';
import { addCheck } from '@brivel/sale-rules';
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { SplitByItemSubOrderCard } from './check-card';
import { createItemSplitFlow } from './item-split-flow';

test('units can be moved off a line only where a whole one can go and something stays', () => {
  const itemList = [1, 1.25, 2, 2.5].map((quantity) => cartLine({ name: `${quantity} of it`, quantity }));
  const [check = expect.unreachable()] = addCheck([], itemList);
  const actions = createItemSplitFlow(1);
  render(
    <SplitByItemSubOrderCard check={check} position={0} unpaidCount={1} busy={false} editable actions={actions} />,
  );
  const names = screen.getAllByRole('button', { name: /^Move part of/ }).map((button) => button.ariaLabel);
  expect(names).toEqual(['Move part of 2 of it', 'Move part of 2.5 of it']);
});
