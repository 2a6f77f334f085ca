import { ordersRepository } from '@brivel/api';
import { statedNumber } from '@brivel/core/values';
import { buildDynamicCheckoutDataList } from '@brivel/payments';
import type { CartLineItem, RestaurantPosTicket } from '@brivel/records';
import {
  DELIVERY_ADDRESS_FIELD_NAMES,
  hasProductBlockedForOrderType,
  sanitizeCheckoutFieldValue,
} from '@brivel/sale-rules';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosSessionActions } from '../actions.types';
import { getDisplayError } from '../../display-error';
import { offerTermsOf } from '../../state/store-facts';
import { resolveOrderTypeId, resolveSelectedTableLabel, savedOrderIdOf } from '../../ticket';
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
    const { cart } = ticketRef.current;
    const { dineIn } = offerTermsOf(snapshotRef.current, orderTypeId);
    // The product of an email special may be sold in any order, and the special at the table alone.
    const isForDineIn = (line: CartLineItem) => line.marketingOfferTerms?.allowedOrderTypes?.join() === 'DINE_IN';
    const isBlocked = !dineIn && cart.some(isForDineIn);
    if (!isBlocked && !hasProductBlockedForOrderType(cart, context.products, orderTypeId, dineIn)) return true;
    context.setTicketError(
      'This special is not available for the selected order type. Remove it and add the regular item before changing the ticket.',
    );
    return false;
  }

  function takeOrderType(orderTypeId: number | null, choice: string, unsavedMessage: string): Promise<void> {
    return whileLoading(context, async () => {
      await context.loadCheckoutFields(orderTypeId);
      const ticket = ticketRef.current;
      const orderId = savedOrderIdOf(ticket);
      if (orderId === null || orderTypeId === null) return showReady(unsavedMessage);
      await syncSavedTicketContext(ticket, `Saved ticket ${choice} saved to order #${orderId}.`);
    });
  }

  /** While the cashier goes on. */
  async function tellOrder({ clientOrderKey }: RestaurantPosTicket, send: () => Promise<unknown>, message: string) {
    // A save or a payment that has begun since sends the change itself, and owns the status line.
    const mayReport = () =>
      ticketRef.current.clientOrderKey === clientOrderKey && !context.orderMutationInFlightRef.isTaken();
    try {
      await send();
      if (mayReport()) showReady(message);
    } catch (error) {
      if (mayReport()) context.setTicketError(getDisplayError(error));
    }
  }

  async function syncCheckoutFields(clientOrderKey: string): Promise<void> {
    context.checkoutDataSyncTimeoutRef.current = null;
    const ticket = ticketRef.current;
    const orderId = savedOrderIdOf(ticket);
    // The ticket after a sale still names the paid order, and its empty form would replace that order's.
    if (orderId === null || ticket.clientOrderKey !== clientOrderKey) return;
    const send = () => ordersRepository.updateOrderCheckoutData(orderId, buildDynamicCheckoutDataList(ticket));
    await tellOrder(ticket, send, `Saved ticket checkout fields saved to order #${orderId}.`);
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
      changeTicket({ selectedTableId });
      showReady();
      // A running send of the kitchen's ends by setting the table that it began with.
      const sentId = await context.awaitCurrentAutosendMutation();
      const ticket = ticketRef.current;
      const orderId = savedOrderIdOf(ticket);
      if (orderId === null || selectedTableId === null || ticket.selectedTableId !== selectedTableId) return;
      // A save or a payment that has begun since sends the table itself.
      if (context.orderMutationInFlightRef.isTaken()) return;
      const tableNumber = statedNumber(resolveSelectedTableLabel(snapshotRef.current, selectedTableId));
      if (tableNumber === null) {
        return showReady(
          'Saved ticket table changed locally. Use Update Ticket to save a table with letters in its label.',
        );
      }
      const message = `Saved ticket table saved to order #${orderId}.`;
      // Seconds after the choice, the cashier is ringing up the next dish, and a cover would come in between.
      const sendNumber = () => ordersRepository.updateTableNumber(orderId, tableNumber);
      if (sentId !== null) return tellOrder(ticket, sendNumber, message);
      await whileLoading(context, () => syncSavedTicketContext(ticket, message, { includeCheckoutData: false }));
    },

    async onOrderTypeSelect(orderTypeId) {
      if (canSelectOrderType(orderTypeId)) await takeOrderType(orderTypeId, 'order type', 'Order details refreshed.');
    },

    onCheckoutFieldChange(fieldName, typed) {
      const { checkoutFields, checkoutFieldValues: values, clientOrderKey } = ticketRef.current;
      const field = checkoutFields.find((each) => each.fieldName === fieldName);
      const value = sanitizeCheckoutFieldValue(field, typed);
      const hasMoved = DELIVERY_ADDRESS_FIELD_NAMES.includes(fieldName) && value !== (values[fieldName] ?? '');
      changeTicket({ checkoutFieldValues: { ...values, ...(hasMoved && NO_POSITION), [fieldName]: value } });
      showReady();
      if (savedOrderIdOf(ticketRef.current) === null) return;
      clearTimeout(context.checkoutDataSyncTimeoutRef.current ?? undefined);
      context.checkoutDataSyncTimeoutRef.current = setTimeout(
        () => void syncCheckoutFields(clientOrderKey),
        FIELD_SYNC_MS,
      );
    },
  };
}
