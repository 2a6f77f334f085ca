/* oxlint-disable no-restricted-imports -- the app's flows without their screens, which no index offers */
// What staff do with an order on its screens under Orders.
import type { DemoOrder } from '@brivel/demo';
import type { ProductDetail } from '@brivel/records';
import { expect, vi } from 'vitest';
import { buildOrderItemPayload, orderManagementRepository } from '../../apps/mobile/src/app/orders/load-and-save';
import { orderFacts } from '../../apps/mobile/src/app/orders/order-actions/order-facts';
import type { OrderFlow } from '../../apps/mobile/src/app/orders/order-actions/order-flow';
import { amountFigures } from '../../apps/mobile/src/app/orders/split-checks/by-amount/amount-figures';
import { createAmountSplitFlow } from '../../apps/mobile/src/app/orders/split-checks/by-amount/amount-split-flow';
import { createItemSplitFlow } from '../../apps/mobile/src/app/orders/split-checks/by-item/item-split-flow';
import { PATIENCE } from './online-register';
import { openOrderPage } from './order-page';

interface Desk {
  readonly orderId: () => number;
  /** Waits for the work, and answers its questions. */
  readonly answering: (work: Promise<unknown>) => Promise<unknown>;
  /** Takes down what was done. */
  readonly note: (step: string) => void;
}

export function createOrderDesk({ orderId, answering, note }: Desk) {
  async function open(work: (page: OrderFlow) => unknown): Promise<void> {
    const { page, leave } = openOrderPage(orderId());
    const isLoaded = { loading: false, mayRemoveItems: true, policy: expect.anything() };
    await vi.waitFor(() => expect(page.getState()).toMatchObject(isLoaded), { ...PATIENCE, interval: 5 });
    await work(page);
    leave();
  }

  /** Fails when the screen doesn't offer the change, or says that it wasn't made. */
  const change = (work: (page: OrderFlow) => Promise<unknown>) =>
    open(async (page) => {
      const { order } = page.getState();
      if (!order || !orderFacts(order, page.getState()).canEditOrder) throw new Error('The order can’t be changed.');
      await answering(work(page));
      const { message } = page.getState();
      if (message?.isFailure) throw new Error(message.text);
    });

  return {
    look: () => open(() => undefined),

    add(product: ProductDetail): Promise<void> {
      note(`+ ${product.name}`);
      return change((page) => page.handleAddItem(buildOrderItemPayload(product, 1)));
    },

    remove({ id, productName }: DemoOrder['orderDetails'][number]): Promise<void> {
      note(`− ${String(productName)}`);
      return change(async (page) => {
        const line = page.getState().order?.items.find((item) => item.id === id);
        if (line) await page.handleRemoveItem(line);
      });
    },

    setTip(dollars: number): Promise<void> {
      note(`$${dollars}`);
      return change((page) => {
        page.handleAddTip();
        page.setTipText(String(dollars));
        return page.handleConfirmTip();
      });
    },

    move(table: number): Promise<void> {
      note(`table ${table}`);
      return change((page) => page.saveDetails(() => orderManagementRepository.updateTableNumber(page.orderId, table)));
    },

    delete: () => change((page) => page.handleDelete()),

    /** Whatever the order still owes. */
    async chargeRest(): Promise<void> {
      const split = createAmountSplitFlow(orderId(), () => undefined);
      const leave = split.start();
      await vi.waitFor(() => expect(split.getState().loading).toBe(false), { ...PATIENCE, interval: 5 });
      const { remainingAmount } = amountFigures(split.getState().order ?? {}, '');
      note(`$${remainingAmount}`);
      split.setAmountText(String(remainingAmount));
      await answering(split.handleCharge('cash'));
      const { paymentError } = split.charger.getState();
      if (paymentError !== null) throw new Error(`The rest was not paid: ${paymentError}`);
      leave();
    },

    /** Check by check. A part is the first item of the next one. Answers the ids of the lines that were paid. */
    async charge({ isPart }: { readonly isPart: boolean }): Promise<number[]> {
      const split = createItemSplitFlow(orderId());
      await split.load();
      const { order, message } = split.getState();
      if (!order) throw new Error(message?.text);
      const paid: number[] = [];
      while (!split.getState().complete) {
        const { checks } = split.getState();
        const position = checks.findIndex((check) => !check.paid && check.itemList.length > 0);
        const others = (checks[position]?.itemList ?? []).slice(1);
        if (position < 0 || (isPart && others.length === 0)) return paid;
        if (isPart) for (const _ of others) split.moveLine({ check: position, line: 1 });

        const check = split.getState().checks[position];
        if (!check) return paid;
        note(`$${check.totalAmount} for ${check.itemList.map(({ name }) => name).join(', ')}`);
        await answering(split.chargeCheck(position));
        const { paymentError } = split.charger.getState();
        if (paymentError !== null) throw new Error(`The check was not paid: ${paymentError}`);
        // More than is left, once the tip is lower than what others have paid of it. Staff then charge the rest.
        if (!split.getState().checks[position]?.paid) return paid;
        paid.push(...check.itemList.map(({ originalOrderDetailId }) => originalOrderDetailId ?? 0));
        if (isPart) return paid;
      }
      return paid;
    },
  };
}
