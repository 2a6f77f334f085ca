/*
 * Fills a new state with thirty days of orders, three a day, beginning with today. Each sale picks
 * a product and a guest in rotation, is priced here, and goes through the ordinary order creation,
 * payment and marking as paid. The state must already hold its products, guests and pending
 * inventory. Nothing is random, so the same state and seeding time choose the same sales.
 */
import type { UnknownRecord } from '@brivel/core/values';
import type { GuestRecord } from '@brivel/records';
import { hasTables } from '../../workspace/order-types';
import { markPaid, recordPayment } from '../orders/order-payments';
import { createOrder } from '../orders/save-order';
import { DAY_MS, demoMoney, type DemoProduct, HOUR_MS, type LocalDemoState } from '../state';

const DAYS = 30;
const SALES_PER_DAY = 3;

const TAX_RATE = 0.0825;
const EXCISE_TAX_RATE = 0.12;
const TIP_RATE = 0.15;

interface Sale {
  readonly daysAgo: number;
  /** Its place in the day, from 0. */
  readonly slot: number;
  readonly product: DemoProduct;
  readonly guest: GuestRecord;
}

/** Today's sales are spread over the part of the day that has passed, so that none lies in the future. */
function timeOfSale({ daysAgo, slot }: Sale, seededAt: number): number {
  // Earlier days count back from the moment of seeding, with a later slot lying further back:
  // yesterday's slot 0 is 25 hours ago and its slot 2 is 27.
  if (daysAgo > 0) return seededAt - daysAgo * DAY_MS - (slot + 1) * HOUR_MS;
  // Midnight in the local time zone of the machine, not UTC.
  const midnight = new Date(seededAt).setHours(0, 0, 0, 0);
  // The first sale falls 30 percent into the time that has passed since midnight. Ten seconds
  // after midnight that is 3000 ms.
  const opening = midnight + 0.3 * Math.max(0, seededAt - midnight);
  // Each slot adds a fifth of what remains after the opening. With 7000 ms remaining, the slots
  // lie at 3000, 4400 and 5800 ms, so slot 2 is still in the past.
  return Math.floor(opening + slot * Math.max(0, seededAt - opening) * 0.2);
}

function orderOfSale(state: LocalDemoState, sale: Sale, seededAt: number): UnknownRecord {
  const cannabis = state.businessType === 'cannabis';
  const atTable = hasTables(state);
  const { daysAgo, slot, product, guest } = sale;
  const medicalGuest = cannabis && guest.userOtherInfoModel?.customerType === 'Medical';
  const saleMode = medicalGuest ? 'MEDICAL' : 'ADULT_USE';

  // The third sale of a day is for two pieces, and on every fifth day, today included, it also
  // gets 10 percent off.
  const quantity = slot === 2 ? 2 : 1;
  const subtotal = demoMoney(product.basePrice * quantity);
  const discount = slot === 2 && daysAgo % 5 === 0 ? demoMoney(subtotal * 0.1) : 0;
  const net = subtotal - discount;
  // All taxes and tips are taken on the discounted amount and rounded one by one before they are
  // added. For 16.00 less 1.60, the tax on 14.40 is 1.19 and the tip 2.16, which makes 17.75.
  const tax = demoMoney(net * TAX_RATE);
  // Only adult-use sales in a dispensary pay excise tax; a medical guest and a restaurant sale get
  // 0.
  const exciseTax = cannabis && !medicalGuest ? demoMoney(net * EXCISE_TAX_RATE) : 0;
  const tips = atTable ? demoMoney(net * TIP_RATE) : 0;

  return {
    customerId: guest.id,
    customerName: `${guest.firstName} ${guest.lastName}`,
    mobileNumber: guest.mobileNumber,
    emailId: guest.emailId,
    customer: guest,
    subtotal,
    discount,
    tax,
    exciseTax,
    tips,
    cannabisSaleMode: cannabis ? saleMode : null,
    medicalGuest,
    orderDate: timeOfSale(sale, seededAt),
    totalAmount: demoMoney(net + tax + exciseTax + tips),
    orderTypeId: 1,
    tableNumber: atTable ? String(slot + 1) : null,
    orderDetailsModelList: [
      {
        productId: product.id,
        productName: product.name,
        basePrice: product.basePrice,
        quantity,
        categoryId: product.categoryId,
        productCannabisModel: product.productCannabisModel,
        cannabisBarcodeId: product.productCannabisModel?.barcodeId,
        cannabisQuantityPerUnit: product.productCannabisModel?.cannabisQuantity,
      },
    ],
  };
}

/** A month of sales, from today backwards. Today's last one stays open. */
export function seedSales(state: LocalDemoState, seededAt: number): void {
  // Pending products have a price of 0 and no compliance profile, so they are kept out of the
  // sales.
  const onSale = state.products.filter((product) => !state.pendingInventory.has(product.id));
  for (let daysAgo = 0; daysAgo < DAYS; daysAgo += 1) {
    for (let slot = 0; slot < SALES_PER_DAY; slot += 1) {
      // Product and guest move on together, one step per slot and one per day. Since the lists
      // differ in length, the pairs vary. With an empty list the remainder is NaN, the lookup
      // gives undefined, and the check below throws.
      const product = onSale[(daysAgo + slot) % onSale.length];
      const guest = state.guests[(daysAgo + slot) % state.guests.length];
      if (!product || !guest) throw new Error('The demo has no products or guests to seed sales with.');

      const sale = { daysAgo, slot, product, guest };
      const order = createOrder(state, orderOfSale(state, sale, seededAt));
      // The order exists by now but receives no payment, which leaves it as the single open one.
      if (daysAgo === 0 && slot === 2) continue;
      recordPayment(state, order, { amount: order.totalAmount, paymentType: slot === 1 ? 'card' : 'cash' });
      markPaid(order);
    }
  }
}
