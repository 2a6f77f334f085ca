import { applyCompletedSaleToCatalogProducts } from '@brivel/catalog';
import { beginNativeRegisterOperation } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import { device } from '@brivel/device';
import { calculateMobileTicketDraft } from '@brivel/payments';
import { explainReceiptFailure } from '@brivel/printing';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { recordMobileRldSale } from '@brivel/regulator';
import { hasKitchenTicketSetup } from '../../kitchen/kitchen-ticket-setup';
import type { CashConfirmation, TicketLabelLine } from '../../state/sheets';
import { isCannabisStore, storeIdOf } from '../../state/store-facts';
import { createPostCheckoutTicket } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { replaceTicket } from '../order/ticket-ending';
import { autoPrintCompletedReceipt, receiptNewsOf, type AutoPrintOptions } from './sale-receipt';

export interface Sale {
  readonly snapshot: BootstrapSnapshot;
  /** As it was paid, with the payment option that paid it. */
  readonly ticket: RestaurantPosTicket;
  /** Negative for a sale that only this device has. */
  readonly orderId: number | null;
}

type Tender = Pick<CashConfirmation, 'method' | 'cashTendered' | 'changeDue'>;

export const PAID_BY_CARD: Tender = { method: 'card', cashTendered: 0, changeDue: 0 };

export interface ReceiptPlan extends AutoPrintOptions {
  /** Stands before the reason why the receipt failed, in the register's line. */
  readonly saved: string;
  /** For a device that neither prints by itself nor opens the drawer. */
  readonly whenNotPrinted?: string;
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
async function completedKitchenTicketHint(
  context: RestaurantPosActionContext,
  { orderId, snapshot }: Sale,
): Promise<string | null> {
  if (!isPositiveId(orderId) || !context.workspaceSession.isPersonalDevice) return null;
  if (!(await hasKitchenTicketSetup(snapshot.businessType))) return null;
  return 'Use Send to kitchen to confirm kitchen printing at the store.';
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

function confirmationOf(sale: Sale, tender: Tender): CashConfirmation {
  return {
    ...tender,
    orderId: sale.orderId,
    totalDue: calculateMobileTicketDraft(sale.snapshot, sale.ticket).total,
    canPrintReceipt: Boolean(sale.orderId),
    printingReceipt: true,
    receiptStatusMessage: null,
    labelLines: ticketLabelLines(sale.ticket),
  };
}

/**
 * Shows the change at once, and later what came of the receipt: a printer that is switched off takes up to half a
 * minute to fail. Never rejects.
 */
export async function confirmSale(
  context: RestaurantPosActionContext,
  sale: Sale,
  tender: Tender,
  plan: ReceiptPlan,
  isSameOperator: () => boolean,
): Promise<void> {
  // A lock that is due waits, so that whoever sold reads the outcome.
  const endOperation = beginNativeRegisterOperation();
  context.setCashConfirmation(confirmationOf(sale, tender));
  const receipt = await autoPrintCompletedReceipt(sale.orderId, sale.snapshot, plan);
  const hint = await completedKitchenTicketHint(context, sale);

  const showNews = receiptNewsOf(context, sale.orderId);
  if (isSameOperator()) {
    showNews({ printingReceipt: false, receiptStatusMessage: hint ?? receipt ?? plan.whenNotPrinted ?? null });
    // The confirmation may be closed by now.
    if (receipt?.startsWith(`${plan.failurePrefix}:`)) {
      const { title, message } = explainReceiptFailure(receipt);
      context.setMessage(`${plan.saved} ${title}. ${message}`);
    }
  } else {
    showNews({ printingReceipt: false });
  }
  endOperation();
}
