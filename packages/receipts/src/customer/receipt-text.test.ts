import { describe, expect, test, vi } from 'vitest';
import {
  cannabisReceiptNeedsRetailLicense,
  cannabisRetailLicenseFromSettings,
  cannabisRetailLicenseSettingValue,
  formatAmountSplitReceipt,
  formatReceiptString,
  formatRefundReceiptPlainText,
  templateRender,
  type AdminOrderPayload,
  type ReceiptContextOptions,
  type ReceiptFormattingContext,
} from '../index';
import { atTheRegister, cannabisSale, dinner, dispensary, frozenDelivery, restaurant } from '../testing/sales';
import { buildAccountClaimUrl } from './account-link';

const plate = { productName: 'Plate', basePrice: 20, quantity: 1 };
const couponModel = { couponCode: 'SPRING' };

function print(order: AdminOrderPayload, context: ReceiptFormattingContext = restaurant(40)): string {
  return formatReceiptString({ id: 4711, orderDetailsModelList: [plate], ...order }, context, atTheRegister);
}

function totalsOf(text: string): string {
  return /^Subtotal[^]*?^Total:.*/m.exec(text)?.[0].replaceAll('\n', ' | ') ?? '';
}

describe.each([true, false])('the total is what is charged (paid: %s)', (paid) => {
  test.each<[string, AdminOrderPayload, string]>([
    ['on a tax-exempt sale', { taxExempt: true, tax: 0, totalAmount: 20 }, 'Sales Tax (0%): $0.00 | Total: $20.00'],
    [
      'when a discount sets the total including tax',
      { discount: 10, tax: 0.8, totalAmount: 10.8 },
      'Sales Tax (8%): $0.80 | Discount: - $10.00 | Total: $10.80',
    ],
    [
      'when that total is too small to hold a cent of tax',
      { discount: 19.95, tax: 0, totalAmount: 0.05 },
      'Sales Tax (8%): $0.00 | Discount: - $19.95 | Total: $0.05',
    ],
    [
      'when a free meal leaves out its tax of 0',
      { discount: 20, totalAmount: 0 },
      'Sales Tax (8%): $0.00 | Discount: - $20.00 | Total: $0.00',
    ],
    [
      "after the store's tax rate has changed",
      { tax: 1.5, totalAmount: 21.5 },
      'Sales Tax (8%): $1.50 | Total: $21.50',
    ],
    [
      'with an ordinary discount',
      { discount: 10, tax: 1.6, totalAmount: 11.6 },
      'Sales Tax (8%): $1.60 | Discount: - $10.00 | Total: $11.60',
    ],
    [
      'with a coupon, where the tax is stored as a rate',
      { couponModel, discount: 5, tax: 8, totalAmount: 16.6 },
      'Sales Tax (8%): $1.60 | Discount: - $5.00 | Total: $16.60',
    ],
    [
      'with a coupon, where that rate was worked out from the rounded tax',
      { couponModel, discount: 5, tax: 8.02, totalAmount: 16.6 },
      'Sales Tax (8%): $1.60 | Discount: - $5.00 | Total: $16.60',
    ],
    [
      'with a coupon that only the total holds, beside such a rate',
      { couponModel, tax: 8.02, totalAmount: 16.6 },
      'Sales Tax (8%): $1.60 | Discount: - $5.00 | Total: $16.60',
    ],
    [
      'with a coupon, where only the payment knows of the card fee',
      {
        couponModel,
        discount: 5,
        tax: 1.6,
        totalAmount: 16.6,
        orderPaymentModelList: [{ paymentType: 'Card', amount: 16.6, processingFee: 0.5 }],
      },
      'Sales Tax (8%): $1.60 | Discount: - $5.00 | Card Processing Fee: $0.50 | Total: $17.10',
    ],
    [
      'with a coupon, where the total holds the card fee',
      { couponModel, tax: 1.6, processingFee: 0.5, totalAmount: 17.1 },
      'Sales Tax (8%): $1.60 | Discount: - $5.00 | Card Processing Fee: $0.50 | Total: $17.10',
    ],
    [
      'with a coupon, where a part was refunded and paid again',
      {
        couponModel,
        tax: 1.6,
        totalAmount: 16.6,
        orderPaymentModelList: [
          { paymentType: 'Card', amount: 4, refundAmount: 4 },
          { paymentType: 'Card', amount: 16.6 },
        ],
      },
      'Sales Tax (8%): $1.60 | Discount: - $5.00 | Total: $16.60',
    ],
    [
      'with a tip that was added to an order that a reward had paid',
      { discount: 25, tax: 1.6, tips: 4, totalAmount: 4 },
      'Sales Tax (8%): $1.60 | Discount: - $21.60 | Tips: $4.00 | Total: $4.00',
    ],
  ])('%s', (_, order, totals) => expect(totalsOf(print({ ...order, paid }))).toBe(`Subtotal: $20.00 | ${totals}`));

  test('on a medical sale at prices that include tax', () => {
    const text = print(
      { ...cannabisSale, paid, cannabisSaleMode: 'MEDICAL', totalAmount: 65 },
      dispensary(40, { taxIncluded: true }),
    );
    expect(totalsOf(text)).toBe('Subtotal: $65.00 | Total: $65.00');
  });

  test('on a medical sale in a store that adds both taxes to its prices', () => {
    const order = { ...cannabisSale, paid, cannabisSaleMode: 'MEDICAL', tax: 0, exciseTax: 0, totalAmount: 65 };
    expect(totalsOf(print(order, dispensary(40)))).toBe('Subtotal: $65.00 | Sales Tax (0%): $0.00 | Total: $65.00');
  });

  test("in a dispensary whose tax rate isn't known", () => {
    const order = { ...cannabisSale, paid, tax: 5.2, exciseTax: 6.6, totalAmount: 76.8 };
    expect(print(order, dispensary(40, { taxRatePercent: undefined }))).toContain('Total: $76.80');
  });
});

