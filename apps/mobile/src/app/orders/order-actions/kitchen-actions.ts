import { cashierApi, wasRefused } from '@brivel/api';
import { authStore } from '@brivel/core';
import {
  getDisplayError,
  hasKitchenTicketSetup,
  kitchenRequestError,
  personalDeviceRepository,
} from '@brivel/register';
import type { ActionContext } from './action-context';

/** A handheld prints nothing for the kitchen by itself. It asks the store's own device to. */
export async function asksStoreKitchen(): Promise<boolean> {
  const { registered } = await personalDeviceRepository.getState();
  return registered && hasKitchenTicketSetup(authStore.getState().businessType);
}

export const kitchenActions = ({ orderId, run, finish }: ActionContext) => ({
  handleSendToKitchen: () =>
    run('The order could not be sent to the kitchen.', async () => {
      const { message } = await cashierApi.orderManagement.requestKitchenPrint(orderId).catch((cause: unknown) => {
        if (wasRefused(cause)) throw cause;
        throw kitchenRequestError(orderId, ' If the cook has no ticket, send it again.', getDisplayError(cause), cause);
      });
      // Busy until the order is read again: the second half of a double tap would have it cooked twice.
      await finish(message ?? `Order #${orderId} was sent to the store kitchen.`);
    }),
});
