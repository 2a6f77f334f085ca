import { brivelApi, cashierApi } from '@brivel/api';
import { loadProductPriceTierForRecord } from '@brivel/catalog';
import { askToConfirm, CANCEL_BUTTON, choose, sessionMayDeleteOrders } from '@brivel/core';
import { type DialogButton } from '@brivel/device';
import type { SavedOrder, SavedOrderLine } from '@brivel/records';
import { buildSavedCannabisQuantityUpdate } from '../cannabis-payment';
import { addItem, changeLine } from '../order-requests';
import { type OrderItemPayload, orderManagementRepository } from '../load-and-save';
import type { ActionContext, Guard } from './action-context';

type Choice = 'cancel' | 'replace' | 'remove';

const lineOf = (order: SavedOrder, lineId: number) => order.items.find(({ id }) => id === lineId);

/** Adding and removing lines, and what can be done about a line that takes the sale over the state's gram limit. */
export function lineActions(context: ActionContext) {
  const { getState, setState, refuse, report, finish, runGuarded } = context;

  async function handleAddItem(item: OrderItemPayload): Promise<void> {
    const facts = context.idleFacts();
    if (!facts) return;
    const wayOn = facts.canSendToKitchen ? ' Use Send to kitchen after the last one.' : '';
    const texts = { done: `Item added to order.${wayOn}`, failed: 'Failed to add item.' };
    await context.submit('addProduct', () => addItem(facts.order, item, context.stopUnlessChangeable), texts);
  }

  const removeLine = (holds: Guard, line: SavedOrderLine, done: () => Promise<void>) =>
    runGuarded(holds, {
      check: context.stopUnlessChangeable,
      send: () => brivelApi.orders.removeOrderDetailById(context.orderId, line.id),
      done,
      failed: report('The item could not be removed.'),
    });

  async function deleteEmptiedOrder(holds: Guard, order: SavedOrder, line: SavedOrderLine): Promise<void> {
    const message = `${line.name} is the last item. Removing it will delete order #${order.id}.`;
    if (!(await askToConfirm({ title: 'Delete empty order?', message, confirm: 'Delete order', destructive: true })))
      return;
    if (!sessionMayDeleteOrders()) return;
    await runGuarded(holds, {
      check: context.stopUnlessDeletable,
      send: () => cashierApi.orderManagement.delete(order.id),
      done: context.goBack,
      failed: report('The empty order could not be deleted.'),
    });
  }

  async function handleRemoveItem(line: SavedOrderLine): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.canRemoveItems || facts.isClosed) return;
    const holds = context.captureOrderAction();
    if (facts.order.items.length <= 1) {
      if (facts.canManageOrders) await deleteEmptiedOrder(holds, facts.order, line);
      return;
    }
    const message = `Remove ${line.name} from this saved order?`;
    if (!(await askToConfirm({ title: 'Remove item', message, confirm: 'Remove', destructive: true }))) return;
    await removeLine(holds, line, () => finish(`${line.name} was removed.`));
  }

  async function handleRemoveOrReplaceAffected(lineId: number): Promise<void> {
    const facts = context.facts();
    if (!facts?.canEditOrder) return;
    const holds = context.captureOrderAction();
    const line = lineOf(facts.order, lineId);
    if (!line) return refuse('The affected order line changed. Reload the order and try again.');

    const isLast = facts.order.items.length <= 1;
    const buttons: DialogButton<Choice>[] = [CANCEL_BUTTON, { text: 'Add replacement', answer: 'replace' }];
    if (!isLast && facts.canRemoveItems) buttons.push({ text: 'Remove item', answer: 'remove', style: 'destructive' });
    const answer = await choose<Choice>({
      title: 'Remove or replace affected product',
      message: isLast
        ? 'Add a replacement first. Removing the final line would delete the saved order.'
        : `Remove ${line.name}, or add a replacement before retrying payment.`,
      buttons,
      dismissAnswer: 'cancel',
    });
    if (answer === 'replace' && holds()) {
      setState({ gramLimit: null });
      context.openSheet('addProduct');
    }
    if (answer !== 'remove') return;
    await removeLine(holds, line, () => {
      setState({ gramLimit: null });
      return finish(`${line.name} was removed. Select a replacement before retrying payment.`);
    });
  }

  async function decreaseAffectedSavedOrderQuantity(lineId: number): Promise<void> {
    const facts = context.idleFacts();
    if (!facts?.canEditOrder) return;
    const item = lineOf(facts.order, lineId);
    if (!item || item.quantity <= 1) {
      return refuse('Remove or replace this product; its order quantity cannot be reduced further.');
    }
    await context.run('The order quantity could not be updated.', async () => {
      if (!item.productId) throw new Error('The affected line is missing its product record.');
      await context.stopUnlessChangeable();
      const { menuId, guest } = getState();
      const product = await orderManagementRepository.fetchProduct(item.productId);
      const { id: tierId, tier: priceTier } = await loadProductPriceTierForRecord(product, menuId);
      if (tierId !== null && !priceTier) {
        throw new Error('The assigned cannabis price tier could not be loaded. Open the item and try again.');
      }
      const change = { item, product, priceTier, quantity: item.quantity - 1, medical: guest.medical };
      await changeLine(facts.order, buildSavedCannabisQuantityUpdate(change));
      setState({ gramLimit: null });
      await finish(`${item.name} quantity reduced. Review the order before retrying payment.`);
    });
  }

  /** The gram limit's sheet covers the message line, and shows what its handler throws. */
  const inGramLimitSheet = (action: (lineId: number) => Promise<void>) => async (lineId: number) => {
    context.say(null);
    await action(lineId);
    const { message } = getState();
    if (message?.isFailure) throw new Error(message.text);
  };

  /** The order's type, table and checkout fields. */
  async function saveDetails(save: () => Promise<void>): Promise<void> {
    const texts = { done: 'Order details updated.', failed: 'Failed to save order details.' };
    await context.submit('checkoutFields', () => context.stopUnlessSameDetails().then(save), texts);
  }

  return {
    handleAddItem,
    saveDetails,
    handleRemoveItem,
    handleRemoveOrReplaceAffected: inGramLimitSheet(handleRemoveOrReplaceAffected),
    decreaseAffectedSavedOrderQuantity: inGramLimitSheet(decreaseAffectedSavedOrderQuantity),
  };
}
