import { ordersRepository } from '@brivel/api';
import { isPositiveId, statedNumber } from '@brivel/core/values';
import { buildDynamicCheckoutDataList } from '@brivel/payments';
import {
  DELIVERY_ADDRESS_FIELD_NAMES,
  hasProductBlockedForOrderType,
  isDineInOrderType,
  orderTypeReference,
  sanitizeCheckoutFieldValue,
} from '@brivel/sale-rules';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosSessionActions } from '../actions.types';
import { getDisplayError } from '../../display-error';
import { resolveOrderTypeId, resolveSelectedTableLabel } from '../../ticket';
import { whileLoading } from '../while-loading';

type OrderTypeActions = Pick<
  RestaurantPosSessionActions,
  'onServiceModeChange' | 'onTableSelect' | 'onOrderTypeSelect' | 'onCheckoutFieldChange'
>;

const FIELD_SYNC_MS = 500;
const NO_POSITION = { 'Delivery Latitude': '', 'Delivery Longitude': '' };

/** The order type with its table and its form. A saved order hears of each change. */
export function createOrderTypeActions(context: RestaurantPosActionContext): OrderTypeActions {
  const { ticketRef, snapshotRef, changeTicket, showReady, syncSavedTicketContext } = context;

  function canSelectOrderType(orderTypeId: number | null): boolean {
    const orderType = snapshotRef.current?.storeContext?.orderTypes.find(({ id }) => id === orderTypeId);
    const isDineIn = isDineInOrderType(orderTypeReference(orderType));
    if (!hasProductBlockedForOrderType(ticketRef.current.cart, context.products, orderTypeId, isDineIn)) return true;
    context.setTicketError(
      'This special is not available for the selected order type. Remove it and add the regular item before changing the ticket.',
    );
    return false;
  }

  function takeOrderType(orderTypeId: number | null, choice: string, unsavedMessage: string): Promise<void> {
    return whileLoading(context, async () => {
      await context.loadCheckoutFields(orderTypeId);
      const ticket = ticketRef.current;
      if (!ticket.latestOrderId || orderTypeId === null) return showReady(unsavedMessage);
      await syncSavedTicketContext(ticket, `Saved ticket ${choice} saved to order #${ticket.latestOrderId}.`);
    });
  }

  async function syncCheckoutFields(clientOrderKey: string): Promise<void> {
    context.checkoutDataSyncTimeoutRef.current = null;
    const ticket = ticketRef.current;
    const orderId = ticket.latestOrderId;
    // The ticket after a sale still names the paid order, and its empty form would replace that order's.
    const isSameSale = () => ticketRef.current.clientOrderKey === clientOrderKey;
    // A save or a payment that has begun since sends the form itself, and owns the status line.
    const mayReport = () => isSameSale() && !context.orderMutationInFlightRef.isTaken();
    // An id below 1 is the device's own, and names no order of the service.
    if (!isPositiveId(orderId) || !isSameSale()) return;
    try {
      await ordersRepository.updateOrderCheckoutData(orderId, buildDynamicCheckoutDataList(ticket));
      if (mayReport()) showReady(`Saved ticket checkout fields saved to order #${orderId}.`);
    } catch (error) {
      if (mayReport()) context.setTicketError(getDisplayError(error));
    }
  }

  return {
    async onServiceModeChange(serviceMode) {
      const selectedOrderTypeId = resolveOrderTypeId(snapshotRef.current, serviceMode);
      if (!canSelectOrderType(selectedOrderTypeId)) return;
      const selectedTableId = serviceMode === 'dine_in' ? ticketRef.current.selectedTableId : null;
      changeTicket({ serviceMode, selectedTableId, selectedOrderTypeId });
      const message = `Service mode switched to ${serviceMode.replace('_', ' ')} using this store’s order types.`;
      await takeOrderType(selectedOrderTypeId, 'service mode', message);
    },

    async onTableSelect(selectedTableId) {
      const ticket = changeTicket({ selectedTableId });
      showReady();
      if (!ticket.latestOrderId || selectedTableId === null) return;
      if (statedNumber(resolveSelectedTableLabel(snapshotRef.current, selectedTableId)) === null) {
        return showReady(
          'Saved ticket table changed locally. Use Update Ticket to save a table with letters in its label.',
        );
      }
      const message = `Saved ticket table saved to order #${ticket.latestOrderId}.`;
      await whileLoading(context, () => syncSavedTicketContext(ticket, message, { includeCheckoutData: false }));
    },

    async onOrderTypeSelect(orderTypeId) {
      if (canSelectOrderType(orderTypeId)) await takeOrderType(orderTypeId, 'order type', 'Order details refreshed.');
    },

    onCheckoutFieldChange(fieldName, typed) {
      const { checkoutFields, checkoutFieldValues: values, latestOrderId, clientOrderKey } = ticketRef.current;
      const field = checkoutFields.find((each) => each.fieldName === fieldName);
      const value = sanitizeCheckoutFieldValue(field, typed);
      const hasMoved = DELIVERY_ADDRESS_FIELD_NAMES.includes(fieldName) && value !== (values[fieldName] ?? '');
      changeTicket({ checkoutFieldValues: { ...values, ...(hasMoved && NO_POSITION), [fieldName]: value } });
      showReady();
      if (!latestOrderId) return;
      clearTimeout(context.checkoutDataSyncTimeoutRef.current ?? undefined);
      context.checkoutDataSyncTimeoutRef.current = setTimeout(
        () => void syncCheckoutFields(clientOrderKey),
        FIELD_SYNC_MS,
      );
    },
  };
}
