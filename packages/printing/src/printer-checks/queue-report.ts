import { device } from '@brivel/device';
import { ordersOnDevice, type OrdersOnDevice } from '../orders/orders-on-device';
import { mobilePrintQueue, type PrintQueue } from '../queue/print-queue';
import { summarizePrintQueue, type PrintQueueSummary } from '../queue/queue-summary';

/** The queue for whoever looks after it. A sale made offline goes by the number that the service has given it since. */
export async function reportPrintQueue(
  queue: PrintQueue = mobilePrintQueue,
  orders: OrdersOnDevice = ordersOnDevice,
): Promise<PrintQueueSummary> {
  for (const { status, localOrderId, serverOrderId } of await queue.getQueue()) {
    if (status === 'succeeded' || !localOrderId || serverOrderId) continue;
    try {
      const serverId = (await orders.findOfflineOrder(localOrderId))?.serverId;
      if (serverId) await queue.updateOrderMapping(localOrderId, serverId);
    } catch (error) {
      device.log.warn('A print job keeps the number that its sale had on this device.', error);
    }
  }
  return summarizePrintQueue(await queue.getQueue());
}