test.each<[string, number, AdminOrderPayload, ReceiptContextOptions, string]>([
  ['goods for nearly as much', 99.7, { tax: 8, totalAmount: 107.68 }, {}, '(8%): $7.98 | Total: $107.68'],
  [
    'a discount that leaves as much',
    120,
    { tax: 8, discount: 20, totalAmount: 109.6 },
    {},
    '(8%): $9.60 | Discount: - $20.00 | Total: $109.60',
  ],
  [
    "a store whose rate isn't known",
    50,
    { tax: 8, totalAmount: 54 },
    { taxRatePercent: undefined },
    '(8%): $4.00 | Total: $54.00',
  ],
])(
  'a tax that is stored as a rate, and would be as many dollars on 100.00: %s',
  (_, basePrice, order, options, totals) => {
    const text = print({ ...order, orderDetailsModelList: [{ ...plate, basePrice }] }, restaurant(40, options));
    expect(totalsOf(text)).toBe(`Subtotal: $${basePrice.toFixed(2)} | Sales Tax ${totals}`);
  },
);

test('an excise missing from a paid order is printed only if its total has room for one', () => {
  const excised = (order: AdminOrderPayload) => totalsOf(print({ ...cannabisSale, ...order }, dispensary(40)));
  expect(excised({ tax: 5.2, totalAmount: 76.8 })).toContain('Excise Tax (12%): $6.60 | Total: $76.80');
  const orderPaymentModelList = [{ paymentType: 'Card', amount: 70.2, processingFee: 1 }];
  expect(excised({ tax: 5.2, exciseTax: 0, totalAmount: 70.2, orderPaymentModelList })).not.toContain('Excise');
  for (const taxes of [{ tax: 0, exciseTax: 0 }, {}]) {
    expect(excised({ ...taxes, discount: 64.98, totalAmount: 0.02 })).toBe(
      'Subtotal: $65.00 | Sales Tax (8%): $0.00 | Discount: - $64.98 | Total: $0.02',
    );
  }
});

test.each<[string, ReceiptContextOptions, string]>([
  [
    'without a loyalty program',
    { loyaltyProgramEnabled: false, customerAccountSetupUrl: 'https://claim.example.com' },
    'Order Online | Order online at: | a.example | [QR:a.example]',
  ],
  [
    'with a promotion',
    { loyaltyReceiptShortMessage: ' Join us ', loyaltyReceiptIncentive: 'Free flan' },
    'Loyalty & Online Ordering | Thanks for choosing us! | Join us | a.example | Save on your next visit! | [QR:a.example] | Free flan',
  ],
  [
    'with the promotion switched off',
    { loyaltyReceiptPromotionEnabled: false, loyaltyReceiptShortMessage: 'Join us', loyaltyReceiptIncentive: 'Flan' },
    'Loyalty & Online Ordering | Thanks for choosing us! | Enjoy online ordering and join our | loyalty program at: | a.example | Save on your next visit!',
  ],
])('the head of a receipt %s', (_, options, head) => {
  const text = print({}, restaurant(40, { dirazeruDivudUrl: 'a.example', ...options }));
  const lines = text.slice(0, text.indexOf('\nMesa Verde')).split('\n');
  expect(lines.filter((line) => !line.startsWith('--')).join(' | ')).toBe(head);
});

