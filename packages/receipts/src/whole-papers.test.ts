// The files in testing/papers were read line by line. Before accepting a change to one, add its figures up again.
import { expect, test } from 'vitest';
import {
  formatAmountSplitReceipt,
  formatCloseoutReportPlainText,
  formatKitchenTicketPlainText,
  formatReceiptString,
  formatRefundReceiptPlainText,
  templateRender,
  type AdminOrderPayload,
} from './index';
import { atTheRegister, cannabisSale, closeout, dinner, dispensary, restaurant, SOLD_AT } from './testing/sales';

/**
 * The explicit `undefined` values matter: spread after `dinner`, they override its payments and
 * message, which would otherwise carry over. `splitCheck` spreads this object in turn, so a change
 * here reaches three papers.
 */
const openCheck: AdminOrderPayload = {
  ...dinner,
  paid: false,
  tips: 0,
  discount: 0,
  totalAmount: 30.78,
  orderPaymentModelList: undefined,
  orderMessage: undefined,
};

/**
 * One share of the check, cut down to the first line of `dinner`. The figures must add up: 5.75
 * allocated + 0.46 tax + 1.50 tip = 7.71, which is also the amount paid. The processing fee of
 * 0.45 is not part of that sum.
 */
const splitCheck: AdminOrderPayload = {
  ...openCheck,
  paid: true,
  tax: 0.46,
  tips: 1.5,
  totalAmount: 7.71,
  orderDetailsModelList: dinner.orderDetailsModelList
    ?.slice(0, 1)
    .map((line) => ({ ...line, splitAllocatedSubtotal: 5.75 })),
  orderPaymentModelList: [{ paymentType: 'Card Reader', amount: 7.71, processingFee: 0.45 }],
};

/**
 * Each key is both the test's name and the name of its snapshot file, so renaming one leaves the
 * old file behind. The values are functions so that a formatter that throws fails its own test and
 * not the loading of them all.
 */
const papers: Record<string, () => string> = {
  'restaurant-42': () =>
    formatReceiptString(dinner, restaurant(42, { dirazeruDivudUrl: 'https://order.example.com' }), atTheRegister),
  'restaurant-template-42': () => templateRender.formatReceiptString(dinner, restaurant(42), atTheRegister),
  'restaurant-split-check-32': () => formatReceiptString(splitCheck, restaurant(32), atTheRegister),
  'restaurant-unpaid-48': () => {
    const options = {
      cardPriceConfig: { isCardPriceEnabled: true },
      payFromQrOnUnpaidReceiptEnabled: true,
      receiptPayUrl: 'https://pay.example.com/4711',
    };
    return formatReceiptString(openCheck, restaurant(48, options), atTheRegister);
  },
  'restaurant-tip-line-32': () =>
    formatReceiptString(openCheck, restaurant(32, { unpaidReceiptTipLineFormatEnabled: true }), atTheRegister),
  'split-payment-42': () => {
    // Half of 30.78 is 15.39, and the tip of 2 makes 17.39. With 2.61 change, that is 20 in cash.
    // `paidSoFar` below counts the share without its tip.
    const payment = { paymentType: 'Cash', amount: 17.39, tipAmount: 2, change: 2.61 };
    return formatAmountSplitReceipt(
      { order: dinner, orderTotal: 30.78, payment, paymentNumber: 1, splitCount: 2, paidSoFar: 15.39 },
      restaurant(42),
      atTheRegister,
    );
  },
  'cannabis-excise-48': () => {
    // Cash rounding takes 76.87 down to 76.85, and 80 less 76.85 leaves 3.15 change.
    const payment = {
      paymentType: 'Cash',
      amount: 76.85,
      cashTendered: 80,
      change: 3.15,
      cashRoundingAmount: -0.02,
      preRoundingAmount: 76.87,
    };
    // Before rounding, 65 of goods + 5.27 tax + 6.60 excise = 76.87. The tax is 8.1125% of 65,
    // rounded to the cent.
    const order = {
      ...cannabisSale,
      tax: 5.27,
      exciseTax: 6.6,
      totalAmount: 76.85,
      changes: 3.15,
      orderPaymentModelList: [payment],
    };
    return formatReceiptString(order, dispensary(48, { taxRatePercent: 8.1125 }), atTheRegister);
  },
  'cannabis-tax-included-42': () => {
    // Here the total stays at the 65 of goods, with no tax added; 70 less 65 gives the 5 change.
    const payment = { paymentType: 'DEBIT_READER', amount: 65, amountTendered: 70, change: 5 };
    const order = { ...cannabisSale, tax: 0, totalAmount: 65, orderPaymentModelList: [payment] };
    return formatReceiptString(order, dispensary(42, { taxIncluded: true }), atTheRegister);
  },
  'refund-32': () => {
    const refund = {
      amount: 12.5,
      tipAmount: 2,
      gatewayStatus: 'requires_action',
      gatewayReference: 'ref 4242-4242-4242-4242',
      paymentType: 'Card Reader',
      cardBrand: 'Visa',
      cardLast4: '4242',
      orderNumber: dinner.orderNumber,
      refundedAt: SOLD_AT,
      issuedAt: '2026-04-23T06:00:00Z',
    };
    return formatRefundReceiptPlainText(refund, restaurant(32), atTheRegister);
  },
  'kitchen-32': () =>
    formatKitchenTicketPlainText(
      dinner,
      'Mesa Verde Taqueria',
      { paperWidthChars: 32 },
      { ...atTheRegister, modifierRules: undefined },
    ),
  'closeout-42': () => formatCloseoutReportPlainText(closeout, atTheRegister),
  'z-out-32': () => {
    // 7.875% of 1250 is 98.4375, hence 98.44. The exempt group has no `tax` member at all, rather
    // than a 0.
    const taxGroups = [
      { label: 'Tax Standard', sales: 1250, tax: 98.44 },
      { label: 'Tax Exempt', sales: 50 },
    ];
    const employeeReceipt = {
      style: 'Z_OUT',
      employeeName: 'Ana Ortiz',
      taxGroups,
      stationId: 2,
      cashOpeningRecorded: true,
      cashCountRecorded: true,
    };
    // Both spreads make copies, so `closeout-42` still prints the shared objects without the
    // employee's part and at their own width.
    return formatCloseoutReportPlainText({ ...closeout, employeeReceipt }, { ...atTheRegister, width: 32 });
  },
};

test.each(Object.entries(papers))('%s', async (name, write) => {
  // The file comparison is asynchronous: without `await` the test could end before a mismatch is
  // reported.
  await expect(write()).toMatchFileSnapshot(`./testing/papers/${name}.txt`);
});
