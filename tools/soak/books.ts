import type { DemoOrder } from '@brivel/demo';
import type { ReaderPaymentIntent } from '@brivel/device';
import { plainCents } from '@brivel/sale-rules';
import type { Customer, WaitingWork } from './protocol';

/** One customer, as the cashier, the printer and the card reader saw them. */
export interface Visit {
  customer: Customer;
  readonly papers: string[];
  readonly cardCharges: ReaderPaymentIntent[];
}

export interface DayRecord {
  readonly kills: number;
  readonly requests: number;
  readonly faults: number;
  readonly visits: readonly Visit[];
  readonly orders: readonly DemoOrder[];
  readonly waiting: readonly WaitingWork[];
}

export const FATES = ['on the service', 'waiting for a person', 'lost', 'doubled'] as const;

export interface Verdict {
  readonly visit: Visit;
  readonly fate: (typeof FATES)[number];
  readonly why: string;
  /** Orders of the same ticket that stand open beside the sale. */
  readonly unpaidCopies: number;
  readonly paperFault: string | null;
}

function paperFault({ customer, papers }: Visit): string | null {
  if (papers.length > 1) return 'printed twice';
  const [paper] = papers;
  if (paper === undefined) return customer.isReceiptReported ? 'reported, and never printed' : null;
  return paper.includes(((customer.totalCents ?? 0) / 100).toFixed(2)) ? null : 'without the total that was charged';
}

const isSale = ({ paid, kdsTicketState }: DemoOrder, { wants }: Customer): boolean =>
  wants === 'tab' ? kdsTicketState === 'COMMITTED' : paid;

function fateOf(
  { customer, cardCharges }: Visit,
  orders: DemoOrder[],
  waiting: WaitingWork[],
): [Verdict['fate'], string] {
  const sales = orders.filter((order) => isSale(order, customer));
  const payments = orders.flatMap(({ orderPayments }) => orderPayments);
  if (sales.length > 1) return ['doubled', `orders ${sales.map(({ id }) => id).join(' and ')}`];
  if (payments.length > 1) return ['doubled', `${payments.length} payments on its orders`];
  if (cardCharges.length > 1) return ['doubled', `${cardCharges.length} charges of the card`];

  const [sale] = sales;
  if (sale && customer.wants === 'card' && cardCharges.length === 0) return ['lost', 'booked, and no card charged'];
  if (sale && plainCents(sale.totalAmount) !== customer.totalCents) {
    return ['lost', `booked as ${sale.totalAmount}, and charged ${customer.totalCents} cents`];
  }
  const upload = waiting.find(({ ticketKey }) => ticketKey !== null);
  if (sale && upload) return ['doubled', `order ${sale.id}, and on the device ${upload.what}`];
  if (sale) return ['on the service', ''];
  if (waiting.length > 0) return ['waiting for a person', waiting.map(({ what }) => what).join(' and ')];
  return ['lost', 'neither on the service nor before a person'];
}

/** Sets what happened at the counter against what the service and the device hold. Each order counts for one customer. */
export function audit({ visits, orders, waiting }: DayRecord): Verdict[] {
  const unclaimed = new Set(orders.filter(({ deleted }) => !deleted));
  const verdicts = visits.map((visit) => {
    const isOwn = (key: unknown) => visit.customer.ticketKeys.some((own) => own === key);
    const own = [...unclaimed].filter((order) => isOwn(order.clientOrderKey) && unclaimed.delete(order));
    const work = waiting.filter(({ ticketKey, orderId }) => isOwn(ticketKey) || own.some(({ id }) => id === orderId));
    const [fate, why] = fateOf(visit, own, work);
    const unpaidCopies = fate === 'on the service' ? own.filter((order) => !isSale(order, visit.customer)).length : 0;
    return { visit, fate, why, unpaidCopies, paperFault: paperFault(visit) };
  });
  if (unclaimed.size > 0)
    throw new Error(`No customer had the orders ${[...unclaimed].map(({ id }) => id).join(', ')}.`);
  return verdicts;
}
