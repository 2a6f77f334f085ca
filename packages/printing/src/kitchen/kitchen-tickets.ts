import { cashierApi, reportMobilePrinterFailure, type PrinterFailureInput } from '@brivel/api';
import { getActiveOfflineRuntimeScope, isOfflineRuntimeScopeActive, type OfflineRuntimeScope } from '@brivel/core';
import {
  kitchenTicketItems,
  normalizeAdminOrderPayload,
  orderDetailsForKitchenDisplay,
  type AdminOrderPayload,
} from '@brivel/receipts';
import { loadOrderToPrint, ordersOnDevice, type OrdersOnDevice } from '../orders/orders-on-device';
import { QUEUE_MESSAGES } from '../queue/messages';
import { createTurnsByKey } from '../queue/turns-by-key';
import { printService, type PrintService } from '../service/print-service';
import type { PrintJobRequest } from '../service/service.types';
import { createAutoPrintedOrders } from './auto-printed-orders';
import { kitchenTicketJob } from './ticket-job';

export interface KitchenTicketPrintRequest {
  /** Negative for an order kept on the device. */
  readonly orderId: number;
  readonly restaurantName?: string | null;
  /** Someone asked for it. Any other print is automatic, and happens at most once for an order. */
  readonly manual?: boolean;
}

export interface KitchenTicketPrintResult {
  /** True also for a ticket that was held or skipped. */
  readonly ok: boolean;
  readonly message: string;
}

/** Rejects only when the device's own storage can't be read. */
export type PrintKitchenTicket = (request: KitchenTicketPrintRequest) => Promise<KitchenTicketPrintResult>;

interface KitchenTicketParts {
  readonly print: PrintService['print'];
  readonly ordersOnDevice: OrdersOnDevice;
  readonly reportFailure: (failure: PrinterFailureInput) => void;
}

/** Order ids repeat between owners, so nothing is claimed, printed or committed under another than the one who asked. */
interface TicketRun extends KitchenTicketPrintRequest {
  readonly owner: OfflineRuntimeScope;
}

interface TicketClaim {
  readonly claimToken: string | null;
}

const UNCLAIMED: KitchenTicketPrintResult = {
  ok: false,
  message:
    'Kitchen ticket not printed: Brivel couldn’t check whether another register has printed it. Ask the kitchen, then print it from the order if needed.',
};
const OWNER_CHANGED: KitchenTicketPrintResult = { ok: false, message: QUEUE_MESSAGES.ownerChanged };

/** The ticket has gone out, or not, whatever becomes of the record of it; a failure here would invite a second one. */
const forTheRecord = (write: Promise<unknown>) => write.catch(() => undefined);

function isEveryCourseHeld({ orderDetailsModelList: lines = [] }: AdminOrderPayload): boolean {
  return lines.some((line) => line.restaurantService) && orderDetailsForKitchenDisplay(lines).length === 0;
}

export function createKitchenTickets(parts: KitchenTicketParts): PrintKitchenTicket {
  const autoPrinted = createAutoPrintedOrders();
  const inTurn = createTurnsByKey();

  /** Null when the ticket is not this register's to print. */
  async function claimAutoPrint({ orderId, owner }: TicketRun): Promise<TicketClaim | null | 'unanswered'> {
    if (orderId < 0) return (await autoPrinted.has(orderId, owner)) ? null : { claimToken: null };
    // Another register may hold the claim then, and two tickets mean cooking the order twice.
    const claim = await cashierApi.orderManagement.reserveKitchenAutoPrint(orderId).catch(() => 'unanswered' as const);
    return claim === 'unanswered' || claim.firstAutoPrint ? claim : null;
  }

  async function send({ orderId, manual, owner }: TicketRun, job: PrintJobRequest): Promise<KitchenTicketPrintResult> {
    if (!isOfflineRuntimeScopeActive(owner)) return OWNER_CHANGED;
    const { success, message } = await parts.print(job);
    if (!success) return { ok: false, message: message || 'Kitchen printer did not accept the print job.' };
    if (orderId >= 0 && isOfflineRuntimeScopeActive(owner)) {
      const commit = { printed: true, mode: 'CHANGES_ONLY', source: manual ? 'MOBILE_MANUAL' : 'MOBILE_AUTO' };
      const key = `mobile-kitchen-${manual ? 'manual' : 'auto'}-${orderId}`;
      await forTheRecord(cashierApi.orderManagement.commitKitchenSend(orderId, commit, key));
    }
    return { ok: true, message: message || 'Kitchen ticket sent.' };
  }

  async function printTicket(request: TicketRun): Promise<KitchenTicketPrintResult> {
    const { orderId, restaurantName, manual, owner } = request;
    const order = await loadOrderToPrint(orderId, parts.ordersOnDevice).then(
      normalizeAdminOrderPayload,
      () => undefined,
    );
    if (!isOfflineRuntimeScopeActive(owner)) return OWNER_CHANGED;
    if (!order) {
      const message = `Could not load ${orderId < 0 ? 'offline order' : 'order'} for kitchen ticket.`;
      parts.reportFailure({ orderId, message, manual, context: { stage: 'load-order' } });
      return { ok: false, message };
    }
    if (order.deleted && kitchenTicketItems(order).length === 0) {
      return { ok: true, message: 'Kitchen ticket skipped (this order was deleted or merged).' };
    }
    if (isEveryCourseHeld(order)) return { ok: true, message: 'Kitchen ticket held: fire a course before printing.' };
    // Before the claim: were the app killed in between, no other register would print the ticket.
    const job = await kitchenTicketJob(order, restaurantName);
    if (manual) return send(request, job);
    if (!isOfflineRuntimeScopeActive(owner)) return OWNER_CHANGED;

    const claim = await claimAutoPrint(request);
    if (claim === 'unanswered') return UNCLAIMED;
    if (!claim) return { ok: true, message: 'Kitchen ticket skipped (already printed for this order).' };
    const result = await send(request, job);
    await forTheRecord(autoPrinted.add(orderId, owner));
    if (claim.claimToken && isOfflineRuntimeScopeActive(owner)) {
      await forTheRecord(
        cashierApi.orderManagement.completeKitchenAutoPrint(orderId, {
          claimToken: claim.claimToken,
          status: result.ok ? 'SUCCEEDED' : 'FAILED',
          failureMessage: result.ok ? null : result.message,
        }),
      );
    }
    return result;
  }

  // Side by side, two automatic prints of an order on the device would both find it not yet printed.
  return (request) => {
    const run = { ...request, manual: request.manual === true, owner: getActiveOfflineRuntimeScope() };
    return inTurn(String(run.orderId), () => printTicket(run));
  };
}

export const printKitchenTicketMobile = createKitchenTickets({
  print: printService.print,
  ordersOnDevice,
  reportFailure: reportMobilePrinterFailure,
});
