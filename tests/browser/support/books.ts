import { expect } from 'vitest';
import type { Business } from '../../../tools/test-service';

const CARLOS = 2;

const cents = (dollars: number) => Math.round(dollars * 100);

export const newestOrderId = (business: Business) => Math.max(...business.demo().orders.map(({ id }) => id));

/** Carlos's orders as the service has them, oldest first, in cents. */
export function booksOf(business: Business) {
  return business
    .demo()
    .orders.filter(({ cashierId, deleted }) => cashierId === CARLOS && !deleted)
    .sort((one, other) => one.id - other.id)
    .map(({ paid, totalAmount, orderPayments }) => ({
      paid,
      total: cents(totalAmount),
      payments: orderPayments.map(({ paymentType, amount }) => `${paymentType} ${cents(amount)}`),
      refunded: orderPayments.reduce((sum, { refundAmount }) => sum + cents(refundAmount), 0),
    }));
}

/** In cents, the amount that ends the first line of a paper that begins with `label`. */
export function printed(paper: string | undefined, label: string): number {
  const amount = RegExp(`^ *${label}.*\\$([\\d,.]+) *$`, 'm').exec(paper ?? '')?.[1];
  if (!amount) throw new Error(`No "${label}" stands on this paper:\n${paper}`);
  return cents(Number(amount.replaceAll(',', '')));
}

export function expectPrinted(paper: string | undefined, amounts: Readonly<Record<string, number>>): void {
  expect(Object.fromEntries(Object.keys(amounts).map((label) => [label, printed(paper, label)]))).toEqual(amounts);
}
