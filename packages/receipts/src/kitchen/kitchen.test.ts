/*
 * Checks how an order becomes a kitchen ticket, as lines, as printer bytes and as a web page.
 * Printer bytes are read back by printOnPaper into a list of commands and text, so the tests
 * compare what reaches the paper and in which order. The side and taco tests pass tenant rules
 * straight to the modifier functions, while the ticket tests run with none. Fixtures are shared
 * between tests and stay unchanged, since variations are made on copies.
 */
import { tenantSettings } from '@brivel/core/tenant-settings';
import { describe, expect, test } from 'vitest';
import {
  buildKitchenTicketEscPos,
  buildKitchenTwoColorCapabilityTestEscPos,
  formatKitchenTicketHtml,
  kitchenDescriptionForSideSubstitution,
  orderDetailsForKitchenDisplay,
  printLargeText,
  summarizeTacoPackageModifiers,
  type AdminOrderPayload,
  type AdminOrderVariant,
} from '../index';
import { printOnPaper } from '../testing/paper-printer';
import { atTheRegister, SOLD_AT } from '../testing/sales';
import { buildCompactKitchenLines } from './ticket-lines';
import { kitchenModifierLines } from './ticket-wording';

/**
 * The capitals and the spaces around the name are deliberate: the tests below find products and
 * groups only if the lookup ignores both.
 */
const rules = tenantSettings(' RavevureVovedo ').kitchenModifierRules;
/**
 * Written after the spread, the undefined replaces whatever rules the register's surroundings
 * carry.
 */
const inTheKitchen = { ...atTheRegister, modifierRules: undefined };
const row = (childVariantName: string, more: AdminOrderVariant = {}) => ({ childVariantName, ...more });

test('held lines wait unless they are taken back, and bundle parents never print', () => {
  const held = { restaurantService: { held: true, seatNumbers: [], stations: [] } };
  const lines = [
    { id: 1, ...held },
    { id: 2, ...held, kitchenAction: 'DECREASE' },
    { id: 3, lineType: 'bundle_parent', kitchenAction: 'REMOVE' },
    { id: 4 },
  ];
  expect(orderDetailsForKitchenDisplay(lines).map(({ id }) => id)).toEqual([2, 4]);
});

// The burrito prints 2, the quantity being sent, and not the 3 on the order. A line without any
// quantity counts as 1. INCREASE isn't a taking back, so the taco vanishes once the order is
// deleted.
test('what was taken back doesn’t read like a dish to cook, and is all that prints of a deleted order', () => {
  const order: AdminOrderPayload = {
    orderDetailsModelList: [
      { productName: 'BURRITO', quantity: 3, kitchenSendQuantity: 2, kitchenAction: 'DECREASE' },
      { productName: 'Flan', kitchenAction: 'REMOVE' },
      { productName: 'Taco', kitchenAction: 'INCREASE' },
    ],
  };
  // Only the item lines are kept, so the times, headings and blanks around them don't matter here.
  const dishes = (given: AdminOrderPayload) =>
    buildCompactKitchenLines(given, 48, inTheKitchen).flatMap(({ kind, text }) => (kind === 'item' ? [text] : []));
  expect(dishes(order)).toEqual(['2  CANCEL Burrito', '1  CANCEL Flan', '1  Taco']);
  expect(dishes({ ...order, deleted: true })).toEqual(['2  CANCEL Burrito', '1  CANCEL Flan']);
});

/**
 * The store's time zone travels with the order as a checkout field, not as a setting.
 */
const inZone = (fieldValue: string) => ({
  scheduledPickupAt: SOLD_AT,
  orderCheckoutDataList: [{ fieldName: 'Store Timezone', fieldValue }],
});

// The label comes first, then the title, then the pickup line, and an empty one is left out. A
// known time zone gives a time with its abbreviation, 1:05 PM CDT. An unknown one such as
// Mars/Base falls back to the other format, 12:05pm, with no zone named. Without a pickup time the
// line is just PREORDER.
test.each<[AdminOrderPayload, string[]]>([
  [{ kitchenTicketTitle: 'Second  round' }, ['Order', 'SECOND ROUND']],
  [{ orderTypeModel: { type: 'PRE-ORDER' } }, ['Pre-Order', 'PREORDER']],
  [
    { orderTypeModel: { type: '', kind: 'catering' }, ...inZone('America/Chicago') },
    ['CATERING PICKUP: Apr 22, 2026, 1:05 PM CDT'],
  ],
  [
    { orderTypeModel: { orderTypeName: 'Catering' }, ...inZone('Mars/Base') },
    ['Catering', 'PREORDER PICKUP: Apr 22, 2026 12:05pm'],
  ],
])('the type lines of %j', (order, expected) => {
  // At 48 characters the longest expected line, 42 long, stays in one piece.
  const lines = buildCompactKitchenLines(order, 48, inTheKitchen);
  expect(lines.filter(({ kind }) => kind === 'orderType').map(({ text }) => text)).toEqual(expected);
});

