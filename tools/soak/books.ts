import type { DemoOrder, DemoPayment } from '@brivel/demo';
import type { ReaderPaymentIntent } from '@brivel/device';
import { plainCents, sumOf } from '@brivel/sale-rules';
import type { Customer, WaitingWork } from './protocol';

export interface Charge {
  readonly intent: ReaderPaymentIntent;
  /** Null until the reader has uploaded it. */
  readonly id: string | null;
  /** Of a stored payment this is known only once it is uploaded, when the customer has left. */
  readonly isApproved: boolean;
}

/** One customer, as the cashier, the printer and the card reader saw them. */
export interface Visit {
  customer: Customer;
  readonly papers: string[];
  readonly cardCharges: Charge[];
}

export interface DayRecord {
  readonly kills: number;
  readonly requests: number;
  readonly faults: number;
  readonly visits: readonly Visit[];
  readonly orders: readonly DemoOrder[];
  readonly waiting: readonly WaitingWork[];
  /** What the state holds of an order. Null where it is told of none. */
  readonly unitsAtState: ((order: DemoOrder) => { readonly held: number; readonly sold: number }) | null;
}

export const FATES = ['on the service', 'waiting for a person', 'lost', 'doubled'] as const;

type Fate = readonly [Verdict['fate'], string];

export interface Verdict {
  readonly visit: Visit;
  readonly fate: (typeof FATES)[number];
  readonly why: string;
  /** Orders of the same ticket that stand open beside the sale. */
  readonly unpaidCopies: number;
  readonly paperFault: string | null;
  readonly unitsAtState: number;
  readonly stateFault: string | null;
}

function paperFault({ customer, papers }: Visit): string | null {
  if (papers.length > 1) return 'printed twice';
  const [paper] = papers;
  if (paper === undefined) return customer.isReceiptReported ? 'reported, and never printed' : null;
  return paper.includes(((customer.totalCents ?? 0) / 100).toFixed(2)) ? null : 'without the total that was charged';
}

const isLeftUnpaid = ({ wants, errand, orderId }: Customer) => wants === 'tab' && !(errand && orderId);

const isSale = ({ paid, kdsTicketState }: DemoOrder, customer: Customer): boolean =>
  isLeftUnpaid(customer) ? kdsTicketState === 'COMMITTED' : paid;

const dollars = (cents: number) => (cents / 100).toFixed(2);

const approvedCharges = ({ cardCharges }: Visit) => cardCharges.filter(({ isApproved }) => isApproved);

/** Each card is on its order once, with the amount that it was charged. */
function cardFault(visit: Visit, payments: readonly DemoPayment[]): Fate | null {
  for (const { id, intent } of approvedCharges(visit)) {
    const booked = payments.filter(({ stripePaymentIntentId }) => id !== null && stripePaymentIntentId === id);
    if (booked.length > 1)
      return ['doubled', `a card of ${dollars(intent.amount ?? 0)} is booked ${booked.length} times`];
    const [payment] = booked;
    if (payment && plainCents(payment.amount) !== intent.amount) {
      return ['lost', `a card was charged ${dollars(intent.amount ?? 0)}, and ${payment.amount} is booked`];
    }
  }
  return null;
}

