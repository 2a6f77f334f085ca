import { asList, asRecord, statedNumber, textOf } from '@brivel/core/values';

/** A dispense as the regulator has it. A text that it doesn't state is empty. */
export interface RldOrderLookupResult {
  readonly retailDispenseTicketId: number;
  readonly orderNumber: string;
  readonly ticketStatus: string;
  readonly roomType: string;
  readonly orderSource: string;
  readonly grandTotalAmount: number | null;
  readonly totalItems: number;
}

/** Null for a reply that names no ticket. */
export function readRldOrderLookup(reply: unknown): RldOrderLookupResult | null {
  const ticket = asRecord(reply);
  const retailDispenseTicketId = statedNumber(ticket.retailDispenseTicketId);
  if (retailDispenseTicketId === null) return null;
  return {
    retailDispenseTicketId,
    orderNumber: textOf(ticket.orderNumber),
    ticketStatus: textOf(ticket.ticketStatus),
    roomType: textOf(ticket.roomType),
    orderSource: textOf(ticket.orderSource),
    grandTotalAmount: statedNumber(ticket.grandTotalAmount),
    totalItems: statedNumber(ticket.totalItems) ?? asList(ticket.items).length,
  };
}