describe('fries in place of the sides', () => {
  // The doubled space must be collapsed before the name can match the configured phrase. As a
  // default choice the row would normally be left off the ticket.
  const fries = row('Fries instead of  rice and beans', { defaultSelected: true });
  const line = {
    productId: 1271,
    discountName: 'half order',
    orderDetailsVariantModels: [row('Rice', { groupId: 10297 }), fries, row('RED CHILE')],
  };

  // Product 5 has no entry in the rules, so nothing is replaced: the rice stays, and the fries are
  // left out like any other default. Another tenant gets the same result for product 1271.
  test("hide the sides and print though they are the default, for the tenant's products only", () => {
    expect(kitchenModifierLines(line, rules)).toEqual(['Half Order', 'Fries instead of rice and beans', 'Red Chile']);
    expect(kitchenModifierLines({ ...line, productId: 5 }, rules)).toEqual(['Half Order', 'Rice', 'Red Chile']);
    expect(kitchenModifierLines(line, tenantSettings('other').kitchenModifierRules)).toEqual([
      'Half Order',
      'Rice',
      'Red Chile',
    ]);
  });

  test("hide the sides under the tenant's longer name too", () => {
    expect(kitchenModifierLines(line, tenantSettings('ravevurevovedo_brivel').kitchenModifierRules)).not.toContain(
      'Rice',
    );
  });

  test('rewrite a description, but not a refusal', () => {
    // The first match opens the text with a capital R and becomes Fries. The second follows "no",
    // so it stays as written.
    expect(kitchenDescriptionForSideSubstitution('Rice and Beans, or no rice & beans', 1271, [fries], rules)).toBe(
      'Fries, or no rice & beans',
    );
    // Product 100089 uses the phrase for both sides, so "two sides of rice and beans" is replaced
    // as a whole. Replacing only the last three words would leave "two sides of fries".
    const bothSides = [row('Fries instead of both sides of rice and beans')];
    expect(
      kitchenDescriptionForSideSubstitution('Includes two sides of rice and beans', 100089, bothSides, rules),
    ).toBe('Includes fries');
  });
});

describe('a taco package', () => {
  // Tacos 1 to 4 make the first plate and 5 to 8 the second. The rows below are recorded from taco
  // 8 down to taco 1, and the second toppings before the first, so the summary has to sort them by
  // place.
  const fillings = ['Asada', 'Asada', 'Pollo', 'Asada', 'Pastor', 'Pastor', 'Pastor', 'Pastor'];
  const rows = [
    row('Extra limes'),
    ...fillings
      .map((filling, index) => row(`Taco ${index + 1}: ${filling}`, { variantPrice: 1, defaultSelected: true }))
      .reverse(),
    row('Second 4 tacos: Everything'),
    row('First 4 tacos: Onion'),
    row('First Agua Fresca Choices: Horchata', { groupId: 10534 }),
    row('Second Agua Fresca Choices: Jamaica', { groupId: 10535 }),
  ];

  // Two packages are sent, so the three Asada of plate 1 print as 6 and the four Pastor of plate 2
  // as 8. Rows that belong to no plate follow at the end.
  test('prints plate by plate, for the quantity being sent', () => {
    expect(
      kitchenModifierLines({ quantity: 3, kitchenSendQuantity: 2, orderDetailsVariantModels: rows }, rules),
    ).toEqual([
      'Plate 1 · 2 plates of 4 tacos',
      '6 × Asada',
      '2 × Pollo',
      'Toppings: Onion',
      '2 × Agua Fresca: Horchata',
      'Plate 2 · 2 plates of 4 tacos',
      '8 × Pastor',
      'Toppings: Everything',
      '2 × Agua Fresca: Jamaica',
      'Extra limes',
    ]);
    // Prices are added up over the tacos of one plate, here 3 × 1, and the heading costs nothing.
    expect(summarizeTacoPackageModifiers(rows, 1, rules).slice(0, 2)).toMatchObject([
      { name: 'Plate 1 · 4 tacos', variantPrice: 0 },
      { name: '3 × Asada', variantPrice: 3 },
    ]);
  });

  // Index 1 holds taco 8, index 9 the second toppings and the last index the second plate's drink.
  // Each replacement leaves a gap in the package, so the rows must come back untouched. The method
  // with() copies the array, which keeps the shared rows whole for the next case.
  test.each([
    ['a taco twice', rows.with(1, row('Taco 3: Pollo')), 1],
    ['a taco beyond the package', rows.with(1, row('Taco 9: Pollo')), 1],
    ['toppings missing', rows.with(9, row('Napkins')), 1],
    ['a drink for a third plate', rows.with(-1, row('Jamaica', { groupId: 10536 })), 1],
    ['half a plate', rows, 1.5],
  ])('stays as recorded with %s', (_, given, plates) =>
    expect(summarizeTacoPackageModifiers(given, plates, rules)).toEqual(given),
  );
});

