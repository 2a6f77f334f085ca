import { applyCompletedSaleToCatalogProducts, cacheGuests } from '@brivel/catalog';
import { device } from '@brivel/device';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { patientAfterSale, recordMobileRldSale } from '@brivel/regulator';
import { isCannabisStore, storeIdOf } from '../../state/store-facts';
import { createPostCheckoutTicket } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { replaceTicket } from '../order/replace-ticket';

export interface Sale {
  readonly snapshot: BootstrapSnapshot;
  /** As it was paid, with the payment option that paid it. */
  readonly ticket: RestaurantPosTicket;
  /** Negative for a sale that only this device has. */
  readonly orderId: number | null;
}

/** "Card payment recorded for order #7." */
export const forOrder = (what: string, orderId: number | null) =>
  orderId ? `${what} for order #${orderId}.` : `${what}.`;

export function completeSale(
  context: RestaurantPosActionContext,
  { snapshot, ticket, orderId }: Omit<Sale, 'snapshot'> & { readonly snapshot: BootstrapSnapshot | null },
  paymentIntentId: string | null = null,
): void {
  const optionId = ticket.selectedPaymentCapabilityId;
  replaceTicket(context, snapshot, createPostCheckoutTicket(ticket, snapshot, optionId, orderId, paymentIntentId));
}

export function closePaymentSheets(context: RestaurantPosActionContext): void {
  context.setManualCardPayment(null);
  context.setTerminalPayment(null);
}

/** For a cashier who takes no card after all: the status line would go on saying that the order is ready for one. */
export function cancelPaymentSheets(context: RestaurantPosActionContext): void {
  closePaymentSheets(context);
  context.setMessage(null);
}

/** Only a sale without a connection goes by this copy of a patient's balance. */
export function lowerPatientBalance(ticket: RestaurantPosTicket): void {
  const patient = ticket.testMode ? null : patientAfterSale(ticket);
  if (!patient) return;
  cacheGuests([patient]).catch((error: unknown) =>
    device.log.warn("The sale was not taken off the patient's balance on this device.", error),
  );
}

/**
 * Lowers what this device knows of the shelves, and of a patient's allotment, until the service is asked again. A sale in
 * Test Mode moves no goods.
 */
export function recordCompletedSaleStock(context: RestaurantPosActionContext, { snapshot, ticket }: Sale): void {
  if (ticket.testMode) return;
  const storeId = storeIdOf(snapshot);
  if (isCannabisStore(snapshot) && storeId !== null) {
    const goods = ticket.cart.filter((line) => line.lineType !== 'bundle_parent');
    // What was sold need not be of the category in view.
    const known = [...context.products, ...snapshot.initialProducts];
    // The sale stands, and the regulator's next list corrects the figure.
    recordMobileRldSale(storeId, known, goods).catch((error: unknown) =>
      device.log.warn("The sale was not taken off this device's regulator stock.", error),
    );
  }
  lowerPatientBalance(ticket);
  context.changeProducts((products) => applyCompletedSaleToCatalogProducts(products, ticket.cart));
}
