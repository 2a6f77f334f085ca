/*
 * Holds the sample stores, orders and reports that tests share, all placed around one fixed moment
 * so that printed dates don't depend on the clock. The two orders pass through the normalizer in
 * different spellings, one with snake_case keys and one with camelCase. The dinner's figures agree
 * with each other: two tacos at 4.50 + 0.50 + 0.75 make 11.50, the stew is 11 - 2 + 1, and the
 * drinks are 7. That is 28.50, and with 2.28 tax, 5 tip and 1 off it comes to 34.78. Changing one
 * figure means changing those that follow from it.
 */
import { buildReceiptFormattingContext, type ReceiptContextOptions } from '../customer/context';
import type { ReceiptSurroundings } from '../customer/receipt-text';
import { normalizeAdminOrderPayload } from '../order/normalize-order';
import type { CloseoutReport } from '../reports/closeout-report';

/** 12:05:09 on a Wednesday in New Mexico. */
export const SOLD_AT = Date.UTC(2026, 3, 22, 18, 5, 9);

/** A minute later. A receipt whose total isn't what was paid fails its test. */
export const atTheRegister: ReceiptSurroundings = {
  now: SOLD_AT + 60_000,
  timeZone: 'America/Denver',
  // Throwing turns any logged message into a failed test, with the details in the error's text.
  logError(message, details) {
    throw new Error(`${message} ${JSON.stringify(details)}`);
  },
};

/**
 * The options are spread last and replace whole members. A test that passes its own receiptLayout
 * must repeat paperWidthChars in it, or the width given as the first argument is lost.
 */
export function restaurant(paperWidthChars: number, options: ReceiptContextOptions = {}) {
  return buildReceiptFormattingContext(
    {
      restaurantName: 'Mesa Verde Taqueria',
      businessType: 'restaurant',
      storeContext: { address: '12 Plaza Rd, Santa Fe, NM 87501' },
    },
    { taxRatePercent: 8, receiptLayout: { paperWidthChars }, ...options },
  );
}

/**
 * Has a license number and an excise rate but no address, unlike the restaurant. Options override
 * these members in the same way.
 */
export function dispensary(paperWidthChars: number, options: ReceiptContextOptions = {}) {
  return buildReceiptFormattingContext(
    { restaurantName: 'High Desert Dispensary', businessType: 'cannabis' },
    {
      licenseNumber: 'CCD-2026-0042',
      taxRatePercent: 8,
      exciseTaxRatePercent: 0.12,
      receiptLayout: { paperWidthChars },
      ...options,
    },
  );
}

/** As the service sends it: 11.50 + 10.00 + 7.00, 8 % tax, 1.00 off, 5.00 tip. */
export const dinner = normalizeAdminOrderPayload({
  id: 4711,
  order_number: 'kq-00a1b2c3d4e5f607',
  order_date: SOLD_AT,
  order_type_model: { type: 'Dine In', kind: 'DINE_IN' },
  table_number: 7,
  cashier_model: { id: 3, first_name: 'Ana Maria', last_name: 'Ortiz' },
  customer_name: 'Robin  Sample',
  customer: { loyalty_points: 42 },
  order_message: 'Birthday at this table, please bring the flan with a candle',
  order_checkout_data_list: [{ field_name: 'Phone', field_value: '505-555-0142' }],
  paid: true,
  tax: '2.28',
  tip: 5,
  discount: 1,
  total_amount: 34.78,
  order_details: [
    {
      product_name: 'Street Taco',
      base_price: '4.50',
      qty: 2,
      line_note: 'No onions',
      variants: [
        { group_name: 'Tortilla', name: 'Flour', variant_price: 0.5 },
        { group_name: 'Salsa', name: 'Mild', variant_price: 0, is_default: true },
      ],
      addons: [{ addon_name: 'Guacamole', addon_price: 0.75 }],
      restaurant_service: { seat_numbers: [3, 1], allergy_note: 'PEANUTS' },
    },
    {
      product_name: 'GREEN CHILE STEW',
      base_price: 11,
      discount_amount: 2,
      addons: [{ addon_name: 'Cheese', addon_price: 1 }],
    },
    { product_name: 'Horchata', base_price: 3.5, qty: 2, restaurant_service: { held: true } },
  ],
  payments: [{ payment_type: 'Cash', amount: 34.78, cash_tendered: 40, change_due: 5.22 }],
});