test("an open order's tax is worked out anew, unless the store keeps it", () => {
  expect(print({ tax: 1.5 })).toContain('Total: $21.60');
  expect(print({ tax: 1 }, restaurant(40, { preserveStoredTaxOnUnpaidReceipt: true }))).toContain('Total: $21.00');
});

test('an option that lowers the price prints, or counts in the price that holds it', () => {
  const orderDetailsModelList = [
    {
      productName: 'Bowl',
      basePrice: 9,
      quantity: 2,
      orderDetailsAddOnModelList: [{ addonName: 'No meat', addonPrice: -1.5 }],
    },
  ];
  expect(print({ orderDetailsModelList })).toMatch(
    /2 X Bowl - \$18\.00\n {2}• No meat -\$3\.00\n[^]*Subtotal: \$15\.00/,
  );
  const folded = restaurant(40, { receiptFoldModifiersIntoProductPrice: true });
  expect(print({ orderDetailsModelList }, folded)).toContain('2 X Bowl - $15.00\n---');
});

test('a name that is too long for the paper goes on below, and no price is broken', () => {
  const name = 'Slow Roasted Pork Shoulder Platter';
  const addon = { addonName: 'Handmade Blue Corn Tortillas', addonPrice: 2 };
  const line = { productName: name, basePrice: 31.36, quantity: 1, orderDetailsAddOnModelList: [addon] };
  // It would just fit, were the printer to have a sign for the three points.
  const short = { productName: 'Roasted Pork Wraps…', basePrice: 31.36, quantity: 1, discountAmount: 5 };
  const paper = print({ orderDetailsModelList: [line, short] }, restaurant(32));
  expect(paper).toContain(
    '\n1 X Slow Roasted Pork Shoulder\nPlatter - $31.36\n  • Handmade Blue Corn\n  Tortillas +$2.00\n1 X Roasted Pork\nWraps... - $26.36\n',
  );
  expect(paper).toContain('\nItem Discounts\n(included): - $5.00\n');
});

