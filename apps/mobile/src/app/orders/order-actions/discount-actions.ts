import { tell } from '@brivel/core';
import type { CartDiscount, LineDiscount, SavedOrder, SavedOrderLine } from '@brivel/records';
import {
  buildSavedOrderItemDiscountUpdate,
  capSavedOrderItemDiscountToPennyFloor,
  isOrderLevelDiscountLabel,
} from '@brivel/sale-rules';
import { changeLine, removeCoupon } from '../order-requests';
import type { ActionContext } from './action-context';
import { orderDiscountDraft, spreadOverLines, targetMerchandiseTotal } from './order-discount';
import type { OrderFacts } from './order-facts';

const setLineDiscount = (order: SavedOrder, line: SavedOrderLine, discount: LineDiscount | null) =>
  changeLine(order, buildSavedOrderItemDiscountUpdate(line, discount));

async function removeCouponIfAny(order: SavedOrder): Promise<void> {
  if (order.discount > 0) await removeCoupon(order);
}

/** One line at a time: the service totals the order anew after each. */
async function applyOrderDiscountToLines({ order, cannabis }: OrderFacts, target: number, label: string) {
  if (order.items.length === 0) throw new Error('Add items before applying a discount.');
  for (const { line, discount } of spreadOverLines(order.items, { target, label, cannabis })) {
    await setLineDiscount(order, line, discount);
  }
}

/** An item's own discount has the same name at the service, and goes too. Gives what to tell of it. */
async function removeOrderDiscount(order: SavedOrder): Promise<string> {
  const lines = order.items.filter(({ discountName }) => isOrderLevelDiscountLabel(discountName));
  for (const line of lines) await setLineDiscount(order, line, null);
  await removeCouponIfAny(order);
  if (lines.length === 0) return 'Discount removed.';
  // What is free, or costs a cent, takes no share of a discount on the whole order.
  const isFromAll = order.items.every((line) => lines.includes(line) || line.unitPrice <= 0.01);
  if (isFromAll) return 'Discount removed from all items.';
  return `Discount removed, also from ${lines.map(({ name }) => name).join(', ')}.`;
}

const APPROVAL_TITLE = 'Manager approval required';

export function discountActions(context: ActionContext) {
  const { getState, setState, run, finish } = context;
  let mayBeStale = false;

  /** Asked again when the discount is applied: a sheet outlasts a change of cashier. */
  function allowedFacts(): OrderFacts | null {
    const facts = context.idleFacts();
    if (!facts?.canEditOrder) return null;
    if (!facts.discountNeedsManagerApproval) return facts;
    void tell(
      APPROVAL_TITLE,
      'Apply this discount from the live POS cart so the manager approval and acting employee are recorded.',
    );
    return null;
  }

  /** The order's sheet asks for the PINs, and a line's doesn't. */
  function factsForLine(): OrderFacts | null {
    const facts = allowedFacts();
    if (!facts?.discountsNeedAuthorization) return facts;
    void tell(
      APPROVAL_TITLE,
      'Line-item discounts are disabled by this business policy. Apply the discount to the cart total so Brivel can record the employee and approving manager.',
    );
    return null;
  }

  /** While its sheet is open a failure leaves the order as it was read, so that a retry discounts no line twice. */
  function write(fallback: string, work: () => Promise<string>): Promise<void> {
    return run(fallback, async () => {
      const isHalfDone = mayBeStale;
      mayBeStale = false;
      await context.stopUnlessChangeable(isHalfDone);
      const text = await work().catch(async (error: unknown) => {
        const { lineUnderDiscount, sheets } = getState();
        if (lineUnderDiscount || sheets.discount) mayBeStale = true;
        else await context.reload();
        throw error;
      });
      closeSheets();
      await finish(text);
    });
  }

  function closeSheets(): void {
    setState({ lineUnderDiscount: null });
    // Some lines may have taken a discount that failed, and the old total would be charged.
    if (mayBeStale) void context.reload();
    mayBeStale = false;
    context.closeSheet('discount');
  }

  async function handleItemDiscount(chosen: LineDiscount | null): Promise<void> {
    const facts = chosen ? factsForLine() : allowedFacts();
    const line = getState().lineUnderDiscount;
    if (!facts || !line) return;
    await write('Failed to update item discount.', async () => {
      const discount = facts.cannabis ? capSavedOrderItemDiscountToPennyFloor(line, chosen) : chosen;
      await setLineDiscount(facts.order, line, discount);
      return discount ? 'Item discount applied.' : 'Item discount removed.';
    });
  }

  async function handleOrderDiscount(selection: CartDiscount | null): Promise<void> {
    const facts = allowedFacts();
    if (!facts) return;
    const { order } = facts;
    await write('Failed to update discount.', async () => {
      if (!selection) return removeOrderDiscount(order);
      const target = targetMerchandiseTotal(orderDiscountDraft(facts, getState()), order.subTotal, selection);
      await removeCouponIfAny(order);
      await applyOrderDiscountToLines(facts, target, selection.label);
      return 'Discount applied.';
    });
  }

  return {
    handleItemDiscount,
    handleOrderDiscount,
    openLineDiscount(line: SavedOrderLine): void {
      if (factsForLine()) setState({ lineUnderDiscount: line, message: null });
    },
    openDiscountSheet(): void {
      if (!allowedFacts()) return;
      context.say(null);
      context.openSheet('discount');
    },
    closeDiscountSheets: closeSheets,
  };
}