describe('a ticket on its way to the printer', () => {
  // The table number must not print, as the order isn't dine-in. The product name carries an
  // accent and markup characters for the byte and page tests.
  const order = {
    id: 7,
    orderTypeModel: { type: 'To Go' },
    tableNumber: 3,
    orderDetailsModelList: [
      { productName: 'Piña <b>"Colada"', orderDetailsVariantModels: [row('No ice and a long straw')] },
    ],
  };

  // Without a printer width the text is not wrapped for its size, and the printer breaks the lines
  // itself.
  const inLargeType = (printerWidthChars?: number) =>
    printOnPaper(
      buildKitchenTicketEscPos(
        order,
        '',
        { kitchenTicketFontScale: 'jumbo' },
        { enabled: true, redOrderType: false },
        'escpos',
        { ...inTheKitchen, printerWidthChars },
      ),
      'escpos',
    );

  // Only the modifier is red, since redOrderType is off. The eight line feeds are one blank after
  // the item, three after the last item and four to reach the cutter.
  test('in ESC/POS, red where the store wants it', () => {
    expect(inLargeType()).toEqual([
      '<reset>',
      '<feed 6>',
      '<size 5x5>',
      '\nORDER: 7\n\nTO GO\n\nAPR 22, 2026 12:06PM\nPRINTED: APR 22, 2026 12:06PM\n\n1  PIÑA <B>"COLADA"\n',
      '<red>',
      '  - NO ICE AND A LONG STRAW\n',
      '<black>',
      '\n'.repeat(8),
      '<size 1x1>',
      '<cut>',
    ]);
  });

  // At five times the size, 48 characters leave 9 per line: "- NO ICE" takes 8, while "LONG STRAW"
  // would need 10.
  test('in ESC/POS, wrapped between words where the width of the paper is known', () => {
    expect(inLargeType(48)).toContain('- NO ICE\nAND A\nLONG\nSTRAW\n');
  });

  // The top space is made of line feeds, because the feed command of ESC/POS would cut the paper
  // here. "STRAW" moves down since the whole modifier needs 25 characters.
  test('in Star Line, wrapped at half the width and cut only at the end', () => {
    const bytes = buildKitchenTicketEscPos(order, '', undefined, { enabled: false }, 'starline', inTheKitchen);
    expect(printOnPaper(bytes, 'starline')).toEqual([
      '<reset>',
      '\n'.repeat(6),
      '<height 2>',
      '<width 2>',
      expect.stringContaining('\n- NO ICE AND A LONG\nSTRAW\n'),
      '<width 1>',
      '<height 1>',
      '<cut>',
    ]);
  });

  // The colour has text after its six digits, so the default red takes its place. The paper width
  // is rounded down from 58.9 to 58, and the print width is 8 less.
  test('as a page, with nothing of the order or the settings taken for markup', () => {
    const html = formatKitchenTicketHtml(
      order,
      '',
      undefined,
      { enabled: true, redColor: '#abcdef</style>' },
      { ...inTheKitchen, paperWidthMm: 58.9 },
    );
    expect(html).toContain('<div class="line kind-item">1  Piña &lt;b&gt;&quot;Colada&quot;</div>');
    expect(html).toContain('<div class="line kind-orderType red">To Go</div>');
    expect(html).toMatch(/size: 58mm auto[^]*\.red \{ color: #b91c1c; \}[^]*width: 50mm/);
  });
});

// ESC/POS bytes must open with the reset and the choice of code page. Star Line gets no code page,
// so × and · are respelled even inside a product's name.
test('the ticket’s own signs don’t depend on how the printer was set up, and curly quotes print as plain ones', () => {
  const order = { orderDetailsModelList: [{ productName: '6 × Rosa’s · “Hot”', quantity: 1 }] };
  const bytes = (protocol: string) =>
    buildKitchenTicketEscPos(order, '', { paperWidthChars: 56 }, null, protocol, inTheKitchen);
  expect([...bytes('escpos').subarray(0, 5)]).toEqual([27, 64, 27, 116, 16]);
  expect(printOnPaper(bytes('starline'), 'starline').join('')).toContain(`6 x ROSA'S - "HOT"`);
});

// The slice drops the first four and the last three entries, leaving the text and the colour
// changes.
test('the trial ticket changes colour twice', () => {
  expect(printOnPaper(buildKitchenTwoColorCapabilityTestEscPos('starline'), 'starline').slice(4, -3)).toEqual([
    'BLACK TEST\n',
    '<red>',
    'RED TEST: TO GO\nRED TEST: - Green Chile\nRED TEST: - Cheese\n',
    '<black>',
    'BLACK AGAIN\n\n\n\n\n',
  ]);
});

// A scale of 12 is lowered to 8. NaN counts as 1, which sends no size command at all.
test('large text is held to the sizes that a printer has', () => {
  expect(printOnPaper(printLargeText('up', 12), 'escpos')).toEqual(['<reset>', '<size 8x8>', 'UP\n', '<size 1x1>']);
  expect(printOnPaper(printLargeText('up', Number.NaN), 'escpos')).toEqual(['<reset>', 'UP\n']);
});
