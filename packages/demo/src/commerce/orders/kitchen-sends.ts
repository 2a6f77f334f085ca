/*
 * Works out what the kitchen still has to be told about an order by comparing its lines with
 * copies of those last sent. A preview lists the differences without marking anything as sent; a
 * commit then records the lines that were printed. Both identify a line by a signature made from
 * the order and line ids, so the signatures a preview hands out can come back in the commit. The
 * copies live in a side table looked up by state, not on the order.
 */
import { asList, asRecord, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { type DemoOrder, type DemoOrderLine, type LocalDemoState, sideTable } from '../state';

type KitchenAction = 'NEW' | 'INCREASE' | 'DECREASE' | 'REMOVE' | 'FULL';

/** Each line as the kitchen last got it, by its signature. */
type SentLines = Map<string, DemoOrderLine>;

const sentLinesByOrder = sideTable(() => new Map<number, SentLines>());

function sentLinesOf(state: LocalDemoState, order: DemoOrder): SentLines {
  // The map is stored even when new, so that what a commit writes into it is found by the next
  // call.
  const sent: SentLines = sentLinesByOrder(state).get(order.id) ?? new Map();
  sentLinesByOrder(state).set(order.id, sent);
  return sent;
}

/**
 * Built from ids alone, so a line keeps its signature when its quantity changes. A line that gets
 * a new id counts as one removed and one added.
 */
const signatureOf = (order: DemoOrder, line: DemoOrderLine) => `demo-kitchen-${order.id}-${line.id}`;

function currentLine(order: DemoOrder, signature: string): DemoOrderLine | undefined {
  return order.orderDetails.find((line) => signatureOf(order, line) === signature);
}

function kitchenItem(order: DemoOrder, line: DemoOrderLine, action: KitchenAction, previousSentQuantity: number) {
  // A removed line is passed as its last sent copy, whose quantity is the old one, so the current
  // quantity has to be forced to 0. With 3 sent before, the item reads previous 3, current 0, send
  // 3. An increase from 2 to 5 sends 3, while FULL sends the entire current quantity.
  const currentQuantity = action === 'REMOVE' ? 0 : line.quantity;
  return {
    lineSignature: signatureOf(order, line),
    action,
    orderDetailId: line.id,
    productId: line.productId,
    productName: line.productName,
    previousSentQuantity,
    currentQuantity,
    sendQuantity: action === 'FULL' ? currentQuantity : Math.abs(currentQuantity - previousSentQuantity),
    line,
  };
}

function changesSinceLastSend(order: DemoOrder, sent: SentLines) {
  const newItems = order.orderDetails
    .filter((line) => !sent.has(signatureOf(order, line)))
    .map((line) => kitchenItem(order, line, 'NEW', 0));
  const updatedItems = order.orderDetails.flatMap((line) => {
    const before = sent.get(signatureOf(order, line))?.quantity;
    // Lines never sent are left to the new items. Only the quantity is compared, so other edits to
    // a line do not list it here.
    if (before === undefined || before === line.quantity) return [];
    return [kitchenItem(order, line, line.quantity > before ? 'INCREASE' : 'DECREASE', before)];
  });
  // These lines are no longer in the order, so the sent copy is the only source of their name and
  // quantity.
  const removedItems = [...sent]
    .filter(([signature]) => !currentLine(order, signature))
    .map(([, line]) => kitchenItem(order, line, 'REMOVE', line.quantity));
  return { newItems, updatedItems, removedItems };
}

export function previewKitchenSend(state: LocalDemoState, order: DemoOrder) {
  const sent = sentLinesOf(state, order);
  const { newItems, updatedItems, removedItems } = changesSinceLastSend(order, sent);
  // Prior sends are judged by the copies still held: once the removal of each sent line has been
  // committed, this is false again.
  return {
    orderId: order.id,
    hasPriorSend: sent.size > 0,
    revision: order.modifiedDate,
    summary: {
      newItemCount: newItems.length,
      updatedItemCount: updatedItems.length,
      removedItemCount: removedItems.length,
      text: `${newItems.length} new, ${updatedItems.length} updated, ${removedItems.length} removed`,
    },
    newItems,
    updatedItems,
    removedItems,
    fullOrderItems: order.orderDetails.map((line) =>
      kitchenItem(order, line, 'FULL', sent.get(signatureOf(order, line))?.quantity ?? 0),
    ),
  };
}

function printedSignatures(order: DemoOrder, sent: SentLines, body: UnknownRecord): string[] {
  // The register only says that it printed, which means every change.
  if (body.printed === true && body.selectedItems == null) {
    const { newItems, updatedItems, removedItems } = changesSinceLastSend(order, sent);
    return [...newItems, ...updatedItems, ...removedItems].map((item) => item.lineSignature);
  }
  // Without a reported success nothing is marked, and the same changes show up in the next
  // preview.
  if (body.printSucceeded !== true) return [];
  return asList(body.selectedItems).map((item) => textOf(asRecord(item).lineSignature));
}

export function commitKitchenSend(state: LocalDemoState, order: DemoOrder, body: UnknownRecord) {
  const sent = sentLinesOf(state, order);
  // The set makes a signature that was selected twice count once.
  const signatures = new Set(printedSignatures(order, sent, body));
  for (const signature of signatures) {
    const line = currentLine(order, signature);
    if (line) {
      // A copy is needed because the order's line can change later; a shared object would always
      // equal itself and hide the difference.
      sent.set(signature, { ...line });
      line.kitchenSentQuantity = line.quantity;
      line.kitchenLastSentAt = device.clock.now();
    } else {
      // The kitchen now knows that the line is gone, so forgetting it stops the removal from being
      // listed again.
      sent.delete(signature);
    }
  }
  return { orderId: order.id, markedCount: signatures.size, revision: order.modifiedDate };
}
