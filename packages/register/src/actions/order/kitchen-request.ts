import { cashierApi } from '@brivel/api';
import { connectivityStore, getActiveCashierSession } from '@brivel/core';
import { device } from '@brivel/device';
import { recordedOrderId } from '@brivel/offline';
import { toastMessage } from '@brivel/ui/messages';
import { getDisplayError } from '../../display-error';
import { hasKitchenTicketSetup } from '../../kitchen/kitchen-ticket-setup';
import { storeIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';

/** Never rejects. `wayOn` tells what to do after a failure. */
export type ConfirmKitchenRequest = (orderId: number, storeId: number | null, wayOn?: string) => Promise<void>;

/** The answer alone may be lost. Sent again without a look at the cook's tickets, the order would be cooked twice. */
export const kitchenRequestError = (orderId: number, wayOn: string, reason: string, cause?: unknown): Error =>
  new Error(`Order #${orderId} may not have reached the kitchen.${wayOn} ${reason}`, { cause });

function sessionKey(): string {
  const { tenantName, cashierId, profileId } = getActiveCashierSession();
  return JSON.stringify([tenantName, cashierId, profileId]);
}

/**
 * A ticket that was saved has left the register, and nobody could ask for it again here. So a yes counts also when the
 * register has locked meanwhile, as it does whenever the connection is lost.
 */
async function confirmSend(orderId: number): Promise<boolean> {
  const answer = await device.dialogs.show<'later' | 'send'>({
    title: 'Send to kitchen?',
    message: `Send order #${orderId} to the store kitchen? If the store device is offline, the request will stay queued until it reconnects.`,
    buttons: [
      { text: 'Not now', answer: 'later', style: 'cancel' },
      { text: 'Send to kitchen', answer: 'send' },
    ],
    dismissAnswer: 'later',
  });
  return answer === 'send';
}

/** Asks the store's own device to print an order for the kitchen. One request at a time for each order. */
export function createKitchenRequests(context: RestaurantPosActionContext) {
  const { snapshotRef, ticketRef, setError } = context;
  const inFlight = new Set<number>();

  function requestIssue(orderId: number | null): string | null {
    if (orderId === null) return 'Sync this offline order before sending it to the store kitchen.';
    if (!context.workspaceSession.tokenConfigured) return 'Sign in before sending orders to the store kitchen.';
    return connectivityStore.isConnected() ? null : 'Connect to the internet to send this order to the store kitchen.';
  }

  const confirmKitchenRequest: ConfirmKitchenRequest = async (
    soldId,
    storeId,
    wayOn = ' Make sure the cook has it.',
  ) => {
    const session = sessionKey();
    const isSameSession = () => sessionKey() === session;
    const isSameScope = () => isSameSession() && storeIdOf(snapshotRef.current) === storeId;
    const maySend = async () => (await hasKitchenTicketSetup(snapshotRef.current?.businessType)) && isSameScope();

    if (inFlight.has(soldId)) return;
    inFlight.add(soldId);
    try {
      // What was sold offline has the service's number only once it is uploaded.
      const orderId = soldId > 0 ? soldId : await recordedOrderId(soldId);
      const issue = requestIssue(orderId);
      if (orderId === null || issue) return setError(issue);
      if (!(await maySend()) || !(await confirmSend(orderId))) return;
      if (!isSameSession()) {
        return setError('The signed-in user or tenant changed. Open the saved order to send it to the kitchen.');
      }
      if (!isSameScope()) return setError('The store changed. Open the saved order to send it to the kitchen.');
      const notSent = (reason: string, cause?: unknown) => kitchenRequestError(orderId, wayOn, reason, cause);
      if (!connectivityStore.isConnected()) {
        throw notSent('The connection was lost. Reconnect and send the order to the kitchen again.');
      }
      if (!(await maySend())) return;

      // Not after the answer: another order's request may have failed by then.
      setError(null);
      const { message } = await cashierApi.orderManagement.requestKitchenPrint(orderId).catch((cause: unknown) => {
        throw notSent(getDisplayError(cause), cause);
      });
      if (isSameScope()) context.setMessage(message);
    } catch (error) {
      if (!isSameScope()) return;
      const news = getDisplayError(error);
      setError(news);
      // The next guest's first dish clears the register's line.
      toastMessage.warningToastWith15Seconds(news);
    } finally {
      inFlight.delete(soldId);
    }
  };

  async function onSendToKitchen(): Promise<void> {
    const { latestOrderId, checkoutStatus } = ticketRef.current;
    if (!latestOrderId) return setError('Save the order before sending it to the store kitchen.');
    if (checkoutStatus !== 'completed') {
      return setError('Finish checkout before sending this order to the store kitchen.');
    }
    await confirmKitchenRequest(latestOrderId, storeIdOf(snapshotRef.current));
  }

  return { confirmKitchenRequest, onSendToKitchen };
}
