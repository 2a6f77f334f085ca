import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { orderFacts } from '../order-actions/order-facts';
import { createOrderFlow } from '../order-actions/order-flow';
import { OrderInfo } from './order-info';

test('what the guest wrote about the whole order is on its page, and a message of blanks is none', () => {
  const parts = { goBack: vi.fn(), openSplit: vi.fn(), onReaderAutoOpened: vi.fn(), ensureAdminPin: async () => true };
  const flow = createOrderFlow({ orderId: 9, ...parts });
  const state = flow.getState();
  const page = (orderMessage: string | null) => {
    const order = normalizeMobileSavedOrder({ id: 9, orderMessage });
    return <OrderInfo flow={flow} state={state} facts={orderFacts(order, state)} />;
  };
  const { rerender } = render(page('PEANUT ALLERGY'));
  screen.getByText('PEANUT ALLERGY');
  rerender(page(' '));
  expect(screen.queryByText('Order Note')).toBeNull();
});