/** 55.00 of cannabis and a lighter for 10.00. */
export const cannabisSale = normalizeAdminOrderPayload({
  id: 9002,
  orderNumber: 'KQ-FEDCBA9876A43210',
  orderDate: SOLD_AT,
  orderType: 'In Store',
  customerName: 'Robin Sample',
  cashierModel: { id: 55, employeeName: 'Casey Example' },
  paid: true,
  items: [
    {
      name: 'Mesa Flower',
      basePrice: 27.5,
      quantity: 2,
      cannabisBarcodeId: 'A1042',
      productCannabis: { barcode: 'A1042' },
    },
    { name: 'Lighter', basePrice: 10 },
  ],
});

/**
 * The figures tie together, so a change to one has to be carried through. Gross 1300 less 30 and
 * 20 is 1250 net, and 98.44 tax and 150 tips bring it to 1498.44, which is also the sum of the
 * three tenders. Cash of 400 less 120.10 paid out leaves 279.90, and with the opening 100.20 that
 * equals the 380.10 counted. The shift ends at 10:30 PM in Denver but on the next date in UTC,
 * which exercises the zone handling. Using satisfies checks the shape yet keeps the members
 * non-optional, so a test can read closeout.range.to directly.
 */
export const closeout = {
  business: { name: 'Mesa Verde Taqueria', address: '12 Plaza Rd, Santa Fe', phone: '505-555-0100' },
  range: {
    from: Date.UTC(2026, 3, 22, 14),
    to: Date.UTC(2026, 3, 23, 4, 30),
    generatedAt: Date.UTC(2026, 3, 23, 6, 2),
    timezone: 'America/Denver',
    reportType: 'END_OF_DAY',
  },
  salesSummary: {
    grossSales: 1300,
    discounts: 30,
    refunds: 20,
    netSales: 1250,
    tax: 98.44,
    salesTaxRate: 0.07875,
    tips: 150,
    amountCollected: 1498.44,
    orderCount: 61,
  },
  tenderTotals: [
    { type: 'Cash', count: 20, total: 400 },
    { type: 'CREDIT_CARD', count: 39, total: 1053.44 },
    { type: 'DEBIT_READER', count: 2, total: 45, readerCharged: 50, changeReturned: 5 },
  ],
  cashDeposit: {
    cashSales: 420,
    cashRefunds: 20,
    cashCollected: 400,
    tipsPayout: 120.1,
    expectedDeposit: 279.9,
    openingFloat: 100.2,
    closingCount: 380.1,
  },
  cashRounding: { transactionCount: 4, netAmount: -0.03 },
  cardTypeTotals: [{ type: 'VISA', count: 39, total: 1053.44, tips: 120.1 }],
  stripeReconciliation: {
    localBusinessDate: '2026-04-22',
    brivelCardSales: 1053.44,
    stripeGross: 1053.44,
    stripeFees: 30.39,
    stripeNet: 1023.05,
    transactionCount: 39,
    stripeUtcStart: Date.UTC(2026, 3, 22, 14),
    stripeUtcEnd: Date.UTC(2026, 3, 23, 4, 30),
  },
  batchTotals: [{ batchId: 88, rows: [{ type: 'Visa', count: 39, total: 1053.44 }] }],
  deletedOrders: [
    { orderId: 4700, deletedAmount: 12.5, orderTakerName: 'Ana', deletedByUserName: 'Luis', deletedAt: SOLD_AT },
    { deletedAmount: '7.5' },
  ],
  employeeTotals: [
    {
      employeeName: 'Ana Ortiz',
      netSales: 1250,
      cashTips: 29.9,
      nonCashTips: 120.1,
      taxes: 98.44,
      salesCount: 61,
      refundCount: 1,
      numberOfPayments: 61,
      cashCharged: 445,
      cardCharged: 1053.44,
      amountCollected: 1498.44,
    },
  ],
  dataNotes: ['Card tips are paid out weekly', 'Cash drawer variance reviewed by the manager on duty'],
} satisfies CloseoutReport;

/**
 * Amounts here are whole cents, while the closeout above is in dollars. The driver's pay of 800 is
 * the base of 500 plus the 300 tip, and the staff tip stays out of it. With as const the members
 * are read-only literals, so a test that needs another value must spread them into a new object.
 */
export const frozenDelivery = {
  version: 1,
  state: 'FROZEN',
  orderId: 4711,
  currency: 'USD',
  staffTipCents: 100,
  driverTipCents: 300,
  totalCents: 3060,
  driverTipRecipient: 'DRIVER',
  deliveryFeeCents: 500,
  driverBaseCents: 500,
  driverPayCents: 800,
  termsId: 1,
  policyRevision: 1,
} as const;
