import { applyCompletedSaleToCatalogProducts } from '@brivel/catalog';
import { device } from '@brivel/device';
import { calculateMobileTicketDraft } from '@brivel/payments';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { recordMobileRldSale } from '@brivel/regulator';
import { hasKitchenTicketSetup } from '../../kitchen/kitchen-ticket-setup';
import type { CashConfirmation, TicketLabelLine } from '../../state/sheets';
import { isCannabisStore, storeIdOf } from '../../state/store-facts';
import { createPostCheckoutTicket } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { replaceTicket } from '../order/ticket-ending';
import { autoPrintCompletedReceipt, ONLINE_RECEIPT } from './sale-receipt';

export interface Sale {
  readonly snapshot: BootstrapSnapshot;
  /** As it was paid, with the payment option that paid it. */
  readonly ticket: RestaurantPosTicket;
  /** Negative for a sale that only this device has. */
  readonly orderId: number | null;
}

type Tender = Pick<CashConfirmation, 'method' | 'cashTendered' | 'changeDue'>;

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

/** Lowers what the shelves show until the service's next list does. A sale in Test Mode moves no goods. */
export function recordCompletedSaleStock(context: RestaurantPosActionContext, { snapshot, ticket }: Sale): void {
  if (ticket.testMode) return;
  const storeId = storeIdOf(snapshot);
  if (isCannabisStore(snapshot) && storeId !== null) {
    const goods = ticket.cart.filter((line) => line.lineType !== 'bundle_parent');
    // The sale stands, and the regulator's next list corrects the figure.
    recordMobileRldSale(storeId, context.products, goods).catch((error: unknown) =>
      device.log.warn("The sale was not taken off this device's regulator stock.", error),
    );
  }
  context.setProducts((products) => applyCompletedSaleToCatalogProducts(products, ticket.cart));
}

/** A handheld prints nothing for the kitchen by itself. */
export async function completedKitchenTicketHint(
  context: RestaurantPosActionContext,
  { orderId, snapshot }: Sale,
): Promise<string | null> {
  if (!orderId || !context.workspaceSession.isPersonalDevice) return null;
  if (!(await hasKitchenTicketSetup(snapshot.businessType))) return null;
  return orderId < 0
    ? 'Sync this offline order before sending it to the store kitchen.'
    : 'Use Send to kitchen to confirm kitchen printing at the store.';
}

function ticketLabelLines({ cart }: RestaurantPosTicket): TicketLabelLine[] {
  return cart.map((line) => ({
    id: line.lineId,
    productId: line.lineType === 'custom' ? null : line.productId,
    name: line.name,
    qty: line.quantity,
    variantSelections: line.variants,
    addonSelections: line.addons,
    cannabisClassification: line.cannabisClassification,
    productCannabisModel: line.productCannabisModel ?? line.productCannabis,
  }));
}

export function confirmationOf(sale: Sale, tender: Tender, receiptStatusMessage: string | null): CashConfirmation {
  return {
    orderId: sale.orderId,
    method: tender.method,
    totalDue: calculateMobileTicketDraft(sale.snapshot, sale.ticket).total,
    cashTendered: tender.cashTendered,
    changeDue: tender.changeDue,
    canPrintReceipt: Boolean(sale.orderId),
    printingReceipt: false,
    receiptStatusMessage,
    labelLines: ticketLabelLines(sale.ticket),
  };
}

/** The receipt of a card sale, which never opens the drawer, and its confirmation. */
export async function confirmCardSale(
  context: RestaurantPosActionContext,
  sale: Sale,
  isSameOperator: () => boolean,
  whenNotPrinted: string | null = null,
): Promise<void> {
  const receipt = await autoPrintCompletedReceipt(sale.orderId, sale.snapshot, {
    ...ONLINE_RECEIPT,
    openDrawer: false,
  });
  const hint = await completedKitchenTicketHint(context, sale);
  if (!isSameOperator()) return;
  const tender: Tender = { method: 'card', cashTendered: 0, changeDue: 0 };
  context.setCashConfirmation(confirmationOf(sale, tender, hint ?? receipt ?? whenNotPrinted));
}