/** What the customer gave, what is booked, and what the order comes to are the same. */
function moneyFault(visit: Visit, sale: DemoOrder): Fate | null {
  const { customer } = visit;
  const total = plainCents(sale.totalAmount);
  const booked = sumOf(sale.orderPayments, ({ amount }) => plainCents(amount));
  const given = customer.handedCents + sumOf(approvedCharges(visit), ({ intent }) => intent.amount ?? 0);
  const refunded = sumOf(sale.orderPayments, ({ refundAmount }) => plainCents(refundAmount));
  const units = sumOf(sale.orderDetails, ({ quantity }) => quantity);
  const owed = isLeftUnpaid(customer) ? 0 : total;
  if (isLeftUnpaid(customer) && total !== customer.totalCents) {
    return ['lost', `saved as ${dollars(total)}, and rung up as ${dollars(customer.totalCents ?? 0)}`];
  }
  if (given !== owed) return [given > owed ? 'doubled' : 'lost', `${dollars(given)} given for ${dollars(owed)}`];
  if (booked !== owed) return [booked > owed ? 'doubled' : 'lost', `${dollars(booked)} booked for ${dollars(owed)}`];
  if (refunded !== customer.refundedCents) {
    const isMore = refunded > customer.refundedCents;
    return [isMore ? 'doubled' : 'lost', `${dollars(refunded)} refunded for ${dollars(customer.refundedCents)}`];
  }
  if (units !== customer.units) {
    return [units > customer.units ? 'doubled' : 'lost', `${units} products on the order, and ${customer.units} sold`];
  }
  return null;
}

function fateOf(visit: Visit, orders: readonly DemoOrder[], waiting: readonly WaitingWork[]): Fate {
  const sales = orders.filter((order) => isSale(order, visit.customer));
  if (sales.length > 1) return ['doubled', `orders ${sales.map(({ id }) => id).join(' and ')}`];
  const payments = orders.flatMap(({ orderPayments }) => orderPayments);
  const [sale] = sales;
  const fault = cardFault(visit, payments) ?? (sale ? moneyFault(visit, sale) : null);
  if (fault) return fault;

  const upload = waiting.find(({ ticketKey }) => ticketKey !== null);
  if (sale && upload) return ['doubled', `order ${sale.id}, and on the device ${upload.what}`];
  if (sale) return ['on the service', ''];
  if (waiting.length > 0) return ['waiting for a person', waiting.map(({ what }) => what).join(' and ')];
  const wasDeclinedLate = visit.cardCharges.some(({ isApproved }) => !isApproved);
  if (wasDeclinedLate && orders.length > 0)
    return ['waiting for a person', 'unpaid order whose stored card was declined'];
  return ['lost', 'neither on the service nor before a person'];
}

/** The state holds what was sold, and nothing that wasn't. */
function stateFault(orders: readonly DemoOrder[], unitsAtState: DayRecord['unitsAtState']): string | null {
  for (const order of unitsAtState ? orders : []) {
    const { held = 0, sold = 0 } = unitsAtState?.(order) ?? {};
    if (!order.paid && held > 0) return `the state holds ${held} units of order ${order.id}, which is unpaid`;
    if (order.paid && held !== sold) return `the state holds ${held} units of order ${order.id}, and ${sold} were sold`;
  }
  return null;
}

/** Sets what happened at the counter against what the service and the device hold. Each order counts for one customer. */
export function audit({ visits, orders, waiting, unitsAtState }: DayRecord): Verdict[] {
  const unclaimed = new Set(orders);
  const verdicts = visits.map((visit) => {
    const isOwn = (key: unknown) => visit.customer.ticketKeys.some((own) => own === key);
    const all = [...unclaimed].filter((order) => isOwn(order.clientOrderKey) && unclaimed.delete(order));
    const own = all.filter(({ deleted }) => !deleted);
    const work = waiting.filter(({ ticketKey, orderId }) => isOwn(ticketKey) || own.some(({ id }) => id === orderId));
    const [fate, why] = fateOf(visit, own, work);
    const unpaidCopies = fate === 'on the service' ? own.filter((order) => !isSale(order, visit.customer)).length : 0;
    return {
      visit,
      fate,
      why,
      unpaidCopies,
      paperFault: paperFault(visit),
      unitsAtState: sumOf(all, (order) => unitsAtState?.(order).held ?? 0),
      stateFault: stateFault(all, unitsAtState),
    };
  });
  const left = [...unclaimed].filter(({ deleted }) => !deleted);
  if (left.length > 0) throw new Error(`No customer had the orders ${left.map(({ id }) => id).join(', ')}.`);
  return verdicts;
}