test('nothing that a guest types becomes a QR code, and the register’s own row stays off the paper', () => {
  const marker = 'hi\n[QR:https://evil.example/pay/0123456789]';
  const line = { ...plate, productName: marker, productMessage: marker };
  const order = {
    orderMessage: marker,
    orderDetailsModelList: [{ ...line, orderDetailsAddOnModelList: [{ addonName: marker, addonPrice: 1 }] }],
    orderCheckoutDataList: [
      { fieldName: 'Note', fieldValue: marker },
      { fieldName: 'loyaltyOfferAssignmentId', fieldValue: '8' },
    ],
  };
  const text = print(order, restaurant(40, { dirazeruDivudUrl: 'a.example' }));
  expect(text.match(/\[QR:.*/g)).toEqual(['[QR:a.example]']);
  expect(text).not.toContain('loyaltyOffer');
});

test('a total that was not paid is logged without anything about the customer', () => {
  const logError = vi.fn();
  const order = {
    ...dinner,
    mobileNumber: '505-555-0142',
    orderPaymentModelList: [{ paymentType: 'Card', amount: 30 }],
  };
  const context = restaurant(40, {
    receiptPayUrl: 'https://pay.example.com/1',
    customerAccountSetupUrl: 'https://claim.example.com/1',
  });
  expect(formatReceiptString(order, context, { ...atTheRegister, logError })).toContain('Total: $34.78');
  expect(logError).toHaveBeenCalledExactlyOnceWith(
    expect.stringContaining('[Receipt invariant violation]'),
    expect.objectContaining({ paymentAmount: 30, difference: 4.78 }),
  );
  expect(JSON.stringify(logError.mock.calls)).not.toMatch(/Robin|505-555|example\.com|Birthday/);
});

test('card prices hold the fee, and folded modifiers have no lines', () => {
  const orderDetailsModelList = [
    { ...plate, basePrice: 15, orderDetailsAddOnModelList: [{ addonName: 'Egg', addonPrice: 5 }] },
  ];
  const order = {
    paid: true,
    tax: 1.6,
    orderDetailsModelList,
    orderPaymentModelList: [{ paymentType: 'Card Reader', amount: 21.6, processingFee: 1 }],
  };
  const cardPriceConfig = { isCardPriceEnabled: true };
  const text = print(order, restaurant(40, { cardPriceConfig }));
  expect(text).toContain('1 X Plate - $15.75\n  • Egg +$5.25\n');
  expect(totalsOf(text)).toBe('Subtotal: $21.00 | Sales Tax (8%): $1.60 | Total: $22.60');
  expect(print(order, restaurant(40, { cardPriceConfig, receiptFoldModifiersIntoProductPrice: true }))).toContain(
    '1 X Plate - $21.00\n---',
  );
});

test('a delivery prints the frozen amounts, or says that they are unconfirmed', () => {
  const confirmed = (totalCents: number) =>
    ({ deliveryReceiptBreakdown: { state: 'CONFIRMED', receipt: { ...frozenDelivery, totalCents } } }) as const;
  expect(totalsOf(print({ tips: 4, ...confirmed(3060) }))).toBe(
    'Subtotal: $20.00 | Sales Tax (8%): $1.60 | Store staff tip: $1.00 | Driver tip: $3.00 | Delivery fee: $5.00 | Total: $30.60',
  );
  expect(print(confirmed(3061))).not.toContain('unconfirmed');
  expect(print(confirmed(3062))).toContain('Payment breakdown unconfirmed\nTotal: $30.62');
  const unknown = print(
    { totalAmount: 33, deliveryReceiptBreakdown: { state: 'UNCONFIRMED' } },
    restaurant(40, { unpaidReceiptTipLineFormatEnabled: true }),
  );
  expect(unknown).toContain('Payment breakdown unconfirmed\nTotal: $33.00');
});

test('a card quote below the cash price is passed over', () => {
  const paymentOptionQuotes = {
    'Cash Payment': { total: 9 },
    'Card Payment': { total: 9, processingFee: 0 },
    'Card Reader': { processingFee: 1, platformFee: 0.25 },
  };
  const text = print(
    { orderDetailsModelList: [{ ...plate, basePrice: 10 }] },
    restaurant(40, { taxRatePercent: 0, paymentOptionQuotes }),
  );
  expect(text).toContain('Cash Payment: $9.00\nManual Card Entry: $10.81\nCard Reader: $11.25\n');
});

const cardPrices = { cardPriceConfig: { isCardPriceEnabled: true } };
const partlyPaid = { orderPaymentModelList: [{ paymentType: 'Cash', amount: 12.8, refundAmount: 2 }] };

test.each<[string, AdminOrderPayload, ReceiptContextOptions, string]>([
  ['the balance of a partly paid order', partlyPaid, {}, '$10.80 | $11.65 | $11.52'],
  ['that balance at card prices', partlyPaid, cardPrices, '$10.80 | $11.72 | $11.58'],
  ['a discounted order at card prices', { discount: 10 }, cardPrices, '$11.60 | $12.55 | $12.42'],
])('in cash, by keyed card and by reader: %s', (_, order, options, ways) => {
  const text = print({ tax: 1.6, ...order }, restaurant(40, options));
  const offered = text.matchAll(/^(?:Cash Payment|Manual Card Entry|Card Reader): (.*)/gm);
  expect([...offered].map(([, total]) => total).join(' | ')).toBe(ways);
});

test('the layout aligns, rewords and hides, but never hides a licence or moves a QR line', () => {
  const receiptLayout = {
    customerReceiptFontScale: 'xlarge',
    textCopy: { customer: { totalAmount: 'Suma' } },
    customerReceipt: {
      loyaltyBlock: { show: false, align: 'center' },
      receiptTitle: { align: 'center' },
      orderMeta: { show: false },
      topSummary: { align: 'right', marginTop: 1 },
      cannabisLicense: { show: false },
    },
  } as const;
  const context = dispensary(40, { receiptLayout, dirazeruDivudUrl: 'shop.example.com' });
  const text = print({ customer: { phone: '505' } }, context);
  expect(text).toContain('\n[QR:https://shop.example.com/?claim=1]\n');
  expect(text).toContain(
    `\n      Receipt       \n${'-'.repeat(20)}\n\n        Suma: $21.60\nRetail Store\nLicense:\nCCD-2026-0042\n`,
  );
  expect(print({ customer: { phone: '505', email: 'a@example.com' } }, context)).not.toContain('[QR:');
});

test('on 58 mm paper the printer never has to break a time or a licence number', () => {
  const text = print({}, dispensary(32));
  expect(text).toContain('Retail Store License:\nCCD-2026-0042\n');
  expect(text.split('\n').filter((line) => line.length > 32)).toEqual([]);
});

test('an order with nothing in it still prints, dated now', () => {
  const text = formatReceiptString({ orderDate: 1e20, createdAt: 'soon' }, { storeAddress: '' }, atTheRegister);
  expect(text).toContain('Order reference unavailable\nOrder Type: \nOrder Date: 04-22-2026 12:06:09 PM\n');
});

test('a template prices a split check in full and leaves the replacement field as stored', () => {
  const order = {
    orderDetailsModelList: [{ ...plate, splitAllocatedSubtotal: 4 }],
    orderCheckoutDataList: [{ fieldName: 'circleSubstitutionPreferenceV1', fieldValue: 'DENY' }],
  };
  const text = templateRender.formatReceiptString(order, restaurant(40), atTheRegister);
  expect(text).toMatch(/circleSubstitutionPreferenceV1: DENY[^]*1 X Plate - \$20\.00[^]*Subtotal: \$20\.00/);
});

test.each([
  ['HTTP://Shop.example.com/a?claim=0&x=1&claim=2#top', 'http://shop.example.com/a?claim=1&x=1#top'],
  ['shop.example.com#a?b', 'https://shop.example.com/?claim=1#a?b'],
  ['ftp://shop.example.com', undefined],
  ['not an address', undefined],
  [' ', undefined],
])('the claim address of %j', (address, claim) => expect(buildAccountClaimUrl(address)).toBe(claim));

test('an older setting supplies the printed licence, but does not unblock the receipt', () => {
  const settings = [
    { name: 'licenseNumber', value: 'old' },
    { name: 'cannabisRetailLicenseNumber', value: ' ' },
    { name: 'ccdLicenseNumber', value: 42 },
  ];
  expect(cannabisRetailLicenseFromSettings(settings)).toBe('42');
  expect(cannabisReceiptNeedsRetailLicense(' Cannabis ', cannabisRetailLicenseSettingValue(settings))).toBe(true);
  expect(cannabisReceiptNeedsRetailLicense('restaurant')).toBe(false);
});

test('a split payment by card adds its fee, hands back no change and never leaves less than nothing due', () => {
  const payment = { paymentType: 'Card Reader', amount: 22, tipAmount: 2, processingFee: 0.66, change: 1 };
  const input = { order: { totalAmount: 20 }, payment, paymentNumber: 2, splitCount: 1 };
  const text = formatAmountSplitReceipt(input, restaurant(40), atTheRegister);
  expect(text).toContain('\nPayment\nMethod: Card Reader\n');
  expect(text.replace(/ +/g, ' ').match(/.*\$.*/g)).toEqual([
    'Order total $20.00',
    'Split amount $20.00',
    'Tip $2.00',
    'Card fee $0.66',
    'AMOUNT PAID $22.66',
    'Paid so far $22.66',
    'Remaining due $0.00',
  ]);
});

describe('a refund receipt', () => {
  test.each([{ amount: 0.004 }, { amount: 5, gatewayStatus: ' failed ' }])('is refused for %o', (refund) => {
    expect(() => formatRefundReceiptPlainText(refund, restaurant(40), atTheRegister)).toThrow(
      'Only recorded, pending, or completed',
    );
  });

  test('of cash shows no card, and no line shows a card number or a control character', () => {
    const refund = { amount: 5, tipAmount: 6, summary: true, paymentType: 'driver-cash', cardLast4: '4242' };
    const text = formatRefundReceiptPlainText(
      refund,
      { storeAddress: '', storeName: 'Shop\u001b4000  0566  5566  5556' },
      atTheRegister,
    );
    expect(text.match(/Shop \*{4} 5556/g)).toHaveLength(1);
    expect(text).toMatch(/REFUND SUMMARY[^]*Total refunds recorded: \$5\.00[^]*Cash return recorded\./);
    expect(text).not.toMatch(/4242|0566|tip/);
  });
});
