import { beginNativeRegisterOperation } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import { calculateMobileTicketDraft } from '@brivel/payments';
import { explainReceiptFailure } from '@brivel/printing';
import { hasKitchenTicketSetup } from '../../kitchen/kitchen-ticket-setup';
import type { CashConfirmation } from '../../state/sheets';
import { ticketLabelLines } from '../../ticket/label-lines';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { Sale } from './completed-sale';
import { autoPrintCompletedReceipt, receiptNewsOf, type AutoPrintOptions } from './sale-receipt';

type Tender = Pick<CashConfirmation, 'method' | 'cashTendered' | 'changeDue' | 'kitchenNotice'>;

export const PAID_BY_CARD: Tender = { method: 'card', cashTendered: 0, changeDue: 0 };

export interface ReceiptPlan extends AutoPrintOptions {
  /** Stands before the reason why the receipt failed, in the register's line. */
  readonly saved: string;
  /** For a device that neither prints by itself nor opens the drawer. */
  readonly whenNotPrinted?: string;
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

function confirmationOf(sale: Sale, tender: Tender): CashConfirmation {
  return {
    ...tender,
    orderId: sale.orderId,
    totalDue: calculateMobileTicketDraft(sale.snapshot, sale.ticket).total,
    canPrintReceipt: Boolean(sale.orderId),
    printingReceipt: true,
    receiptStatusMessage: null,
    labelLines: ticketLabelLines(sale.ticket.cart),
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
      const { title, message, about } = explainReceiptFailure(receipt);
      const line = `${plan.saved} ${title}. ${message}`;
      context.setMessage(line);
      if (about !== 'drawer') showNews({ failedPrintLine: line });
    }
  } else {
    showNews({ printingReceipt: false });
  }
  endOperation();
}
